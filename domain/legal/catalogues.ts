/*
 * Holds the choices by which legal knowledge, policies and reviewed contracts are classed, and
 * sorts a question into one of the compliance categories. Each list pairs a stored value with its
 * Chinese label; `as const satisfies` checks the shape of the entries and still keeps their
 * literal values, from which types can be derived.
 */
import type { Option } from '../options.ts'

/** What knowledge and policies are sorted by. Those who review proposed policies know the subjects by names of their own. */
export const ComplianceCategories = [
  { value: 'labor', label: '劳动法', policyLabel: '劳动用工' },
  { value: 'tax', label: '税务合规', policyLabel: '税务' },
  { value: 'license', label: '证照管理', policyLabel: '资质许可' },
  { value: 'corporate', label: '公司治理', policyLabel: '公司治理' },
  { value: 'accounting', label: '会计规则', policyLabel: '财会' },
  { value: 'contract', label: '合同规则', policyLabel: '合同' },
  { value: 'talent', label: '人才政策', policyLabel: '人才/社保' },
  { value: 'other', label: '其他', policyLabel: '其他' },
] as const satisfies readonly (Option & { policyLabel: string })[]
/**
 * Follows the list above, so a value added there is at once allowed in `signs` and as a result of
 * `complianceCategoryOf`.
 */
export type ComplianceCategory = (typeof ComplianceCategories)[number]['value']

/** The first that fits counts: "劳动合同" is a matter of labour, "个税" one of tax. */
const signs: readonly (readonly [ComplianceCategory, RegExp])[] = [
  ['talent', /人才|落户|积分入户|引才/],
  ['tax', /税|发票|申报|退抵/],
  ['labor', /劳动|员工|工资|薪酬|社保|公积金|加班|年假|病假|产假|试用期|辞退|离职|工伤|裁员/],
  ['license', /执照|许可|证照|资质|备案|年检|年报公示|商标/],
  ['corporate', /股东|股权|董事|监事|章程|注册资本|出资|法定代表人|注销|清算|决议/],
  ['accounting', /会计|记账|账务|凭证|折旧|准则|科目|收入确认/],
  ['contract', /合同|协议|违约|定金|担保/],
]

/**
 * Tries the signs from top to bottom, so their order decides where several fit: "合同违约金要交税吗" holds
 * signs of both tax and contract and comes out as `tax`. A question without any sign, an empty one
 * included, is `other`, which has no pattern of its own. The patterns carry no `g` flag, so `test`
 * remembers nothing between calls; with one, the same question could get different answers.
 */
export const complianceCategoryOf = (question: string): ComplianceCategory =>
  signs.find(([, sign]) => sign.test(question))?.[0] ?? 'other'

/** How the assistant classes a contract that it reads; the contract ledger has types of its own. */
export const ReviewContractTypes = [
  { value: 'purchase', label: '采购合同' },
  { value: 'sales', label: '销售合同' },
  { value: 'service', label: '服务合同' },
  { value: 'rental', label: '租赁合同' },
  { value: 'labor', label: '劳动合同' },
  { value: 'loan', label: '借款合同' },
  { value: 'nda', label: '保密协议' },
  { value: 'franchise', label: '加盟/特许经营' },
  { value: 'agency', label: '代理合同' },
  { value: 'consulting', label: '咨询合同' },
  { value: 'partnership', label: '合伙协议' },
  { value: 'equity', label: '股权协议' },
  { value: 'guarantee', label: '担保合同' },
  { value: 'license', label: '许可/授权' },
  { value: 'construction', label: '工程/装修' },
  { value: 'other', label: '其他' },
] as const satisfies readonly Option[]

/**
 * Ends with `other`, as the contract types do, so a clause that fits none of the kinds still has a
 * value.
 */
export const ReviewClauseTypes = [
  { value: 'payment_terms', label: '付款条款' },
  { value: 'liability', label: '责任条款' },
  { value: 'termination', label: '解除条款' },
  { value: 'confidentiality', label: '保密条款' },
  { value: 'non_compete', label: '竞业禁止' },
  { value: 'warranty', label: '保证条款' },
  { value: 'governing_law', label: '争议管辖' },
  { value: 'ip_ownership', label: '知识产权' },
  { value: 'indemnification', label: '赔偿补偿' },
  { value: 'force_majeure', label: '不可抗力' },
  { value: 'auto_renewal', label: '自动续约' },
  { value: 'penalty', label: '违约金' },
  { value: 'delivery', label: '交付条款' },
  { value: 'acceptance', label: '验收条款' },
  { value: 'other', label: '其他条款' },
] as const satisfies readonly Option[]

export const ReviewPerspectives = [
  { value: 'party_a', label: '甲方' },
  { value: 'neutral', label: '中立' },
  { value: 'party_b', label: '乙方' },
] as const satisfies readonly Option[]
