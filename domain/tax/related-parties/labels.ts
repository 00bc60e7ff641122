import {
  type CapabilityProfile,
  type JurisdictionCode,
  resolveWorkspaceCapabilities,
} from '../../jurisdictions/index.ts'
import { labelIn } from '../../options.ts'

/** Where a related party or the recipient of data is at home. */
export const PartyPlaces = [
  { value: 'CN', label: '内地' },
  { value: 'HK', label: '香港' },
  { value: 'MO', label: '澳门' },
  { value: 'OTHER', label: '其他' },
] as const
export type PartyPlace = (typeof PartyPlaces)[number]['value']

export const TransactionDirections = [
  { value: 'outbound', label: '对外支付/提供' },
  { value: 'inbound', label: '对内收取/接受' },
] as const
export type TransactionDirection = (typeof TransactionDirections)[number]['value']

export const EvidenceTypes = [
  { value: 'contract_version', label: '合同版本' },
  { value: 'bank_transaction', label: '银行流水' },
  { value: 'vat_invoice', label: '发票' },
  { value: 'journal_entry', label: '会计凭证' },
  { value: 'stored_upload', label: '已上传文件' },
] as const
export type EvidenceType = (typeof EvidenceTypes)[number]['value']

/** More are found by what is typed of them. */
export const mostEvidenceRecords = 30

/** Shared by related parties, the review of their transactions and data transfers. */
export const complianceStatusLabel = labelIn(
  [
    { value: 'draft', label: '草稿' },
    { value: 'reviewed', label: '已复核' },
    { value: 'approved', label: '已批准' },
    { value: 'active', label: '有效' },
    { value: 'retired', label: '已停用' },
    { value: 'reviewed_by_professional', label: '专业复核完成' },
  ],
  '',
)

export const RetentionPolicyTexts: Readonly<Record<JurisdictionCode, string>> = {
  CN: '内地：按适用法定档案规则留存',
  HK: '香港：默认留存 7 年',
  MO: '澳门：默认留存 10 年',
  US: 'United States: retain per applicable federal and state record rules',
}

/** Whether a company keeps records of related parties and of data that leaves its jurisdiction. */
export function hasBusinessAbroad(jurisdiction: unknown, profile?: CapabilityProfile | null): boolean {
  const capabilities = resolveWorkspaceCapabilities(jurisdiction, profile)
  return capabilities.crossBorderEnabled || capabilities.hongKongLocalEnabled || capabilities.macauLocalEnabled
}
