/*
 * Posts small sets of vouchers and checks, to the cent, what the report and rpc routes answer
 * about them. Each test takes an owner from the one shared house, posts into that company where it
 * needs books, and reads back through read, ask or house.request. Steps within a test build on one
 * another, so moving a posting changes the figures expected after it. SQL through house.superuser
 * sets up two states directly: parents that keep postings of their own, and a voucher with
 * hundreds of lines.
 */
import { describe, expect, it } from 'vitest'
import { partnerFor } from '../dimensions/index.ts'
import { bookkeeperOf, type Company } from '../testing/books.ts'
import { openHouse } from '../testing/house.ts'

const house = await openHouse()
const { book, post, openBelow, saveOpening } = bookkeeperOf(house)

/**
 * Hands back the body without the status, so a refused request shows up as a failed comparison.
 * The test of refusals calls house.request itself to see the status.
 */
const read = async (company: Company, report: string, query = '') =>
  (await house.request(`GET /api/reports/${report}?${query}`, company)).body
const december = 'start_date=2026-12-01&end_date=2026-12-31'

/** As in books from the time when a parent kept what had been posted to it. */
const divide = ({ workspaceId }: Company, code: string, name: string) =>
  house.superuser.query(
    `insert into accounts (workspace_id, id, code, name, account_type, balance_direction, parent_id)
     select workspace_id, gen_random_uuid(), $2, $3, account_type, balance_direction, id
     from accounts where workspace_id = $1 and code = $4`,
    [workspaceId, code, name, code.slice(0, -3)],
  )

it('gives each account whole totals and the first of its lines, with those below it', async () => {
  const company = await house.owner()
  // Posted before 1002.01 exists, so the 900 stays on the parent itself. The total of 1002 must
  // then join its own part with that of its child: 900 + 1250 = 2150.
  await book(company, '1002', '3001', '900', '2026-11-30')
  await divide(company, '1002.01', '工商银行')
  await openBelow(company, '1001.01', '门店备用金')
  await book(company, '1001.01', '5001', '7', '2026-12-02')
  const id = await book(company, '1002.01', '5001', '5', '2026-12-02')
  await house.superuser.query(
    `insert into journal_entry_lines (workspace_id, entry_id, line_order, account_id, debit, credit)
     select workspace_id, entry_id, line_order + 2 * n, account_id, debit, credit
     from journal_entry_lines, generate_series(1, 249) n where entry_id = $1`,
    [id],
  )
  // One list serves three reports, which have to agree. 5001 took 7 from the till and 1250 from
  // the bank, hence 1257.
  const balances = [
    ['1001', '7.00'],
    ['1001.01', '7.00'],
    ['1002', '2150.00'],
    ['1002.01', '1250.00'],
    ['3001', '900.00'],
    ['5001', '1257.00'],
  ]
  const accounts = await read(company, 'general-ledger', december)
  const named = (rows: Record<string, string>[], balance: string) => rows.map((row) => [row.account_code, row[balance]])
  expect(named(accounts, 'closing_balance')).toEqual(balances)
  expect(named(await read(company, 'account-balances', december), 'balance')).toEqual(balances)
  // The 900 from November is part of the balances but not of total_debit, which holds what
  // December moved: 7 + 1250.
  const { accounts: tried, total_debit } = await read(company, 'trial-balance', december)
  expect([named(tried, 'balance'), total_debit]).toEqual([balances, '1257.00'])

  // Relies on the accounts coming in order of code: the two tills are skipped, then come 1002 and
  // 1002.01.
  const [, , parent, child] = accounts
  expect(parent).toMatchObject({ opening_balance: '900.00', total_debit: '1250.00', line_count: 250 })
  expect(child).toMatchObject({ account_type: 'asset', balance_direction: 'debit', opening_balance: '0.00' })
  // Of 250 lines the report carries the first 200, while line_count and the totals still cover
  // them all. The running balance therefore stops short of the closing one: 900 + 200 × 5 = 1900
  // for the parent, and 1000 for the child, which opened at zero.
  for (const [account, balance] of [
    [parent, '1900.00'],
    [child, '1000.00'],
  ]) {
    expect(account.transactions).toHaveLength(200)
    expect(account.transactions.at(-1)).toMatchObject({ id, entry_date: '2026-12-02', balance })
  }
})

