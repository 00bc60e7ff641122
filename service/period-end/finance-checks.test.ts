/*
 * Asks for the report on doubtful figures through requests, on books filled for the purpose. The
 * first test posts a few vouchers, then carries a draft through approval and reverses a posted
 * one, to see counts, lists and links follow. The second writes bank lines straight into the
 * tables and looks for twins among them. Expected numbers add up over all that was posted before,
 * so one more voucher shifts several of them.
 */
import { expect, it } from 'vitest'
import { bookkeeperOf, type Company, type Lines } from '../testing/books.ts'
import { openHouse, voucherOf } from '../testing/house.ts'

const house = await openHouse()
const { post } = bookkeeperOf(house)

const quality = async (company: Company) => (await house.request('GET /api/finance-data-quality', company)).body
/**
 * Takes the query off a link meant for a page and puts it to the list of vouchers, which proves
 * that the link selects the records that were counted.
 */
const listed = async (company: Company, link: string) =>
  (await house.request(`GET /api/journal-entries${link.slice(link.indexOf('?'))}`, company)).body
const taxi: Lines = [
  ['5602', '30', ''],
  ['1001', '', '30'],
]

it('tells what makes the figures doubtful, and leads to exactly those records', async () => {
  const company = await house.owner()
  expect(await quality(company)).toMatchObject({ quality: { has_issues: false, issue_count: 0 } })
  const [first, second] = [await post(company, taxi), await post(company, taxi)]
  // The same lines in another order still make a twin, as lines are compared sorted. That is the
  // third row of the group.
  await post(company, [...taxi].reverse())
  // Another day, so it is no twin of the others.
  await post(company, taxi, '2026-12-22')
  // Pays from 1002 instead of 1001, which keeps it out of the group though the amount agrees. It
  // also leaves 1002 at -30, the second balance on the wrong side.
  await post(company, [
    ['5602', '30', ''],
    ['1002', '', '30'],
  ])
  await post(company, [
    ['1122', '100', ''],
    ['5001', '', '100'],
  ])
  // These two balances must not be told as wrong: the count below stays at 2, for 1001 and 1002.
  await post(company, [
    ['2221', '5', ''],
    ['1602', '', '5'],
  ])
  const { body: draft } = await house.request(
    'POST /api/journal-entries',
    company,
    await voucherOf(house, company, taxi),
  )
  // Seven are posted by now: three twins, the one of another day and three single ones. 1001 paid
  // 30 four times, hence 120.00.
  const answer = await quality(company)
  expect(answer).toMatchObject({
    receivables: { normal_balance: '100.00', reverse_balance: '0.00', account_count: 1, entry_count: 1 },
    period: { status: 'open', source: 'accounting_period', start_date: '2026-10-01', end_date: '2026-12-31' },
    quality: {
      unposted_entries: 1,
      approved_entries: 0,
      reverse_balance_accounts: 2,
      duplicate_posted_voucher_groups: 1,
      duplicate_posted_voucher_rows: 3,
    },
    close_readiness: {
      can_close: false,
      blockers: [{ message: expect.stringContaining('1 张凭证') }],
      warnings: expect.arrayContaining([{ message: expect.stringMatching(/^有 7 张已过账凭证.*请妥善保管/) }]),
    },
    issues: { reverse_balance_accounts: [{ code: '1001', balance: '120.00', entry_count: 4 }, { code: '1002' }] },
    receivables_by_counterparty: [{ counterparty: '未指定往来单位', net: '100.00', entry_count: 1 }],
  })
  expect((await listed(company, answer.links.journal_entries_pending)).total).toBe(1)
  // Once it is approved nothing is unposted, so the link turns to those ready to post and must
  // still find this voucher.
  for (const step of ['submit-review', 'approve'])
    await house.request(`POST /api/journal-entries/${draft.id}/${step}`, company)
  const { quality: counts, links } = await quality(company)
  expect(counts).toMatchObject({ unposted_entries: 0, approved_entries: 1 })
  expect((await listed(company, links.journal_entries_pending)).entries).toMatchObject([{ id: draft.id }])

  // A reversal that is still a draft leaves the group whole and is just noted in it. Once posted,
  // it takes the first voucher out, and two of three remain.
  const { body: reversal } = await house.request(`POST /api/journal-entries/${first}/reverse`, company)
  expect((await quality(company)).issues.duplicate_posted_vouchers).toMatchObject([{ reversed_entry_ids: [first] }])
  for (const step of ['submit-review', 'approve', 'post'])
    await house.request(`POST /api/journal-entries/${reversal.id}/${step}`, company)
  const [group] = (await quality(company)).issues.duplicate_posted_vouchers
  expect(group.entry_ids).toHaveLength(2)
  expect(group.entry_ids).toContain(second)
})

it('finds lines that a bank statement brought twice', async () => {
  const company = await house.owner()
  await house.superuser.query(
    `insert into bank_accounts (workspace_id, id, account_name, bank_name, account_number, account_type, currency, ledger_account_id)
     select $1, gen_random_uuid(), '基本户', '工商银行', '6222', 'basic', 'CNY', id from accounts
     where workspace_id = $1 and code = '1002'`,
    [company.workspaceId],
  )
  // Amounts go in as cents: 100 comes back as 1.00.
  const line = (amount: number, reference: string | null, text: string, status: string) =>
    house.superuser.query(
      `insert into bank_transactions (workspace_id, id, bank_account_id, transaction_date, transaction_type, amount, currency,
         counterparty, reference_number, description, status)
       select $1, gen_random_uuid(), id, '2026-12-20', 'credit', $2, 'CNY', '甲公司', $3, $4, $5 from bank_accounts
       where workspace_id = $1`,
      [company.workspaceId, amount, reference, text, status],
    )
  // The first two are twins by their reference, though the text differs. The third is ignored and
  // doesn't join them.
  await line(100, 'A1', '货款', 'unmatched')
  await line(100, 'A1', '货款（重复导入）', 'matched')
  await line(100, 'A1', '货款', 'ignored')
  await line(100, 'A2', '货款', 'unmatched')
  // Without a reference the text decides, and here it differs.
  await line(200, null, '定金', 'unmatched')
  await line(200, null, '尾款', 'unmatched')
  // An empty reference counts as none, so the same text makes twins of these two.
  await line(300, '', '运费', 'unmatched')
  await line(300, null, '运费', 'unmatched')
  const { quality: counts, issues } = await quality(company)
  expect(counts).toMatchObject({
    unmatched_bank_transactions: 6,
    duplicate_bank_transaction_groups: 2,
    duplicate_bank_transaction_rows: 4,
    ignored_bank_transactions: 1,
  })
  expect(issues.duplicate_bank_transactions.map(({ amount }: { amount: string }) => amount).sort()).toEqual([
    '1.00',
    '3.00',
  ])
  expect(issues.ignored_bank_transactions).toMatchObject([{ counterparty: '甲公司', amount: '1.00' }])
})
