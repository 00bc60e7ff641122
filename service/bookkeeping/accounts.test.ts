/*
 * Tests through the HTTP interface what happens to postings when an account is divided and when
 * the division is undone. The rule behind most cases is that the first account below another keeps
 * the parent's id, and with it everything that refers to it, while the parent goes on under a new
 * id. Removing the last account below reverses this, unless the parent has booked postings of its
 * own. All tests share one house, but each opens its own company.
 */
import { expect, it } from 'vitest'
import { bookkeeperOf, type Lines } from '../testing/books.ts'
import { openHouse, voucherOf } from '../testing/house.ts'

const house = await openHouse()

it('takes no postings on an account that has others below it, and keeps it', async () => {
  const owner = await house.owner()
  // No parent_id is sent; the service finds the parent from the dotted code.
  const bank = { code: '1002.01', name: '工商银行', account_type: 'asset', balance_direction: 'debit' }
  const { body: child } = await house.request('POST /api/accounts', owner, bank)
  const { body: parent } = await house.request(`GET /api/accounts/${child.parent_id}`, owner)
  expect([parent, child].map(({ code, is_leaf }) => [code, is_leaf])).toEqual([
    ['1002', false],
    ['1002.01', true],
  ])
  const save = async (code: string) => {
    const voucher = await voucherOf(house, owner, [
      [code, '1', ''],
      ['5001', '', '1'],
    ])
    return house.request('POST /api/journal-entries', owner, voucher)
  }
  expect((await save('1002')).body.code).toBe('JOURNAL_ENTRY_ACCOUNT_FORBIDDEN')
  expect((await save('1002.01')).status).toBe(200)
  expect((await house.request(`DELETE /api/accounts/${parent.id}`, owner)).body.code).toBe('ACCOUNT_HAS_CHILDREN')
})

it('hands all that stands on an account to the first one below it, whoever posts meanwhile', async () => {
  const { post, postDraft, idOf, openBelow, saveOpening } = bookkeeperOf(house)
  const company = await house.owner()
  await saveOpening(company, [
    ['1002', '100', ''],
    ['3001', '', '100'],
  ])
  const sale: Lines = [
    ['1002', '10', ''],
    ['5001', '', '10'],
  ]
  await post(company, sale, '2026-11-02')
  // Picks the period that starts on 1 October. It has to reach 2 December as well, because the
  // vouchers of that day count in the 200.00 expected below.
  const november = (await house.request('GET /api/accounting-periods', company)).body.find(
    ({ start_date }: { start_date: string }) => start_date === '2026-10-01',
  )
  const sheet = async () =>
    (await house.request('POST /api/rpc/generate_balance_sheet', company, { p_period_id: november.id })).body.assets
  const before = await sheet()
  // Saved before the division and posted after it, to show that lines of drafts move along too.
  const draft = await house.request('POST /api/journal-entries', company, await voucherOf(house, company, sale))
  const bank = await house.request('POST /api/bank-accounts', company, {
    account_name: '基本户',
    bank_name: '工行',
    account_number: '622200001111',
    account_type: 'basic',
    currency: 'CNY',
    ledger_account_id: await idOf(company, '1002'),
  })
  expect(bank.status, JSON.stringify(bank.body)).toBe(200)

  // Built before the accounts are opened, so their lines carry the id that 1002 has while
  // undivided.
  const vouchers = await Promise.all(Array.from({ length: 8 }, () => voucherOf(house, company, sale, '2026-12-02')))
  const parent = await idOf(company, '1002')
  const child = { name: '工商银行', account_type: 'asset', balance_direction: 'debit', parent_id: parent }
  // Two first accounts and eight vouchers race. Whichever account comes first takes over; the
  // other must find a sibling and start empty, and no voucher may fail.
  const [first, second, ...saved] = await Promise.all([
    house.request('POST /api/accounts', company, { ...child, code: '1002.01' }),
    house.request('POST /api/accounts', company, { ...child, code: '1002.02' }),
    ...vouchers.map((voucher) => house.request('POST /api/journal-entries', company, voucher)),
  ])
  expect([first.status, second.status, ...saved.map(({ status }) => status)]).toEqual(Array(10).fill(200))
  for (const { body } of [draft, ...saved]) await postDraft(company, body.id)

  const balances = (await house.request('GET /api/reports/account-balances', company)).body
  const ofBank = balances.filter(({ account_code }: { account_code: string }) => account_code.startsWith('1002.'))
  // 100 of opening balance and ten sales of 10 (one posted, one draft, eight saved in the race)
  // make 200. The single row bears the old id of 1002, and which of the two codes it has is left
  // open.
  expect(ofBank).toMatchObject([{ account_id: parent, opening_balance: '100.00', balance: '200.00' }])
  const accounts = (await house.request('GET /api/accounts', company)).body
  const above = accounts.find(({ code }: { code: string }) => code === '1002')
  expect(above).toMatchObject({ name: '银行存款', is_system: true, is_leaf: false })
  expect(accounts.filter(({ parent_id }: { parent_id: string }) => parent_id === above.id)).toHaveLength(2)
  const banks = (await house.request('GET /api/bank-accounts', company)).body
  // The bank account was never touched: its id now simply belongs to the account below.
  expect(banks).toMatchObject([{ id: bank.body.id, ledger_account_id: parent }])
  const [cash] = (await sheet()).current_assets
  // Last period's amount must be the same as before the division, though the postings now stand
  // one level deeper.
  expect(cash).toMatchObject({ current_amount: '200.00', previous_amount: before.current_assets[0].previous_amount })
  // Who looks at an older list names the record that has moved.
  await openBelow(company, '1002.03', '建设银行')
})

