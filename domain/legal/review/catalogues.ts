/*
 * Holds the vocabularies of a contract review as tables from code to Chinese label. The type and
 * the list of codes are both derived from each table, so a new entry needs only one edit and can't
 * leave them apart. Codes travel in payloads and in markers such as "[penalty]", which
 * `localizeClauseMarkers` turns into labels for reading.
 */
import { keysOf, labelOf } from '../../options.ts'

/** From whose side a contract is read. */
export const ReviewPerspectiveLabels = {
  party_a: '甲方立场',
  party_b: '乙方立场',
  neutral: '中立审查',
} as const
/**
 * Follows from the table's keys; this works because `as const` and `keyof` keep the literal codes.
 */
export type ReviewPerspective = keyof typeof ReviewPerspectiveLabels
export const ReviewPerspectives = keysOf(ReviewPerspectiveLabels)

export const RiskLevelLabels = { red: '高风险', yellow: '注意', green: '正常' } as const
export type RiskLevel = keyof typeof RiskLevelLabels
/**
 * A list for run time, as types are gone by then: the schema of an override checks its levels
 * against it.
 */
export const RiskLevels = keysOf(RiskLevelLabels)

/**
 * The codes have to be lower-case letters and underscores, or the pattern for markers below won't
 * find them.
 */
export const ReviewClauseTypeLabels = {
  payment_terms: '付款条款',
  liability: '责任条款',
  termination: '解除条款',
  confidentiality: '保密条款',
  non_compete: '竞业禁止',
  warranty: '保证条款',
  governing_law: '争议管辖',
  ip_ownership: '知识产权',
  indemnification: '赔偿补偿',
  force_majeure: '不可抗力',
  auto_renewal: '自动续约',
  penalty: '违约金',
  delivery: '交付条款',
  acceptance: '验收条款',
  other: '其他条款',
} as const
export type ReviewClauseType = keyof typeof ReviewClauseTypeLabels
export const ReviewClauseTypes = keysOf(ReviewClauseTypeLabels)

/** How a review classes what it reads; the contracts that a company keeps have types of their own. */
export const ReviewContractTypeLabels = {
  purchase: '采购合同',
  sales: '销售合同',
  service: '服务合同',
  rental: '租赁合同',
  labor: '劳动合同',
  loan: '借款合同',
  nda: '保密协议',
  franchise: '加盟/特许经营',
  agency: '代理合同',
  consulting: '咨询合同',
  partnership: '合伙协议',
  equity: '股权协议',
  guarantee: '担保合同',
  license: '许可/授权',
  construction: '工程/装修',
  other: '其他',
} as const
export type ReviewContractType = keyof typeof ReviewContractTypeLabels
export const ReviewContractTypes = keysOf(ReviewContractTypeLabels)

/** Models mark clauses by their codes: "[缺失:delivery]", "[penalty]". */
export const localizeClauseMarkers = (text: string): string =>
  text.replace(
    /\[(缺失:)?([a-z_]+)\]/g,
    (_, missing = '', code) => `[${missing}${labelOf(ReviewClauseTypeLabels, code)}]`,
  )
