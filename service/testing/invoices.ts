/*
 * Writes invoices straight into the register's table, without any file or import. The amount is
 * given without tax and the total is worked out here.
 */
import { randomUUID } from 'node:crypto'
import type { InvoiceDirection, InvoiceStatus, InvoiceType } from '#domain/banking/invoices/invoice.ts'
import { parseAmount } from '#domain/money.ts'
import type { Company } from './books.ts'
import type { House } from './house.ts'

interface Issued {
  direction?: InvoiceDirection
  /** The customer or the supplier. */
  name: string
  /**
   * The day of issue, such as 2026-12-18.
   */
  day: string
  /** Below zero for a red one. */
  amount: string
  tax?: string
  /** In percent. */
  rate?: number
  type?: InvoiceType
  status?: InvoiceStatus
  /** The invoice that a red one takes back. */
  reverses?: string
}

/**
 * Shared by all houses that use this loaded module, so the numbers made here do not repeat among
 * them.
 */
let numbers = 0

/** An invoice in the register, as an import leaves it. */
export async function addInvoice(
  house: House,
  company: Company,
  {
    direction = 'input',
    name,
    day,
    amount,
    tax = '0',
    rate = 13,
    type = 'vat_special',
    status = 'normal',
    reverses,
  }: Issued,
): Promise<{ id: string; number: string }> {
  // Tax is taken as given and not calculated from `rate`, which is only stored. An amount of
  // 1000.00 with a tax of 130.00 gives a total of 1130.00; without `tax` the total equals the
  // amount.
  const [withoutTax = 0n, taxed = 0n] = [amount, tax].map(parseAmount)
  // The company is the buyer of an input invoice and the seller otherwise.
  const parties = direction === 'input' ? [name, '本公司'] : ['本公司', name]
  const { rows } = await house.superuser.query(
    `insert into business_vat_invoices (workspace_id, id, direction, invoice_type, invoice_format, invoice_number, issue_date,
       seller_name, buyer_name, amount_excl_tax, tax_rate, tax_amount, amount_incl_tax, status, reverses_invoice_id)
     values ($1, $2, $3, $4, 'fully_digital', $5, $6, $7, $8, $9, $10, $11, $12, $13, $14)
     returning id, invoice_number as number`,
    [
      company.workspaceId,
      randomUUID(),
      direction,
      type,
      `2611${String(++numbers).padStart(16, '0')}`,
      day,
      ...parties,
      withoutTax,
      rate,
      taxed,
      withoutTax + taxed,
      status,
      reverses,
    ],
  )
  return rows[0]
}
