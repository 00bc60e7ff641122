/*
 * Proves that the reconciliation statement explains the gap between books and bank at the end of a
 * day by what one side holds and the other lacks. The tests book vouchers, add bank lines, match
 * some of them, and then ask for the statement with the balance that the bank would show. The
 * books are corrected by lines without a voucher, the bank by vouchers without a line, and the
 * difference between the two results should be 0.00 unless a test spoils it on purpose. Early
 * tests take one situation each, with amounts that can be added up by hand; a later one plays
 * random histories against a bank whose true balance it keeps itself.
 */
import { expect, it } from 'vitest'
import type { OutstandingKind, ReconciliationStatement } from '#domain/banking/reconciliation/api.ts'
import { chanceFrom } from '#domain/chance.ts'
import { addDays, type Day } from '#domain/dates.ts'
import { sumOf, toCents, toDecimal } from '#domain/money.ts'
import { bankOf } from '../../testing/bank.ts'
import { bookkeeperOf, type Company } from '../../testing/books.ts'
import { openHouse } from '../../testing/house.ts'

const house = await openHouse()
const { book, openBelow, postDraft, saveOpening, sellForDollars } = bookkeeperOf(house)
const { openAccount, addLine } = bankOf(house)

/**
 * Fails at once with the route and the answer's body, so that a refused step of the preparation
 * doesn't show up later as a wrong balance.
 */
const ok = async (route: string, company: Company, body?: unknown) => {
  const answer = await house.request(route, company, body)
  expect(answer.status, `${route}: ${JSON.stringify(answer.body)}`).toBe(200)
  return answer.body
}

const match = (company: Company, line: string, voucher: string) =>
  ok('POST /api/reconciliation-matches', company, { bank_transaction_id: line, journal_entry_id: voucher })

/** Posted on the day given, as if the voucher's own month were closed by then. */
async function reverse(company: Company, voucher: string, day: Day): Promise<string> {
  const { id } = await ok(`POST /api/journal-entries/${voucher}/reverse`, company)
  // The reversal is still a draft here. It gets its day before it is posted, so that it counts in
  // the books from that day on.
  await house.superuser.query('update journal_entries set entry_date = $2 where id = $1', [id, day])
  await postDraft(company, id)
  return id
}

/**
 * The period begins on the first of the month in which it ends. The start has no part in the sums:
 * balances and outstanding items are taken as of the last day.
 */
const statementOn = (company: Company, account: string, end: Day, balance: string): Promise<ReconciliationStatement> =>
  ok(
    `GET /api/reconciliation-records/statement/${account}?start_date=${end.slice(0, 8)}01&end_date=${end}&bank_statement_balance=${balance}`,
    company,
  )

/**
 * Leaves out the kinds without any items, so that an empty object means that nothing is
 * outstanding.
 */
const totalsOf = ({ outstandingEntries }: ReconciliationStatement) =>
  Object.fromEntries(
    Object.entries(outstandingEntries)
      .filter(([, { transactions }]) => transactions.length > 0)
      .map(([kind, { totalAmount }]) => [kind, totalAmount]),
  ) as Partial<Record<OutstandingKind, string>>

it('counts wages with what the bank has paid of them by the last day', async () => {
  const company = await house.owner()
  const account = await openAccount(company)
  // One voucher of 30000.00 is paid by three lines of 10000.00, the last of them in February. At
  // the end of January the bank stands at -20000.00, and less the 10000.00 still to be paid it
  // agrees with the books' -30000.00.
  const wages = await book(company, '2211', '1002', '30000.00', '2026-01-31')
  for (const day of ['2026-01-31', '2026-01-31', '2026-02-01']) {
    await match(company, await addLine(company, account, 'debit', '10000.00', day), wages)
  }
  const january = await statementOn(company, account, '2026-01-31', '-20000.00')
  expect(january).toMatchObject({ bookBalance: '-30000.00', difference: '0.00', isBalanced: true })
  expect(totalsOf(january)).toEqual({ companyPaidBankNot: '10000.00' })
  // All three lines are in by now, so nothing is outstanding to explain the cent by which this
  // balance is off.
  const february = await statementOn(company, account, '2026-02-28', '-30000.01')
  expect(february).toMatchObject({ difference: '0.01', isBalanced: false, outstandingEntries: {} })
  expect(totalsOf(february)).toEqual({})
})

