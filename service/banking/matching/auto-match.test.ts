/*
 * Tests automatic matching and the list of candidate vouchers through the HTTP API. Each test
 * opens a company and a bank account of its own, so the tests share the running house but no
 * books. Lines are added and vouchers booked first, then a run is started, and the outcome is read
 * back from the lines themselves and not just from the counts in the answer.
 */
import { expect, it } from 'vitest'
import type { BankTransactionType } from '#domain/banking/lines/api.ts'
import { bankOf } from '../../testing/bank.ts'
import { bookkeeperOf, type Company } from '../../testing/books.ts'
import { openHouse, voucherOf } from '../../testing/house.ts'

const house = await openHouse()
const { book, postDraft } = bookkeeperOf(house)
const { openAccount, addLine } = bankOf(house)

/**
 * Debits the bank account 1002, which makes the voucher fit a line of type credit: what the bank
 * credits, the company's books debit.
 */
const receive = (company: Company, amount: string, day?: string) => book(company, '1002', '1122', amount, day)
/**
 * Checks the status here, so a run that fails stops the test with the body of the answer in the
 * message.
 */
const autoMatch = async (company: Company, bankAccountId: string) => {
  const { status, body } = await house.request('POST /api/rpc/auto_match_transactions', company, { bankAccountId })
  expect(status, JSON.stringify(body)).toBe(200)
  return body
}
/**
 * Gives null while the line is tied to nothing.
 */
const voucherOfLine = async (company: Company, line: string): Promise<string | null> =>
  (await house.request(`GET /api/bank-transactions/${line}`, company)).body.matched_journal_entry_id
/**
 * The last argument is appended to the query as it stands, so it must begin with an ampersand and
 * be encoded already.
 */
const candidates = async (company: Company, account: string, more = '') => {
  const path = `/api/reconciliation-matches/candidates?bank_account_id=${account}${more}`
  const { body } = await house.request(`GET ${path}`, company)
  return { total: body.total, ids: body.entries.map(({ id }: { id: string }) => id) }
}

/** Lines and vouchers of a case by their days in December; a pair names their places in these lists. */
interface Case {
  lines: number[]
  vouchers: number[]
  /**
   * The first number is the place of the line, the second that of the voucher. Leaving out both
   * lists means that nothing may be matched.
   */
  exact?: [number, number][]
  fuzzy?: [number, number][]
}

// All amounts are equal, so the days alone decide. Lines on 10 and 20 with vouchers on 5 and 26
// are 5 and 6 days apart, and just the first is near enough. In the row of neighbours the line of
// 10 has one voucher in reach, that of 12, but this voucher also reaches the line of 14, so a pair
// must be the sole choice from both sides.
it.each<[string, Case]>([
  ['the same day', { lines: [10], vouchers: [10], exact: [[0, 0]] }],
  ['five days apart', { lines: [10, 20], vouchers: [5, 26], fuzzy: [[0, 0]] }],
  ['the same day first', { lines: [10, 12], vouchers: [13, 10], exact: [[0, 1]], fuzzy: [[1, 0]] }],
  ['two vouchers for a line', { lines: [10], vouchers: [10, 10] }],
  ['two lines for a voucher', { lines: [9, 11], vouchers: [10] }],
  ['a row of neighbours', { lines: [10, 14], vouchers: [12, 16] }],
])('matches %s', async (_, { lines, vouchers, exact = [], fuzzy = [] }) => {
  const company = await house.owner()
  const account = await openAccount(company)
  const dayOf = (day: number) => `2026-12-${String(day).padStart(2, '0')}`
  const lineIds: string[] = []
  // Lines are added one after another so that the ids stand in the order of the days, which the
  // pairs rely on.
  for (const day of lines) lineIds.push(await addLine(company, account, 'credit', '88.00', dayOf(day)))
  const voucherIds = await Promise.all(vouchers.map((day) => receive(company, '88.00', dayOf(day))))
  expect(await autoMatch(company, account)).toEqual({
    totalMatched: exact.length + fuzzy.length,
    exactMatches: exact.length,
    fuzzyMatches: fuzzy.length,
  })
  const pairs = new Map([...exact, ...fuzzy])
  // A line without a pair looks up place -1, finds undefined and so is expected to be null.
  const expected = lines.map((_, place) => voucherIds[pairs.get(place) ?? -1] ?? null)
  expect(await Promise.all(lineIds.map((id) => voucherOfLine(company, id)))).toEqual(expected)
})

it('leaves alone what is taken back, what goes the other way, and what somebody is booking', async () => {
  const company = await house.owner()
  const account = await openAccount(company)
  const add = (type: BankTransactionType, amount: string) => addLine(company, account, type, amount, '2026-12-23')
  // The three vouchers stand for the three obstacles: the first gets a reversal, the second meets
  // a line of the other direction, and the third fits a line that a draft has already taken.
  const vouchers = [await receive(company, '10.00'), await receive(company, '20.00'), await receive(company, '30.00')]
  const [reversed] = vouchers
  const { body: reversal } = await house.request(`POST /api/journal-entries/${reversed}/reverse`, company)
  await add('credit', '10.00')
  await add('debit', '20.00')
  // The draft names the line of 30.00 without being posted. That is enough to keep the line from
  // the posted voucher over the same amount.
  const draft = await voucherOf(house, company, [
    ['1002', '30.00', ''],
    ['5001', '', '30.00'],
  ])
  await house.request('POST /api/journal-entries', company, {
    ...draft,
    bank_transaction_id: await add('credit', '30.00'),
  })
  expect((await autoMatch(company, account)).totalMatched).toBe(0)
  // The vouchers share a day, so the later number comes first. The one with an unposted reversal
  // is still offered to a person.
  expect((await candidates(company, account)).ids).toEqual(vouchers.toReversed())

  // Once posted, the reversal moves 10.00 out of the bank and would fit the new debit line.
  // Neither it nor the voucher it takes back may be matched or offered any more.
  await postDraft(company, reversal.id)
  await add('debit', '10.00')
  expect((await autoMatch(company, account)).totalMatched).toBe(0)
  expect((await candidates(company, account)).ids).toEqual(vouchers.slice(1).toReversed())
})

