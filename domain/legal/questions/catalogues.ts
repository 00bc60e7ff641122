import { labelIn, type Option } from '../../options.ts'

/** What knowledge and policies are sorted by. Those who review policies and changes know some by names of their own. */
export const ComplianceCategories = [
  { value: 'labor', label: '劳动法', policyLabel: '劳动用工' },
  { value: 'tax', label: '税务合规', policyLabel: '税务' },
  { value: 'license', label: '证照管理', policyLabel: '资质许可' },
  { value: 'corporate', label: '公司治理', policyLabel: '公司治理' },
  { value: 'accounting', label: '会计规则', policyLabel: '财会', draftLabel: '会计准则' },
  { value: 'contract', label: '合同规则', policyLabel: '合同' },
  { value: 'talent', label: '人才政策', policyLabel: '人才/社保' },
  { value: 'other', label: '其他', policyLabel: '其他' },
] as const satisfies readonly (Option & { policyLabel: string; draftLabel?: string })[]
export const complianceCategoryLabel = labelIn(ComplianceCategories, '')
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

export const complianceCategoryOf = (question: string): ComplianceCategory =>
  signs.find(([, sign]) => sign.test(question))?.[0] ?? 'other'
