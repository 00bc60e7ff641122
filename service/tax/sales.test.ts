/*
 * Checks the sales figures of a span of months against invoices and bookings made for a fresh
 * company in each test. The helpers write invoices and read the result inside the company's
 * transaction, with totals turned into decimal text while the invoiced groups stay in cents.
 */
import { expect, it } from 'vitest'
import type { InvoiceStatus, InvoiceType } from '#domain/banking/invoices/invoice.ts'
import { lastOfMonth } from '#domain/dates.ts'
import { toDecimal } from '#domain/money.ts'
import { bookkeeperOf, type Company } from '../testing/books.ts'
import { openHouse } from '../testing/house.ts'
import { addInvoice } from '../testing/invoices.ts'
import { salesIn } from './sales.ts'

const house = await openHouse()
const { book } = bookkeeperOf(house)

/**
 * The tax is always a hundredth of the amount, in line with the rate of 1, which is a percentage
 * here and comes back as the fraction 0.01.
 */
const invoice = (
  company: Company,
  day: string,
  amount: number,
  more: { type?: InvoiceType; status?: InvoiceStatus } = {},
) =>
  addInvoice(house, company, {
    direction: 'output',
    name: '买方',
    day,
    amount: String(amount),
    tax: String(amount / 100),
    rate: 1,
    type: 'vat_common',
    ...more,
  })

/**
 * Takes months such as `2026-10`; with one month given, the span is that month alone.
 */
const soldIn = async ({ workspaceId }: Company, first: string, last = first) => {
  const months = { start: `${first}-01`, end: lastOfMonth(`${last}-01`) }
  const { total, invoiced, others } = await house.database.transact({ workspaceId }, (db) => salesIn(db, months))
  return { total: toDecimal(total), others: toDecimal(others), invoiced }
}

it('counts a sale once, when it is invoiced or booked, whichever comes first', async () => {
  const company = await house.owner()
  await invoice(company, '2026-10-20', 50_000)
  await book(company, '1122', '5001', '50000', '2026-11-05')
  await book(company, '1122', '5001', '8000', '2026-12-05')
  expect(await soldIn(company, '2026-10')).toMatchObject({ total: '50000.00', others: '0.00' })
  // The 50,000 booked in November was counted with October's invoice, so it is taken off again.
  expect(await soldIn(company, '2026-11')).toMatchObject({ total: '0.00', others: '0.00', invoiced: [] })
  expect(await soldIn(company, '2026-12')).toMatchObject({ total: '8000.00', others: '8000.00' })
  // Over all three months, 50,000 invoiced and 8,000 only booked make 58,000, of which 8,000 is
  // beyond the invoices.
  expect(await soldIn(company, '2026-10', '2026-12')).toMatchObject({ total: '58000.00', others: '8000.00' })
})

it('tells invoices apart by rate and kind, takes red ones off and leaves void ones out', async () => {
  const company = await house.owner()
  await invoice(company, '2026-12-01', 1000, { type: 'vat_special' })
  await invoice(company, '2026-12-02', 500, { status: 'reversed' })
  await invoice(company, '2026-12-03', -500)
  await invoice(company, '2026-12-04', 70)
  await invoice(company, '2026-12-05', 9999, { status: 'void' })
  // The reversed 500 still counts and the red one cancels it: 1000 + 500 - 500 + 70 = 1070. Order
  // matters here: at equal rates, special invoices come first.
  expect(await soldIn(company, '2026-12')).toEqual({
    total: '1070.00',
    others: '0.00',
    invoiced: [
      { rate: '0.01', isSpecial: true, sales: 100_000n, tax: 1000n },
      { rate: '0.01', isSpecial: false, sales: 7000n, tax: 70n },
    ],
  })
})

it('compares nothing from before the books began', async () => {
  const company = await house.owner()
  await invoice(company, '2026-11-20', 30_000)
  await house.superuser.query(`insert into books (workspace_id, opening_date) values ($1, '2026-11-30')`, [
    company.workspaceId,
  ])
  await book(company, '1122', '5001', '8000', '2026-12-05')
  // Papers are compared from 1 December on, the day after the opening day, so November's invoice
  // takes nothing off the 8,000.
  expect(await soldIn(company, '2026-12')).toMatchObject({ total: '8000.00' })
  // November lies wholly before these books, so its sales come from the invoice alone.
  expect(await soldIn(company, '2026-11')).toMatchObject({ total: '30000.00' })
})