it('never ties anything twice while two runs, a person and an undo go on together', async () => {
  const company = await house.owner()
  const account = await openAccount(company)
  const amounts = Array.from({ length: 8 }, (_, place) => `${place + 1}.00`)
  const vouchers = await Promise.all(amounts.map((amount) => receive(company, amount)))
  // Every voucher has two lines of its amount, one for the runs and one for the person, so both
  // sides compete for the same eight vouchers.
  const [near, far]: [string[], string[]] = [[], []]
  for (const amount of amounts) {
    near.push(await addLine(company, account, 'credit', amount, '2026-12-23'))
    far.push(await addLine(company, account, 'credit', amount, '2026-11-01'))
  }
  // The place comes from map and leads to the voucher of the same amount.
  const byHand = (line: string, place: number) =>
    house.request('POST /api/reconciliation-matches', company, {
      bank_transaction_id: line,
      journal_entry_id: vouchers[place],
    })
  const undo = (line: string) => house.request(`DELETE /api/reconciliation-matches/${line}`, company)
  for (let round = 0; round < 4; round++) {
    // Answers to the matches and undos by hand are ignored, since losing a race is a proper
    // outcome. The two runs must still succeed.
    await Promise.all([
      autoMatch(company, account),
      ...far.map(byHand),
      autoMatch(company, account),
      ...(round % 2 ? near.map(undo) : far.map(undo)),
    ])
    const tied = await Promise.all([...near, ...far].map((line) => voucherOfLine(company, line)))
    const known = tied.filter((voucher) => voucher !== null)
    // A set drops repeated ids, so a smaller size would mean that one voucher is tied to two
    // lines.
    expect(new Set(known).size).toBe(known.length)
  }
})

it('offers the posted vouchers that have something left, what fits the line first', async () => {
  const company = await house.owner()
  const account = await openAccount(company)
  const [far, near, larger, paid] = [
    await receive(company, '100.00', '2026-12-01'),
    await receive(company, '100.00', '2026-12-11'),
    await receive(company, '250.00', '2026-12-20'),
    await book(company, '2202', '1002', '100.00', '2026-12-21'),
  ]
  // This voucher is used up by its line at once and must be missing from the candidates below.
  await receive(company, '50.00', '2026-12-22')
  await addLine(company, account, 'credit', '50.00', '2026-12-22')
  expect((await autoMatch(company, account)).totalMatched).toBe(1)
  // Moves cash and not the bank account, so it is no candidate either.
  await book(company, '1001', '1122', '100.00')
  const line = await addLine(company, account, 'credit', '100.00', '2026-12-10')
  // Without a chosen line the newest voucher comes first, whatever its direction or amount.
  expect(await candidates(company, account)).toEqual({ total: 4, ids: [paid, larger, near, far] })
  const chosen = `&bank_transaction_id=${line}`
  // For a received 100.00 on day 10, the voucher of day 11 is 1 day away and that of day 1 is 9
  // days away. The payment has the wrong direction and 250.00 the wrong amount, so these two
  // follow by date.
  expect((await candidates(company, account, chosen)).ids).toEqual([near, far, paid, larger])
  expect(await candidates(company, account, `${chosen}&limit=1`)).toEqual({ total: 4, ids: [near] })
  const { body } = await house.request(`GET /api/journal-entries/${larger}`, company)
  expect(
    (await candidates(company, account, `&search=${encodeURIComponent(body.entry_number.toLowerCase())}`)).ids,
  ).toEqual([larger])
  // An encoded percent sign is searched for as a character. Taken as a wildcard it would find all
  // four.
  expect((await candidates(company, account, '&search=%25')).total).toBe(0)
})

it('knows the voucher that pays everybody’s wages for the line of one of them, and what is too far away for others', async () => {
  const company = await house.owner()
  const account = await openAccount(company)
  const wages = await book(company, '2211', '1002', '300.00', '2026-11-30')
  const rent = await book(company, '2202', '1002', '100.00', '2026-08-01')
  // Written straight into the table, as the voucher was booked by hand and would not carry the
  // origin of a payroll posting.
  await house.superuser.query(
    `update journal_entries set origin_type = 'income_posting', origin_id = id where id = $1`,
    [wages],
  )
  const line = await addLine(company, account, 'debit', '100.00', '2026-12-10', '王芳')
  const first = async () => {
    const path = `/api/reconciliation-matches/candidates?bank_account_id=${account}&bank_transaction_id=${line}&limit=1`
    const { id, is_likely } = (await house.request(`GET ${path}`, company)).body.entries[0]
    return [id, is_likely]
  }
  // The rent has the same amount but lies 131 days back, more than the 45 that count as likely. It
  // still comes first because the wages do not fit the line yet.
  expect(await first()).toEqual([rent, false])
  await house.superuser.query(`update bank_transactions set description = '代发工资' where id = $1`, [line])
  // With a wage word in the description, 100.00 counts as a share of the 300.00. That voucher is
  // 10 days away, so it overtakes the rent and is likely.
  expect(await first()).toEqual([wages, true])
})