it('names what somebody has ignored where books and bank differ', async () => {
  const company = await house.owner()
  const account = await openAccount(company)
  const fee = await addLine(company, account, 'debit', '5.00', '2026-01-20')
  await ok(`PUT /api/bank-transactions/${fee}`, company, { status: 'ignored' })
  // With a balance of 0.00 the two sides agree without the fee, so there is no reason to mention
  // it. With -5.00 they differ by just what was ignored, and the statement names it, signed as the
  // bank moved it.
  expect(await statementOn(company, account, '2026-01-31', '0.00')).not.toHaveProperty('ignored')
  expect(await statementOn(company, account, '2026-01-31', '-5.00')).toMatchObject({
    difference: '5.00',
    ignored: { totalAmount: '-5.00', transactions: [{ id: fee, transaction_date: '2026-01-20', amount: '-5.00' }] },
  })
})

it('tells January as it was when a voucher has been reversed and booked right since', async () => {
  const company = await house.owner()
  const account = await openAccount(company)
  const line = await addLine(company, account, 'debit', '100.00', '2026-01-20')
  const wrong = await book(company, '5602', '1002', '1000.00', '2026-01-20')
  // On 31 January neither the reversal nor the right voucher exists yet. The books' -1000.00 less
  // the unbooked 100.00, and the bank's -100.00 less the 1000.00 it never paid, both come to
  // -1100.00.
  await reverse(company, wrong, '2026-02-03')
  const right = await book(company, '5602', '1002', '100.00', '2026-02-03')
  await match(company, line, right)
  const january = await statementOn(company, account, '2026-01-31', '-100.00')
  expect(january.isBalanced).toBe(true)
  expect(totalsOf(january)).toEqual({ companyPaidBankNot: '1000.00', bankPaidCompanyNot: '100.00' })
  // By the end of February the wrong voucher and its reversal cancel out, and neither is listed as
  // outstanding.
  const february = await statementOn(company, account, '2026-02-28', '-100.00')
  expect(february.isBalanced).toBe(true)
  expect(totalsOf(february)).toEqual({})
})

it('leaves out what the bank moved before the books were opened', async () => {
  const company = await house.owner()
  await saveOpening(company, [
    ['1002', '1000', ''],
    ['3001', '', '1000'],
  ])
  const account = await openAccount(company)
  // The opening balance of 1000 already contains this receipt. Counted again, it would put the
  // books at 1150.00 instead of the bank's 950.
  await addLine(company, account, 'credit', '200.00', '2025-12-20')
  await addLine(company, account, 'debit', '50.00', '2026-01-05')
  const january = await statementOn(company, account, '2026-01-31', '950')
  expect(january).toMatchObject({ bookBalance: '1000.00', isBalanced: true })
  expect(totalsOf(january)).toEqual({ bankPaidCompanyNot: '50.00' })
})

it('sees nothing in a move from one ledger account of the bank account to the next', async () => {
  const company = await house.owner()
  const before = await openBelow(company, '1002.01', '工行')
  const account = await openAccount(company, '1002.01')
  await openBelow(company, '1002.02', '工行基本户')
  // Binds the bank account to 1002.02 and keeps 1002.01 as its earlier ledger account, so that
  // both belong to the same money.
  await house.superuser.query(
    `update bank_accounts set earlier_ledger_account_ids = array[$2::uuid],
       ledger_account_id = (select id from accounts where workspace_id = $3 and code = '1002.02') where id = $1`,
    [account, before, company.workspaceId],
  )
  await addLine(company, account, 'credit', '70.00', '2026-01-10')
  await match(
    company,
    await addLine(company, account, 'credit', '30.00', '2026-01-10'),
    await book(company, '1002.01', '1122', '30.00', '2026-01-10'),
  )
  // Moves the 30.00 from the old ledger account to the new one. The bank saw no such movement, so
  // it must not be listed as a receipt or a payment; what remains is the unmatched 70.00.
  await book(company, '1002.02', '1002.01', '30.00', '2026-01-20')
  const january = await statementOn(company, account, '2026-01-31', '100')
  expect(january.isBalanced).toBe(true)
  expect(totalsOf(january)).toEqual({ bankRecordedCompanyNot: '70.00' })
})