it('refuses a voucher whose account was divided after its form had shown it', async () => {
  const { openBelow } = bookkeeperOf(house)
  const company = await house.owner()
  const typed = await voucherOf(house, company, [
    ['5602', '5', ''],
    ['1002', '', '5'],
  ])
  // The code that the form showed goes along with the id. After the division the id means 5602.01,
  // so only this code reveals that the user picked 5602.
  const lines = typed.lines.map((line, place) => ({ ...line, account_code: ['5602', '1002'][place] }))
  await openBelow(company, '5602.01', '办公费')
  const save = () => house.request('POST /api/journal-entries', company, { ...typed, lines })
  expect(await save()).toMatchObject({ status: 422, body: { message: '科目 5602 已细分，请选择明细科目' } })
  // The id stays as it was; naming the new code is enough to show that the user knows of the
  // division.
  Object.assign(lines[0] ?? {}, { account_code: '5602.01' })
  expect((await save()).status).toBe(200)
})

it('gives back what the first account below another has taken over, as long as it is the only one', async () => {
  const { book, idOf, openBelow } = bookkeeperOf(house)
  const company = await house.owner()
  const voucher = await book(company, '5602', '1002', '30')
  // Takes over the voucher of 30 and the id that 5602 had until now.
  const first = await openBelow(company, '5602.01', '写错的名称')
  const second = await openBelow(company, '5602.02', '办公费')
  const remove = (id: string) => house.request(`DELETE /api/accounts/${id}`, company)
  // It has a sibling, so nothing is given back, and plain deletion fails on the voucher that
  // refers to it.
  expect((await remove(first)).body.code).toBe('ACCOUNT_IN_USE')
  expect((await remove(second)).status).toBe(200)
  // A draft may wait on the divided account for somebody to choose a part.
  const waiting = await voucherOf(
    house,
    company,
    [
      ['5602.01', '5', ''],
      ['1002', '', '5'],
    ],
    '2026-12-20',
  )
  const draft = await house.request('POST /api/journal-entries', company, waiting)
  // Puts the draft's line on the divided account itself, past the service, which leaves a draft
  // that waits for a choice.
  await house.superuser.query(
    'update journal_entry_lines set account_id = $2 where entry_id = $1 and account_id = $3',
    [draft.body.id, await idOf(company, '5602'), first],
  )
  // Now it is the only one left and 5602 has nothing but a draft, so its postings go back and the
  // draft's line with them.
  expect((await remove(first)).status).toBe(200)
  const { body } = await house.request(`GET /api/journal-entries/${voucher}`, company)
  expect(body.lines[0].account).toEqual({ code: '5602', name: '管理费用' })
  // The record that was 5602.01 has become 5602 again under its original id; the one that stood in
  // as parent is gone.
  expect(await idOf(company, '5602')).toBe(first)
  // The restored account must take postings and be divided once more.
  await book(company, '5602', '1002', '40')
  await openBelow(company, '5602.01', '办公费')
})

it('lets go of an empty account below one that has kept its own postings, and the next one takes them over', async () => {
  const { book, idOf, openBelow } = bookkeeperOf(house)
  const company = await house.owner()
  const voucher = await book(company, '5602', '1002', '30')
  // Opened below 5601 and then moved by SQL, because opening it below 5602 would have taken over
  // the voucher. This way 5602 has an account below it and still keeps its own posting.
  const below = await openBelow(company, '5601.01', '办公费')
  await house.superuser.query("update accounts set code = '5602.01', parent_id = $2 where id = $1", [
    below,
    await idOf(company, '5602'),
  ])
  // The parent is booked, so nothing is given back and the empty account is just deleted.
  expect((await house.request(`DELETE /api/accounts/${below}`, company)).status).toBe(200)
  // With none below it any more, 5602 hands its posting to this one as to a first account.
  await openBelow(company, '5602.01', '办公费')
  const { body } = await house.request(`GET /api/journal-entries/${voucher}`, company)
  expect(body.lines[0].account).toEqual({ code: '5602.01', name: '办公费' })
})
