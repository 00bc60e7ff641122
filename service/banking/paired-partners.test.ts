/*
 * Proves when a posted voucher on a receivable account learns the name of its customer from the
 * bank lines and invoices paired with it, and when it stays or becomes nameless again. The tests
 * book vouchers, pair them through the API or through answerBooking, and read the effect from the
 * receivables that the data quality report groups by counterparty. They share one house but ask it
 * for a company of their own, since the expected totals leave no room for other bookings. The last
 * test goes straight to the table to see which changes a posted line refuses.
 */
import { expect, it } from 'vitest'
import { partnerFor } from '../dimensions/index.ts'
import { bankOf } from '../testing/bank.ts'
import { bookkeeperOf, type Company } from '../testing/books.ts'
import { openHouse } from '../testing/house.ts'
import { addInvoice } from '../testing/invoices.ts'
import { answerBooking } from './invoices/answer-booking.ts'

const house = await openHouse()
const { post, book, openBelow, postDraft } = bookkeeperOf(house)
const { openAccount, addLine } = bankOf(house)

const customer = '宁波海蓝科技有限公司'

/**
 * Maps a counterparty's name to its net receivable. Comparing the whole record with toEqual also
 * shows that nobody else is listed.
 */
async function debts(company: Company): Promise<Record<string, string>> {
  const { body } = await house.request('GET /api/finance-data-quality', company)
  const rows: { counterparty: string; net: string }[] = body.receivables_by_counterparty
  return Object.fromEntries(rows.map(({ counterparty, net }) => [counterparty, net]))
}

const match = (company: Company, bank_transaction_id: string, journal_entry_id: string) =>
  house.request('POST /api/reconciliation-matches', company, { bank_transaction_id, journal_entry_id })
const unmatch = (company: Company, line: string) => house.request(`DELETE /api/reconciliation-matches/${line}`, company)

it('settles the debt of whoever paid, once a receipt typed by hand is paired with its bank line', async () => {
  const company = await house.owner()
  const account = await openAccount(company)
  // Debits the bank and credits 1122, so the receivable stands at -88.00 and belongs to nobody
  // until the bank line names its payer.
  const receipt = await book(company, '1002', '1122', '88.00')
  const line = await addLine(company, account, 'credit', '88.00', '2026-12-20', customer)
  expect(await debts(company)).toEqual({ 未指定往来单位: '-88.00' })
  expect((await match(company, line, receipt)).status).toBe(200)
  expect(await debts(company)).toEqual({ [customer]: '-88.00' })
  // The name came from the pair, so it goes when the pair does.
  await unmatch(company, line)
  expect(await debts(company)).toEqual({ 未指定往来单位: '-88.00' })
  // The automatic way of matching has to teach the voucher its customer just as the manual one
  // does.
  const all = await house.request('POST /api/rpc/auto_match_transactions', company, { bankAccountId: account })
  expect(all.body).toMatchObject({ totalMatched: 1 })
  expect(await debts(company)).toEqual({ [customer]: '-88.00' })
  // The reversal takes over the name that the voucher bears now. Both then fall under the
  // customer, and -88.00 and 88.00 leave 0.00 there, with nothing under the unnamed.
  const { body: reversal } = await house.request(`POST /api/journal-entries/${receipt}/reverse`, company)
  await postDraft(company, reversal.id)
  expect(await debts(company)).toEqual({ [customer]: '0.00' })
})

it('leaves a closed period as it was', async () => {
  const company = await house.owner()
  const account = await openAccount(company)
  const receipt = await book(company, '1002', '1122', '88.00')
  const line = await addLine(company, account, 'credit', '88.00', '2026-12-20', customer)
  const set = (status: string) =>
    house.superuser.query(
      `update accounting_periods set status = $2 where workspace_id = $1 and '2026-12-23' between start_date and end_date`,
      [company.workspaceId, status],
    )
  // The match itself is accepted in a closed period, but the voucher's debt keeps telling what it
  // told when the period was closed.
  await set('closed')
  expect((await match(company, line, receipt)).status).toBe(200)
  expect(await debts(company)).toEqual({ 未指定往来单位: '-88.00' })
  // Pairing anew while the period is open lets the voucher learn the name. Once it is closed
  // again, the same rule works the other way round: unmatching no longer takes the name off.
  await set('open')
  await unmatch(company, line)
  await match(company, line, receipt)
  await set('closed')
  await unmatch(company, line)
  expect(await debts(company)).toEqual({ [customer]: '-88.00' })
})