it('proves a foreign account in its own currency', async () => {
  const company = await house.owner()
  const account = await openAccount(company, '1002', 'USD')
  // Holds 497.00 in cents at the end of January. Adding back the 3.00 paid out gives 500.00 before
  // the first movement, and the sale of 100.00 brings the books to 600.00.
  const typed = `update bank_accounts set current_balance = 49700, balance_day = '2026-01-31' where id = $1`
  await house.superuser.query(typed, [account])
  await sellForDollars(company, '2026-01-10')
  await addLine(company, account, 'debit', '3.00', '2026-01-31')
  const january = await statementOn(company, account, '2026-01-31', '497.00')
  expect(january).toMatchObject({ bookBalance: '600.00', currency: 'USD', difference: '0.00' })
  expect(totalsOf(january)).toEqual({ companyRecordedBankNot: '100.00', bankPaidCompanyNot: '3.00' })
})

// Both ways lead to the same beginning of 500.00: the statement tells 600.00 right after the
// receipt of 100.00, and the person tells 597.00 after the payment of 3.00 as well.
it.each([
  ['its statement', `update bank_transactions set balance = 60000 where bank_account_id = $1 and amount = 10000`],
  ['a person', `update bank_accounts set current_balance = 59700, balance_day = '2026-02-28' where id = $1`],
])('begins a foreign account with what %s says it held, whatever is booked or matched later', async (_, tell) => {
  const company = await house.owner()
  const account = await openAccount(company, '1002', 'USD')
  const check = async (moment: string, bookBalance: string) =>
    expect(await statementOn(company, account, '2026-02-28', '597'), moment).toMatchObject({
      isBalanced: true,
      bookBalance,
    })
  // Booked before the first bank line but received after it. Until it is matched, the line of
  // 100.00 is outstanding instead, and the books stay at 500.00.
  const underWay = await sellForDollars(company, '2026-01-30')
  const line = await addLine(company, account, 'credit', '100.00', '2026-02-02')
  await addLine(company, account, 'debit', '3.00', '2026-02-10')
  await house.superuser.query(tell, [account])
  await check('the import', '500.00')
  await match(company, line, underWay)
  await check('matching what was under way', '600.00')
  // Older than the first bank line and matched with nothing, so it is taken as part of the
  // beginning and moves no balance.
  await sellForDollars(company, '2026-01-05')
  await check('a voucher from before', '600.00')
  // Dated after the lines begin, so it does count: the books rise to 700.00, and the bank's 597
  // plus the outstanding 100.00 equals 700.00 less the 3.00.
  await sellForDollars(company, '2026-02-20')
  await check('a voucher that the bank lacks', '700.00')
})

/** A bank account whose true balance is known, since everything that moves on it is told here. */
async function openWorld(seed: number, began: Day) {
  const { between, pick } = chanceFrom(seed)
  const company = await house.owner()
  const account = await openAccount(company)
  // Changes when the bank account is bound anew, so that later vouchers go to the new ledger
  // account.
  let ledger = '1002'
  const money: { day: Day; cents: bigint }[] = []
  return {
    company,
    account,
    pick,
    dayFrom: (first: Day, days: number): Day => addDays(first, Math.floor(between(0, days))),
    // BigInt throws on a fraction, hence the rounding down to whole cents.
    amount: () => toDecimal(BigInt(Math.floor(between(1, 9_999_999)))),
    /** Answers with the line of the bank's statement, if that day has been imported. */
    async move(amount: string, isReceived: boolean, day: Day): Promise<string[]> {
      // Money that moved before the import began is remembered too, though it gets no line,
      // because the true balance contains it.
      money.push({ day, cents: isReceived ? toCents(amount) : -toCents(amount) })
      return day < began ? [] : [await addLine(company, account, isReceived ? 'credit' : 'debit', amount, day)]
    },
    book: (amount: string, isReceived: boolean, day: Day) =>
      isReceived ? book(company, ledger, '1122', amount, day) : book(company, '2202', ledger, amount, day),
    balanceOn: (end: Day) => toDecimal(sumOf(money.filter(({ day }) => day <= end).map(({ cents }) => cents))),
    // The right-hand sides of the update still see the old row, so the ledger account that is
    // being replaced is the one kept as earlier.
    async bindAnew() {
      await openBelow(company, '1002.01', '基本户')
      ledger = '1002.02'
      const id = await openBelow(company, ledger, '新基本户')
      await house.superuser.query(
        `update bank_accounts set earlier_ledger_account_ids = array[ledger_account_id], ledger_account_id = $2 where id = $1`,
        [account, id],
      )
    },
  }
}

