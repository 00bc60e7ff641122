import type { CustomLedgerStatus, CustomLedgerView } from '#domain/ledgers/custom/api.ts'
import { labelIn, type Option } from '#domain/options.ts'

export const CustomLedgerCategories = [
  { value: 'all', label: '全部账本' },
  { value: 'cashflow', label: '现金流类' },
  { value: 'operations', label: '经营分析类' },
  { value: 'other', label: '其他' },
] as const satisfies readonly Option[]
export type CategoryId = (typeof CustomLedgerCategories)[number]['value']

const ofTemplate: ReadonlyMap<string | undefined, CategoryId> = new Map([
  ['cashflow_stability', 'cashflow'],
  ['strategic_operations', 'operations'],
])

export const categoryFor = ({ latest_definition: definition }: Pick<CustomLedgerView, 'latest_definition'>) =>
  ofTemplate.get(definition?.template) ?? 'other'

const categoryName = labelIn(CustomLedgerCategories, '')
export const categoryLabel = (view: Pick<CustomLedgerView, 'latest_definition'>): string =>
  categoryName(categoryFor(view))

const statuses: Record<CustomLedgerStatus, string> = {
  published: '已发布',
  draft: '已保存草稿',
  archived: '已归档',
}
export const statusLabel = ({ latest_status: status }: Pick<CustomLedgerView, 'latest_status'>): string =>
  status ? statuses[status] : '准备中'
