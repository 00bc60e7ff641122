import { plays } from '../../bookkeeping/chart-roles.ts'
import type { AccountSums } from '../books.ts'
import type { CustomLedgerGap, CustomLedgerSource } from './api.ts'

export const CustomLedgerSourceLabels: ReadonlyMap<string, string> = new Map([
  ['general_ledger', '总账'],
  ['bank_journal', '银行流水'],
  ['invoices', '发票'],
  ['contracts', '合同'],
])

export const sourceLabel = (source: string): string => CustomLedgerSourceLabels.get(source) ?? source

/** Which accounts a source reads. The others are named above and come with their areas. */
const readable: ReadonlyMap<string, (account: AccountSums) => boolean> = new Map([
  ['general_ledger', () => true],
  ['bank_journal', (account: AccountSums) => plays(account, 'bank')],
])

export function coverageOf(source: string, sums: readonly AccountSums[]): CustomLedgerSource {
  const reads = readable.get(source)
  if (!reads) return { source, label: sourceLabel(source), supported: false }
  const matchedRows = sums.filter(reads).reduce((count, { lines }) => count + lines, 0)
  return { source, label: sourceLabel(source), supported: true, matchedRows }
}

/** Every figure is read from the general ledger. */
export const hasLedger = (sources: readonly string[]): boolean => sources.includes('general_ledger')

export const sourceGaps = (sources: readonly string[]): CustomLedgerGap[] => [
  ...(hasLedger(sources) ? [] : [{ code: 'LEDGER_MISSING', message: '指标取自总账，请在数据来源中加入总账' }]),
  ...sources
    .filter((source) => !readable.has(source))
    .map((source) => ({ code: 'SOURCE_UNSUPPORTED', message: `暂不支持“${sourceLabel(source)}”，以下数字不包含它` })),
]