it('keeps the till as one journal and gives each bank account a balance of its own', async () => {
  const company = await house.owner()
  await book(company, '1002', '3001', '300', '2026-11-30')
  await divide(company, '1002.01', '工商银行')
  await openBelow(company, '1001.01', '门店备用金')
  await book(company, '1001.01', '1002.01', '50', '2026-12-05')
  // Posted last but dated a day earlier, so the cash journal must sort by date: first -20.00, then
  // -20 + 50 = 30.00. Both vouchers touch 1001.01, yet the journal is that of 1001 as a whole.
  await book(company, '5602', '1001.01', '20', '2026-12-04')
  expect(await read(company, 'cash-journal', december)).toMatchObject({
    cashAccount: { code: '1001', name: '库存现金' },
    openingBalance: '0.00',
    entries: [{ balance: '-20.00' }, { balance: '30.00' }],
    totalDebit: '50.00',
    totalCredit: '20.00',
    closingBalance: '30.00',
  })
  const codes = async (query: string) =>
    (await read(company, 'bank-journal', query)).map((row: Record<string, string>) => [row.account_code, row.balance])
  // Here the parent does not swallow its child: 1002 stays at 300.00 although 1002.01 is 50.00
  // below zero. Asking for 1002 brings both accounts, asking for 1002.01 just that one.
  const both = [
    ['1002', '300.00'],
    ['1002.01', '-50.00'],
  ]
  expect(await codes('')).toEqual(both)
  expect(await codes('account_code=1002')).toEqual(both)
  expect(await codes('account_code=1002.01')).toEqual([both[1]])
})

it('refuses days in the wrong order with a sentence', async () => {
  const company = await house.owner()
  const reports = ['account-balances', 'general-ledger', 'cash-journal', 'bank-journal', 'trial-balance']
  // The range is checked for each report by itself, because each has its own route and could miss
  // the check.
  for (const report of reports) {
    const { status, body } = await house.request(
      `GET /api/reports/${report}?start_date=2026-12-31&end_date=2026-12-01`,
      company,
    )
    expect([status, body.message]).toEqual([422, '开始日期不能晚于结束日期，请重新选择'])
  }
})

it('balances whatever was posted, and tells what is wrong with opening balances that are off', async () => {
  const company = await house.owner()
  // Settled before, it is no line of December.
  await book(company, '1123', '1002', '4', '2026-11-10')
  await book(company, '1002', '1123', '4', '2026-11-20')
  await book(company, '1002', '5001', '70', '2026-12-05')
  const diagnose = async () =>
    (await house.request('POST /api/reports/trial-balance-diagnose', company, { start_date: '2026-12-01' })).body
  // toMatchObject compares arrays at full length, so 1123, which is back at zero, would fail this
  // if it were listed.
  expect(await read(company, 'trial-balance', december)).toMatchObject({
    accounts: [{ account_code: '1002' }, { account_code: '5001' }],
    total_debit: '70.00',
    difference: '0.00',
    is_balanced: true,
  })
  expect(await diagnose()).toMatchObject({ is_balanced: true, period_diffs: [], suspicious_entries: [] })

  // Debits of 500 + 100 + 100 against a credit of 300 leave the opening set 400 apart. The trial
  // balance then takes the set into its totals: 700 + 70 = 770 and 300 + 70 = 370.
  await saveOpening(company, [
    ['1002', '500', '0'],
    ['3001', '0', '300'],
    ['1122', '100', '0'],
    ['2202', '100', '0'],
  ])
  const report = await read(company, 'trial-balance', december)
  expect(report).toMatchObject({
    total_debit: '770.00',
    total_credit: '370.00',
    difference: '400.00',
    is_balanced: false,
  })
  expect(report.accounts[0]).toMatchObject({ account_code: '1002', debit_amount: '570.00', balance: '570.00' })

  // Saving one account leaves the others as they were, so the set is now 500 against 300. An
  // amount on the wrong side shifts the difference by twice its size, which is why lines of 100.00
  // are suspected for a gap of 200.00. 2202 is also abnormal, as a liability with a debit balance.
  await saveOpening(company, [['1002', '300', '0']])
  const findings = await diagnose()
  expect(findings).toMatchObject({
    is_balanced: false,
    difference: '200.00',
    opening_imbalance: { has_issue: true, diff: '200.00' },
    period_diffs: [{ period: '2025-12-31 期初', diff: '200.00' }],
    abnormal_accounts: [{ account_code: '2202', account_type: 'liability' }],
    suspicious_entries: [
      { description: '1122 应收账款：借方 100.00，恰为差额的一半，可能记错了借贷方向' },
      { description: '2202 应付账款：借方 100.00，恰为差额的一半，可能记错了借贷方向' },
    ],
  })
  // The findings go back exactly as diagnose returned them, so this also holds the two bodies to
  // one shape.
  const explain = (body: unknown) => house.request('POST /api/reports/trial-balance-ai-explain', company, body)
  const { body: explained } = await explain(findings)
  expect(explained).toMatchObject({ generated_by: 'rules', explanation: expect.stringContaining('2202 应付账款') })

  // With 2202 on the credit side both sides of the set come to 400. Once it balances, the totals
  // go back to the 70 that December moved.
  await saveOpening(company, [['2202', '0', '100']])
  expect(await read(company, 'trial-balance', december)).toMatchObject({ total_debit: '70.00', is_balanced: true })
})

