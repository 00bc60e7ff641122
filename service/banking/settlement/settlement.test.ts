/*
 * Tests settlement through HTTP requests against one house that the tests share, where each test
 * founds a company of its own. They follow invoices and bank lines through the settlement by
 * customer, the automatic pairing, the purchase reports and the undoing of confirmed payments. The
 * expected amounts follow from the invoices and lines that each test adds first, so an added line
 * can shift several of them.
 */
import { expect, it } from 'vitest'
import { bankOf } from '../../testing/bank.ts'
import { bookkeeperOf, type Company, type Lines } from '../../testing/books.ts'
import { openHouse, voucherOf } from '../../testing/house.ts'
import { addInvoice } from '../../testing/invoices.ts'

const house = await openHouse()
const { openAccount, addLine } = bankOf(house)

/**
 * Fails at once unless the answer is 200, and shows the body as the reason. Requests that should
 * be refused therefore call `house.request` directly.
 */
const ask = async (company: Company, path: string, body: object) => {
  const answer = await house.request(`POST /api/${path}`, company, body)
  expect(answer.status, JSON.stringify(answer.body)).toBe(200)
  return answer.body
}
/**
 * The default days span the whole of 2026, in which all invoices of these tests are issued.
 */
const reconcile = (company: Company, direction = 'output', date_from = '2026-01-01', date_to = '2026-12-31') =>
  ask(company, 'invoice-smart-reconciliation/smart-match', { direction, date_from, date_to })
const match = (company: Company, wishes = {}) => ask(company, 'reconciliation-matches/auto-match', wishes)
const report = (company: Company, report_type: string, days = {}) =>
  ask(company, 'reconciliation-reports/generate', { report_type, format: 'json', ...days })

/** Books an invoice by a posted voucher. */
async function book(company: Company, invoice_id: string, lines: Lines, day: string): Promise<string> {
  const draft = { ...(await voucherOf(house, company, lines, day)), invoice_id }
  const { id } = await ask(company, 'journal-entries', draft)
  // The entry is created as a draft, so it has to be posted before it counts as booked.
  await bookkeeperOf(house).postDraft(company, id)
  return id
}

it('tells what each customer has paid, however its name is written, and nothing twice', async () => {
  const company = await house.owner()
  const account = await openAccount(company)
  const issue = (name: string, day: string, amount: string, more = {}) =>
    addInvoice(house, company, { direction: 'output', name, day, amount, ...more })
  // The two spellings differ in the width of the brackets and in a blank, and the bank writes a
  // third one; all must end up as one customer.
  await issue('禾木（杭州）', '2026-01-10', '100')
  await issue('禾木 (杭州)', '2026-02-10', '200')
  await addLine(company, account, 'credit', '150.00', '2026-03-01', '禾木(杭州)')
  // Money paid out to the customer: it does not lower what counts as received, which stays at
  // 150.00.
  await addLine(company, account, 'debit', '50.00', '2026-03-01', '禾木(杭州)')
  const dollars = await openAccount(company, '1012', 'USD')
  // If these dollars counted, both invoices would be fully paid.
  await addLine(company, dollars, 'credit', '900.00', '2026-03-01', '禾木(杭州)')

  // The red invoice takes the blue one back, so the net is zero and there is no rate; the void 999
  // appears nowhere.
  const blue = await issue('青石', '2026-02-10', '80')
  await issue('青石', '2026-02-11', '-80', { reverses: blue.id })
  await issue('青石', '2026-02-12', '999', { status: 'void' })

  const paidAtOnce = await issue('松风', '2026-02-10', '300')
  const sale: Lines = [
    ['1002', '300', ''],
    ['5001', '', '300'],
  ]
  const voucher = await book(company, paidAtOnce.id, sale, '2026-02-10')
  const line = await addLine(company, account, 'credit', '300.00', '2026-02-11', '松风')
  // Voucher and bank line now tell of the same 300. Counted twice, the money would also cover the
  // invoice of 40 below.
  await ask(company, 'reconciliation-matches', { bank_transaction_id: line, journal_entry_id: voucher })
  await issue('松风', '2026-02-20', '40')

  // The 150.00 first pay January's 100, which leaves 50.00 for February's 200, a rate of 25. 松风
  // has paid 300 of 340, or 88.2 percent, and together it is 350 of 540, or 64.8.
  const february = await reconcile(company, 'output', '2026-02-01', '2026-02-28')
  expect(february).toMatchObject({
    customers: [
      { customer: '禾木 (杭州)', net: '200.00', received: '50.00', unpaid: '150.00', rate: 25 },
      { customer: '松风', net: '340.00', received: '300.00', unpaid: '40.00', rate: 88.2 },
      { customer: '青石', blue: '80.00', red: '-80.00', net: '0.00', received: '0.00', unpaid: '0.00', rate: null },
    ],
    summary: { total_net: '540.00', total_received: '350.00', unpaid: '190.00', rate: 64.8 },
    abnormal: [],
  })
  // Over the whole year the same customer has paid 150 of 300, hence 50.
  expect((await reconcile(company)).abnormal).toMatchObject([{ customer: '禾木 (杭州)', rate: 50 }])
  expect(await reconcile(company, 'input')).toMatchObject({ customers: [], summary: { rate: null } })
  // A bare year is not a day, and the direction and the end are missing too.
  const refused = await house.request('POST /api/invoice-smart-reconciliation/prepare', company, { date_from: '2026' })
  expect(refused.status).toBe(422)
})

