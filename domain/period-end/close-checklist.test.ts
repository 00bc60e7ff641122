/*
 * Feeds preCloseChecklist small answers and checks the state, wording and link of single items.
 * Each test names only what differs from a clean, open period that nobody has judged yet; listOf
 * fills in the rest.
 */
import { expect, it } from 'vitest'
import type { FinanceDataQuality } from './api.ts'
import { type CloseCheckItem, preCloseChecklist } from './close-checklist.ts'

type Quality = FinanceDataQuality['quality']

interface Answer {
  quality?: Partial<Quality>
  period?: Partial<FinanceDataQuality['period']>
  close_readiness?: FinanceDataQuality['close_readiness']
}

const nothingFound: Partial<Quality> = {
  unposted_entries: 0,
  approved_entries: 0,
  unmatched_bank_transactions: 0,
  reverse_balance_accounts: 0,
  duplicate_posted_voucher_groups: 0,
  duplicate_bank_transaction_groups: 0,
}

/**
 * The cast lets the answer hold just the parts that the checklist reads here. Spreading comes
 * last, so an explicit undefined status replaces 'open', which is how the case without a period
 * works.
 */
const listOf = ({ quality, period, close_readiness }: Answer): CloseCheckItem[] =>
  preCloseChecklist({
    quality: { ...nothingFound, ...quality },
    period: { status: 'open', ...period },
    links: { journal_entries_pending: '/journal-entries?status=pending', period_end: '/period-end' },
    close_readiness,
  } as FinanceDataQuality)

/**
 * Called without messages it gives a period that can't be closed and names no reason.
 */
const blocked = (...messages: string[]) => ({
  can_close: false,
  blockers: messages.map((message) => ({ message })),
  warnings: [],
})
const ready = { can_close: true, blockers: [], warnings: [] }

// Done and detail are checked together because they can differ: a closed period still reports a
// passed preflight, yet its item isn't done. Warnings alone don't keep it from being done.
it.each<[string, Answer, CloseCheckItem['key'], boolean, string]>([
  ['nothing waits', {}, 'unposted', true, '没有草稿或待审核凭证'],
  ['drafts wait', { quality: { unposted_entries: 3 } }, 'unposted', false, '3 张凭证仍处于草稿或待审核'],
  ['approved ones wait', { quality: { approved_entries: 2 } }, 'unposted', false, '2 张已审核未过账'],
  [
    'vouchers stand twice',
    { quality: { duplicate_posted_voucher_groups: 2 } },
    'duplicates',
    false,
    '重复凭证 2 组、重复流水 0 组',
  ],
  ['the preflight is passed', { close_readiness: ready }, 'period', true, '关账预检已通过（与期末处理同一判据）'],
  [
    'the preflight warns',
    { close_readiness: { ...ready, warnings: [{ message: '' }, { message: '' }] } },
    'period',
    true,
    '关账预检已通过，另有 2 项提醒',
  ],
  [
    'it is closed',
    { period: { status: 'closed' }, close_readiness: ready },
    'period',
    false,
    '关账预检已通过（与期末处理同一判据）',
  ],
  ['nobody has judged it', {}, 'period', false, '当前期间状态：开放中'],
  [
    'there is no period',
    { period: { status: undefined as never } },
    'period',
    false,
    '未关联会计期间，先去期末处理初始化期间',
  ],
  [
    'something unnamed blocks',
    { close_readiness: blocked() },
    'period',
    false,
    '关账预检未通过：存在阻断项，去期末处理查看',
  ],
  [
    'several things block',
    { close_readiness: blocked('甲', '乙', '丙') },
    'period',
    false,
    '关账预检未通过：甲 等 3 项，去期末处理查看',
  ],
])('when %s, says so', (_, answer, key, done, detail) =>
  expect(listOf(answer).find((item) => item.key === key)).toMatchObject({ done, detail }),
)

it('leads to the duplicates that there are', () => {
  // Index 3 is the item for duplicates, so the order of the checklist matters here.
  const hrefOf = (quality: Partial<Quality>) => listOf({ quality })[3]?.href
  expect(hrefOf({ duplicate_posted_voucher_groups: 1 })).toBe('#duplicate-voucher-records')
  // With both kinds present the link goes to the bank lines.
  expect(hrefOf({ duplicate_posted_voucher_groups: 1, duplicate_bank_transaction_groups: 1 })).toBe(
    '#duplicate-records',
  )
})