it.each([1, 4, 7])('balances at each end of a month, whenever it is asked (history %i)', async (seed) => {
  const began = '2026-03-01'
  const world = await openWorld(seed, began)
  const { company, account, pick, dayFrom } = world
  const check = async (moment: string) => {
    // The first of these days lies before any bank line, so the statement also has to hold for a
    // time that was never imported.
    for (const end of ['2026-02-28', '2026-03-31', '2026-04-30', '2026-05-31']) {
      const { difference } = await statementOn(company, account, end, world.balanceOn(end))
      expect(difference, `${end} after ${moment}`).toBe('0.00')
    }
  }
  // Makes sure that there is a line on the very first day, whatever the history draws.
  await world.move('8.00', true, began)
  // The same receipt imported twice. It bypasses the world's own record and is ignored; left
  // unmatched, it would be counted as another 8.00 received.
  const doubled = await addLine(company, account, 'credit', '8.00', began)
  await ok(`PUT /api/bank-transactions/${doubled}`, company, { status: 'ignored' })

  for (let round = 0; round < 14; round++) {
    // Halfway through, so that the history has vouchers on the ledger accounts from before and
    // after the change.
    if (round === 7) await world.bindAnew()
    const [part, isReceived, booked] = [world.amount(), pick([true, false]), dayFrom('2026-02-10', 90)]
    const kind = pick(['matched', 'wages', 'wrong', 'reversed', 'only booked', 'only paid'] as const)
    const parts = kind === 'wages' ? 3 : 1
    const whole = toDecimal(toCents(part) * BigInt(parts))
    const isOld = booked < began
    // A wrong voucher is 9.00 too high. One from before the lines begin is entered correctly and
    // thus matched like the others.
    const entered = kind === 'wrong' && !isOld ? toDecimal(toCents(part) + 900n) : whole
    const voucher =
      kind !== 'only paid' && (kind !== 'only booked' || !isOld) && (await world.book(entered, isReceived, booked))
    // No money moves for this one, so it stays outstanding in the statements that follow.
    if (kind === 'only booked') continue
    // Money never moves before the lines begin without a voucher from that time.
    const paid = dayFrom(voucher && isOld ? booked : began, 40)
    const lines: string[] = []
    // Wages are paid on three consecutive days. Payments before the lines begin come back without
    // a line, so there may be fewer lines than parts, or none.
    for (let day = 0; day < parts; day++) lines.push(...(await world.move(part, isReceived, addDays(paid, day))))
    if (!voucher) continue
    // A voucher with a wrong amount is left unmatched, so that it and its line both stand as
    // outstanding and must still balance.
    if (entered === whole) for (const line of lines) await match(company, line, voucher)
    await check(`${kind}, booked on ${booked}, paid on ${paid}`)
    // Only the wrong and the reversed ones go on to be reversed and booked anew.
    if (kind === 'matched' || kind === 'wages') continue
    const day = dayFrom(booked, 40)
    await reverse(company, voucher, day)
    // What was booked and paid before the lines begin has nothing beside it until it is put right.
    if (day >= began || lines.length > 0) await check(`reversing on ${day}`)
    const right = await world.book(whole, isReceived, day)
    if (day >= began) await check('booking it right')
    // The lines now belong to the right voucher, whichever one they were matched with before.
    for (const line of lines) await match(company, line, right)
    await check('matching that')
  }
})

it('lists the oldest thousand of what nobody has matched yet, and totals all of it', async () => {
  const company = await house.owner()
  const account = await openAccount(company)
  await house.superuser.query(
    `insert into bank_transactions (workspace_id, id, bank_account_id, transaction_date, transaction_type, amount, currency, description)
     select workspace_id, gen_random_uuid(), id, date '2026-01-01' + n / 100, 'credit', 100, currency, n::text
     from bank_accounts, generate_series(0, 1001) n where id = $1`,
    [account],
  )
  const { outstandingEntries } = await statementOn(company, account, '2026-01-31', '1002.00')
  // The list stops at 1000 items, but the total still covers all 1002, and the 2 left out are
  // counted as unlisted.
  const { transactions, ...rest } = outstandingEntries.bankRecordedCompanyNot
  expect([transactions.length, transactions[0]?.transaction_date]).toEqual([1000, '2026-01-01'])
  expect(rest).toEqual({ totalAmount: '1002.00', unlisted: 2 })
})