it('keeps each payment of a purchase once, whoever confirms at the same time, and leaves its line to the books', async () => {
  const company = await house.owner()
  const account = await openAccount(company)
  const numbers: string[] = []
  for (const month of ['01', '02', '03']) {
    const { number } = await addInvoice(house, company, { name: '万通物业', day: `2026-${month}-05`, amount: '5000' })
    numbers.push(number)
  }
  const lines = []
  for (const month of ['01', '02']) {
    lines.push(await addLine(company, account, 'debit', '5000.00', `2026-${month}-08`, '万通物业'))
  }
  // Ten short of March's invoice, so it can pair only within the amount tolerance, as `fuzzy`.
  await addLine(company, account, 'debit', '4990.00', '2026-03-10', '万通物业')
  const foreign = await openAccount(company, '1012', 'USD')
  // It would fit March's invoice to the day and the amount, but it is in dollars. The third pair
  // being `fuzzy` shows that it was passed over.
  await addLine(company, foreign, 'debit', '5000.00', '2026-03-05', '万通物业')

  const preview = await match(company)
  expect(preview.total_matches).toBe(3)
  expect(preview.matches.map(({ match_type }: { match_type: string }) => match_type)).toEqual([
    'exact',
    'exact',
    'fuzzy',
  ])
  for (const word of [numbers[0], '万通物业', '2026-01-05', '¥5,000.00']) {
    expect(preview.matches[0].match_reason).toContain(word)
  }
  // Even with no minimum score, a tolerance of zero rules out the 4990.00 and leaves the two equal
  // amounts.
  expect((await match(company, { amount_tolerance_percent: 0, min_score: 0 })).total_matches).toBe(2)

  // Eight runs at once may together create just three payments, whichever run gets there first.
  const runs = await Promise.all(Array.from({ length: 8 }, () => match(company, { auto_create: true })))
  expect(runs.reduce((sum, { created }) => sum + created, 0)).toBe(3)
  // Nothing is skipped either: the kept payments count as records, so their invoices are no longer
  // proposed.
  expect(await match(company, { auto_create: true })).toEqual({ created: 0, skipped: 0 })
  const { body: first } = await house.request(`GET /api/bank-transactions/${lines[0]}`, company)
  expect(first.status).toBe('unmatched')
  // 5000 + 5000 + 4990 are paid of 15000, which leaves 10.00 open and gives 99.9 percent in the
  // report below.
  expect((await reconcile(company, 'input')).customers).toMatchObject([{ received: '14990.00', unpaid: '10.00' }])
  expect((await report(company, 'supplier_payment_summary')).suppliers).toMatchObject([{ payment_rate: '99.9%' }])

  const beyond = { date_tolerance_days: 91, auto_create: true }
  expect((await house.request('POST /api/reconciliation-matches/auto-match', company, beyond)).status).toBe(422)
})

