import { keysOf } from '../../options.ts'

/** Of the contracts that a company keeps; a review classes what it reads by a longer list of its own. */
export const ContractTypeLabels = {
  purchase: '采购合同',
  sales: '销售合同',
  service: '服务合同',
  rental: '租赁合同',
  labor: '劳动合同',
  loan: '借款合同',
  nda: '保密协议',
  equity: '股权协议',
  consultant: '顾问协议',
  other: '其他',
} as const
export type ContractType = keyof typeof ContractTypeLabels
export const ContractTypes = keysOf(ContractTypeLabels)

export const ContractStatusLabels = {
  active: '生效中',
  expired: '已到期',
  terminated: '已终止',
  draft: '草稿',
} as const
export type ContractStatus = keyof typeof ContractStatusLabels
export const ContractStatuses = keysOf(ContractStatusLabels)

export const ContractVersionTypeLabels = {
  original: '原件',
  amendment: '修订版',
  legacy_import: '历史导入',
  superseded: '已被替代',
} as const
export type ContractVersionType = keyof typeof ContractVersionTypeLabels

/** For the file choosers of every upload of contracts. */
export const ContractFileTypes = [
  'application/pdf',
  'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
  'text/plain',
  'image/jpeg',
  'image/png',
  '.pdf',
  '.docx',
  '.txt',
  '.jpg',
  '.jpeg',
  '.png',
].join(',')
export const contractFileHint = '支持 PDF、DOCX、TXT、JPG、PNG'

/** Days before a contract's end on which people can be reminded. */
export const AlertDayChoices = [1, 7, 14, 30, 60, 90] as const
export const usualAlertDays: readonly number[] = [30, 7]
/** Days before a contract renews itself on which people can still stop it. */
export const usualNoticeDays = 30
export const noticeProblem = '自动续约提前提醒天数应为 0 到 365'