it('leaves a receipt open that several have paid, and one that stands on the customer’s own account', async () => {
  const company = await house.owner()
  const account = await openAccount(company)
  // One receipt of 30.00 for payments of 10.00 and 20.00 by two customers. With two payers there
  // is no single name to give, so the whole amount stays unnamed.
  const both = await book(company, '1002', '1122', '30.00')
  for (const [amount, name] of [
    ['10.00', customer],
    ['20.00', '苏州绿洲贸易有限公司'],
  ] as const) {
    const line = await addLine(company, account, 'credit', amount, '2026-12-20', name)
    expect((await match(company, line, both)).status).toBe(200)
  }
  expect(await debts(company)).toEqual({ 未指定往来单位: '-30.00' })
  // An account below 1122 on which no line bears a partner already tells the customer apart by
  // itself, so the match adds no name there.
  await openBelow(company, '1122.01', '海蓝')
  const own = await book(company, '1002', '1122.01', '5.00')
  await match(company, await addLine(company, account, 'credit', '5.00', '2026-12-21', customer), own)
  expect(await debts(company)).not.toHaveProperty(customer)
})

it('names the customer of the invoice that somebody finds for a voucher', async () => {
  const company = await house.owner()
  const books = { workspaceId: company.workspaceId, userId: company.id }
  const sale = await post(company, [
    ['1122', '113.00', ''],
    ['5001', '', '100.00'],
    ['2221', '', '13.00'],
  ])
  const { id: invoiceId } = await addInvoice(house, company, {
    direction: 'output',
    name: customer,
    day: '2026-12-10',
    amount: '100.00',
    tax: '13.00',
  })
  const partner = await house.database.transact(books, (db) => partnerFor(db, { name: customer, role: 'customer' }))
  // The voucher takes its name from the partner of the invoice, so the invoice needs one before it
  // is linked.
  await house.superuser.query('update business_vat_invoices set partner_id = $2 where id = $1', [invoiceId, partner])
  const answer = (...entryIds: string[]) =>
    house.database.transact(books, (db) =>
      answerBooking(db, { invoiceId, entryIds, until: '2026-12-31' }, { ...books, now: house.clock.now }),
    )
  await answer(sale)
  expect(await debts(company)).toEqual({ [customer]: '113.00' })
  // An answer without vouchers takes the link away, and the name with it.
  await answer()
  expect(await debts(company)).toEqual({ 未指定往来单位: '113.00' })
  // A shop's voucher stands for others too.
  const shop = await book(company, '1122', '5001', '500.00')
  // The invoice's 113.00 is far less than 19/20 of the voucher's 500.00, and no bank line names a
  // payer, so the voucher stays open: 113.00 and 500.00 make 613.00 unnamed.
  await answer(shop)
  expect(await debts(company)).toEqual({ 未指定往来单位: '613.00' })
})

it('changes nothing else of a posted voucher', async () => {
  const company = await house.owner()
  const voucher = await book(company, '1002', '1122', '88.00')
  const partner = await house.database.transact({ workspaceId: company.workspaceId, userId: company.id }, (db) =>
    partnerFor(db, { name: customer, role: 'customer' }),
  )
  const set = (what: string) =>
    house.superuser.query(`update journal_entry_lines set ${what} where entry_id = $1`, [voucher])
  await expect(set('debit = debit * 2')).rejects.toThrow('never change')
  // Filling in a missing partner is the one change let through here. Taking it off again is
  // refused, as this update does not mark the name as learnt from a pair.
  await set(`partner_id = '${partner}'`)
  await expect(set('partner_id = null')).rejects.toThrow('never change')
})