it('reports which purchases are open, for how long, and who has probably paid them', async () => {
  const company = await house.owner()
  // The taxpayer type bears on whether the tax on an invoice is deductible, and so on the cost in
  // the advance analysis below.
  await house.superuser.query(`update workspaces set taxpayer_type = 'general' where id = $1`, [company.workspaceId])
  const account = await openAccount(company)
  const buy = (name: string, day: string, amount: string, more = {}) =>
    addInvoice(house, company, { name, day, amount, ...more })
  await buy('纸业', '2026-11-01', '100')
  await buy('纸业', '2026-11-20', '100')
  await buy('纸业', '2026-12-01', '100', { status: 'void' })
  await buy('纸业', '2026-12-01', '100', { status: 'reversed' })
  // Pays the older invoice in full and half of the newer one, without anybody having confirmed it.
  // The void and the reversed invoice take no share.
  await addLine(company, account, 'debit', '150.00', '2026-12-01', '纸业')
  const taxi = await buy('出租车', '2026-12-20', '1000', { tax: '30' })
  // The credit on 2241 makes the voucher owe the 1030 to a person, which marks the invoice as an
  // advance.
  const advance: Lines = [
    ['5602', '1000', ''],
    ['2221', '30', ''],
    ['2241', '', '1030'],
  ]
  await book(company, taxi.id, advance, '2026-12-21')

  // The half-paid invoice counts as unpaid, so one of three is paid.
  expect(await report(company, 'input_invoice_reconciliation')).toMatchObject({
    generated_at: house.clock.now.toISOString(),
    summary: { total_invoices: 3, paid_invoices: 1, unpaid_invoices: 2, payment_rate: '33.3%' },
    invoices: [{ payment_status: 'unpaid' }, { payment_status: 'unpaid' }, { payment_status: 'paid' }],
  })
  // `date_to` leaves out December's taxi but does not end the counting of days: 33 days from 20
  // November reach well past the 30th.
  expect(await report(company, 'unpaid_invoices', { date_to: '2026-11-30' })).toMatchObject({
    summary: { total_unpaid_count: 1, total_unpaid_amount: '50.00' },
    invoices: [{ issue_date: '2026-11-20', amount_incl_tax: '100.00', unpaid_amount: '50.00', days_overdue: 33 }],
  })
  // The 30.00 tax is deductible, so the cost is 1000.00, and the saving of 50.00 is 5 percent of
  // that.
  expect(await report(company, 'personal_advance_analysis')).toEqual({
    report_type: 'personal_advance_analysis',
    summary: {
      total_advances: 1,
      total_amount: '1030.00',
      deductible_cost: '1000.00',
      estimated_tax_saving: '50.00',
    },
    top_suppliers: [{ supplier: '出租车', count: 1, total: '1030.00' }],
  })
  // An advance does not pay the supplier: the taxi's 1030.00 stay open in full. 纸业 has got 150 of
  // 200, or 75 percent.
  expect(await report(company, 'supplier_payment_summary')).toMatchObject({
    summary: { total_suppliers: 2 },
    suppliers: [
      { supplier: '出租车', unpaid_amount: '1030.00', payment_rate: '0.0%' },
      { supplier: '纸业', invoice_count: 2, paid_amount: '150.00', unpaid_amount: '50.00', payment_rate: '75.0%' },
    ],
  })
})

it('lets go of a confirmed payment that somebody undoes, or that is booked as something else', async () => {
  const company = await house.owner()
  const account = await openAccount(company)
  const buy = async (day: string): Promise<string> => {
    const invoice = { direction: 'input', invoice_type: 'vat_common', invoice_format: 'fully_digital' }
    const parties = { seller_name: '万通物业有限公司', buyer_name: '本公司' }
    const amounts = { amount_excl_tax: '5000', tax_rate: '0', tax_amount: '0', amount_incl_tax: '5000' }
    // Twenty digits that differ by day: 2026-01-05 gives 26990000000020260105.
    const number = `2699${day.replaceAll('-', '').padStart(16, '0')}`
    const body = { ...invoice, ...parties, ...amounts, issue_date: day, invoice_number: number }
    return (await ask(company, 'business-vat-invoices', body)).id
  }
  const months = ['01', '02', '03']
  const invoices: string[] = []
  const lines: string[] = []
  for (const month of months) {
    invoices.push(await buy(`2026-${month}-05`))
    lines.push(await addLine(company, account, 'debit', '5000.00', `2026-${month}-08`, '万通物业有限公司'))
  }
  await match(company, { auto_create: true })
  // Shows each kept payment by the place of its line in `lines`, so 0 stands for January.
  const paired = async () =>
    (await house.request('GET /api/invoice-payments', company)).body.payments.map(
      ({ bank_transaction_id: id }: { bank_transaction_id: string }) => lines.indexOf(id),
    )
  expect(await paired()).toEqual([0, 1, 2])
  const undo = () => house.request(`DELETE /api/invoice-payments/${invoices[0]}/${lines[0]}`, company)
  // The second undo finds nothing left to remove and is refused with 409.
  expect([(await undo()).status, (await undo()).status]).toEqual([200, 409])

  const pay = async (line: string | undefined, debit: string) => {
    const paid: Lines = [
      [debit, '5000', ''],
      ['1002', '', '5000'],
    ]
    const voucher = await voucherOf(house, company, paid, '2026-03-08')
    // The draft names the bank line that it books, which ties the line to the voucher.
    const { id } = await ask(company, 'journal-entries', { ...voucher, bank_transaction_id: line })
    await bookkeeperOf(house).postDraft(company, id)
  }
  await pay(lines[1], '2202')
  // The same voucher but for its debit account: booked on 2211, the line no longer pays the
  // invoice, while the one on 2202 still does.
  await pay(lines[2], '2211')
  // January was undone by hand and March let go through its voucher, so only February remains.
  expect(await paired()).toEqual([1])
  // Both ways of letting go leave an `unmatch` in the log; the refused second undo adds no
  // success.
  const log = `select count(*)::int as undone from audit_logs where workspace_id = $1 and action = 'unmatch' and status = 'success'`
  expect((await house.superuser.query(log, [company.workspaceId])).rows).toEqual([{ undone: 2 }])
})