describe('beside and apart', () => {
  // The body is spread last, so a caller can replace either date; a null end leaves the range
  // open.
  const ask = async (company: Company, procedure: string, body: object) =>
    (
      await house.request(`POST /api/rpc/${procedure}`, company, {
        p_start_date: '2026-12-01',
        p_end_date: null,
        ...body,
      })
    ).body

  it('stands sub-accounts side by side, which add up to the parent, also after profit was transferred', async () => {
    const company = await house.owner()
    // Comes before divide, so 5602 keeps 5 of its own. That amount gets a column under the
    // parent's code; without it the columns would add up to less than the parent.
    await book(company, '5602', '1001', '5', '2026-12-03')
    await divide(company, '5602.01', '办公费')
    for (const [code, name] of [
      ['5602.02', '差旅费'],
      ['5602.02.01', '国内'],
    ] as const)
      await openBelow(company, code, name)
    await post(
      company,
      [
        ['5602.01', '20', ''],
        ['5602.02.01', '7', ''],
        ['1001', '', '27'],
      ],
      '2026-12-03',
    )
    await book(company, '1001', '5602.01', '1', '2026-12-04')
    // Transfers the 20 - 1 = 19 left on 5602.01 to profit. Counted as a movement it would bring
    // that column to zero, so neither the ledger nor the summary may show it.
    await book(company, '3103', '5602.01', '19', '2026-12-31')
    const of = { p_parent_account_code: '5602' }
    // The 7 on 5602.02.01 is shown under 5602.02, as the columns stand for direct children. A day
    // names just the columns that moved: 5 + 20 + 7 = 32 on the first, -1 on the second.
    expect(await ask(company, 'get_multi_column_ledger', of)).toEqual({
      success: true,
      parent_account: { code: '5602', name: '管理费用' },
      sub_accounts: [
        { code: '5602.01', name: '办公费' },
        { code: '5602.02', name: '差旅费' },
        { code: '5602', name: '管理费用' },
      ],
      data: [
        {
          date: '2026-12-03',
          columns: { '5602': { amount: '5.00' }, '5602.01': { amount: '20.00' }, '5602.02': { amount: '7.00' } },
          total: '32.00',
        },
        { date: '2026-12-04', columns: { '5602.01': { amount: '-1.00' } }, total: '-1.00' },
      ],
    })
    expect(await ask(company, 'get_multi_column_summary', of)).toMatchObject({
      summary: [{ total_amount: '19.00', transaction_count: 2 }, { total_amount: '7.00' }, { total_amount: '5.00' }],
      grand_total: '31.00',
    })
  })

  it('tells what each partner moved, and what names none', async () => {
    const company = await house.owner()
    const partnerId = await house.database.transact({ workspaceId: company.workspaceId, userId: company.id }, (db) =>
      partnerFor(db, { name: '禾木', role: 'supplier' }),
    )
    // Names no partner, so its 9 has to appear in a row with a null id instead of being dropped.
    await book(company, '1405', '2202', '9', '2026-12-01')
    await post(
      company,
      [
        ['1405', '30', ''],
        ['2202', '', '30'],
      ],
      '2026-12-02',
      { partner_id: partnerId },
    )
    await post(
      company,
      [
        ['2202', '12', ''],
        ['1002', '', '12'],
      ],
      '2026-12-03',
      { partner_id: partnerId },
    )
    const of = { p_account_code: '2202', p_auxiliary_type: 'partner' }
    // The net is counted on the side where 2202 normally stands, credit less debit: 30 - 12 = 18.
    expect((await ask(company, 'get_auxiliary_summary', of)).items).toEqual([
      {
        auxiliary_id: partnerId,
        auxiliary_name: '禾木',
        total_debit: '12.00',
        total_credit: '30.00',
        total_net: '18.00',
        transaction_count: 2,
      },
      expect.objectContaining({ auxiliary_id: null, auxiliary_name: '未指定', total_net: '9.00' }),
    ])
    // net_amount runs on from line to line, 30 and then 30 - 12 = 18. Without an item id the
    // ledger holds the unnamed line too, which makes three.
    const ledger = await ask(company, 'get_auxiliary_ledger', { ...of, p_auxiliary_id: partnerId })
    expect(ledger).toMatchObject({
      data: [{ net_amount: '30.00' }, { net_amount: '18.00' }],
      summary: { total_debit: '12.00', total_credit: '30.00', count: 2 },
    })
    expect((await ask(company, 'get_auxiliary_ledger', of)).data).toHaveLength(3)
  })
})
