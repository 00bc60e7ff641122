/*
 * Turns the data quality answer into a fixed list of five checks, each with a sentence, a verdict
 * and a link. Nothing is fetched or counted anew: counts, links and the preflight's judgement come
 * from the answer. Items stay in the list when they are done, so the order is the same for each
 * answer.
 */
import { PeriodStatusNames } from '../period/periods.ts'
import type { FinanceDataQuality } from './api.ts'

/** Parts of the checks page that links lead to. */
export const CheckSections = {
  prepayments: 'prepayment-guidance',
  receivables: 'receivables-by-counterparty',
  reverseBalances: 'reverse-balance-accounts',
  bankLines: 'duplicate-records',
  vouchers: 'duplicate-voucher-records',
} as const

export interface CloseCheckItem {
  key: 'unposted' | 'bank' | 'reverse-balance' | 'duplicates' | 'period'
  label: string
  detail: string
  done: boolean
  /**
   * Either a link from the answer or a "#" anchor to one of CheckSections.
   */
  href: string
}

/** What a period should be like before somebody closes it. */
export function preCloseChecklist(answer: FinanceDataQuality): CloseCheckItem[] {
  const { quality, links, period, close_readiness } = answer
  // Both counts decide the duplicates item: 2 and 0 lead to the vouchers, 2 and 1 to the bank
  // lines.
  const vouchers = quality.duplicate_posted_voucher_groups
  const bankLines = quality.duplicate_bank_transaction_groups
  return [
    {
      key: 'unposted',
      label: '凭证已全部审核并记账',
      detail: unpostedDetail(quality),
      done: quality.unposted_entries === 0 && quality.approved_entries === 0,
      href: links.journal_entries_pending,
    },
    {
      key: 'bank',
      label: '银行对账已完成',
      ...counted(quality.unmatched_bank_transactions, '没有未匹配流水', (count) => `${count} 条流水未匹配`),
      href: links.bank_reconciliation,
    },
    {
      key: 'reverse-balance',
      label: '科目余额方向正常',
      ...counted(quality.reverse_balance_accounts, '没有出现反向余额的科目', (count) => `${count} 个科目出现反向余额`),
      href: `#${CheckSections.reverseBalances}`,
    },
    {
      key: 'duplicates',
      label: '没有重复凭证与重复流水',
      ...counted(vouchers + bankLines, '未发现重复记录', () => `重复凭证 ${vouchers} 组、重复流水 ${bankLines} 组`),
      href: `#${bankLines === 0 && vouchers > 0 ? CheckSections.vouchers : CheckSections.bankLines}`,
    },
    {
      key: 'period',
      label: '会计期间可结账',
      detail: closeReadinessSummary(answer),
      done: period.status !== 'closed' && period.status !== 'locked' && close_readiness?.can_close === true,
      href: links.period_end,
    },
  ]
}

/**
 * Takes sentence and verdict from the same count, so that they can't contradict each other.
 */
const counted = (count: number, well: string, sentence: (count: number) => string) => ({
  detail: count === 0 ? well : sentence(count),
  done: count === 0,
})

function unpostedDetail({ unposted_entries, approved_entries }: FinanceDataQuality['quality']): string {
  const waiting = [
    unposted_entries > 0 && `${unposted_entries} 张凭证仍处于草稿或待审核`,
    approved_entries > 0 && `${approved_entries} 张已审核未过账`,
  ]
  // Zero counts leave false in the list and are filtered out; if both are zero, the join is empty
  // and the fallback speaks.
  return waiting.filter(Boolean).join('，') || '没有草稿或待审核凭证'
}

function closeReadinessSummary({ period, close_readiness }: FinanceDataQuality): string {
  // Without a preflight only the period's status can be told, and the item isn't done.
  if (!close_readiness)
    return period.status
      ? `当前期间状态：${PeriodStatusNames[period.status]}`
      : '未关联会计期间，先去期末处理初始化期间'
  const { can_close, blockers, warnings } = close_readiness
  if (can_close)
    return warnings.length > 0
      ? `关账预检已通过，另有 ${warnings.length} 项提醒`
      : '关账预检已通过（与期末处理同一判据）'
  // The number includes the blocker that is quoted: three blockers show the first and "等 3 项", a
  // single one stands without a number.
  const more = blockers.length > 1 ? ` 等 ${blockers.length} 项` : ''
  return `关账预检未通过：${blockers[0]?.message ?? '存在阻断项'}${more}，去期末处理查看`
}
