/*
 * Brings VAT invoices into a company's register and keeps red invoices tied to the blue ones that
 * they take back. A typed invoice goes through storeInvoice, which checks jurisdiction and issue
 * day, stores it and writes the audit entry. storeInvoices does the insert for one or many and
 * neither checks nor logs, so whoever calls it directly has to see to both. After the insert
 * joinRedInvoices links red to blue and marks as reversed what has been taken back in full;
 * standAgain is its counterpart. Both compare an invoice's total with the same sum, takenBack.
 */
import { and, eq, inArray, ne, sql } from 'drizzle-orm'
import type { BusinessVatInvoice } from '#domain/banking/invoices/invoice.ts'
import { issueDayProblem, type VatInvoice } from '#domain/banking/invoices/invoice-form.ts'
import { JurisdictionConfig } from '#domain/jurisdictions/config.ts'
import { toCents } from '#domain/money.ts'
import { can } from '../../core/access/access.ts'
import { changedValues, logAct } from '../../core/audit/audit.ts'
import { companyDay } from '../../core/companies/company-day.ts'
import { companyJurisdiction } from '../../core/companies/jurisdiction.ts'
import type { Db } from '../../core/database/database.ts'
import { fields } from '../../core/fields.ts'
import { fileHolder } from '../../core/files/files.ts'
import { newId } from '../../core/ids.ts'
import { type Refusal, refuse } from '../../core/refusal.ts'
import { partnerFor } from '../../dimensions/index.ts'
import { businessVatInvoices, type RateShare } from '../tables.ts'
import { type InvoiceRow, identifierOf, toInvoices } from './read-invoices.ts'

/** The files that invoices came as. */
export const originals = fileHolder(
  'invoice',
  ({ member }) => can(member, 'invoices:view') || can(member, 'entries:view'),
)

/**
 * What the audit log says about an invoice. Addresses, bank details and remarks aren't among these
 * fields, so a change of one of them alone leaves no changed value in the log entry.
 */
const { pick: factsOf } = fields(
  'direction invoice_type invoice_identifier issue_date buyer_name seller_name amount_excl_tax tax_rate tax_amount',
  'amount_incl_tax status attachment_url',
)

/**
 * Given the invoice as it was before, the entry holds what differs between the two; without it,
 * all the facts count as new values.
 */
export const logInvoice = (
  db: Db,
  action: 'create' | 'update' | 'cancel',
  invoice: BusinessVatInvoice,
  before?: BusinessVatInvoice,
): Promise<void> =>
  logAct(db, {
    action,
    entityType: 'invoice',
    entityId: invoice.id,
    entityDescription: invoice.invoice_identifier,
    ...(before ? changedValues(factsOf(before), factsOf(invoice)) : { newValues: factsOf(invoice) }),
  })

/**
 * Returns nothing where the jurisdiction uses the mainland's tax settings and throws a 409
 * elsewhere. It has to be awaited before anything is written.
 */
export async function checkMainland(db: Db): Promise<void> {
  if (JurisdictionConfig[await companyJurisdiction(db)].usesMainlandTaxSettings) return
  throw refuse(409, 'INVOICES_OF_MAINLAND', '增值税发票只适用于中国内地的工作区，请切换工作区后录入')
}

/**
 * The blue invoice is named by code and number instead of by id, because it may reach the register
 * later than the red one. joinRedInvoices turns the pair into a link once both are there.
 */
export interface NewInvoice extends VatInvoice {
  /** Where its lines have several. */
  rates?: RateShare[]
  /** Of a red invoice: the one that it takes back. */
  reverses?: { code: string; number: string } | undefined
  attachmentUrl?: string
}

/**
 * These fields go into the row with their values unchanged. Whatever needs another value in the
 * table is spelled out in columnsOf.
 */
const typedFields = fields(
  'direction invoice_type invoice_format invoice_number issue_date buyer_name seller_name tax_rate',
)

/**
 * A missing code is stored as an empty text, not as null: checkNew and joinRedInvoices compare
 * codes with =, and in SQL null equals nothing, so invoices without a code would never be found.
 * The optional texts go the other way, from empty to null. Amounts become whole cents.
 */
export const columnsOf = (invoice: VatInvoice) => ({
  ...typedFields.toRow(invoice),
  invoiceCode: invoice.invoice_code ?? '',
  buyerTaxNumber: invoice.buyer_tax_number || null,
  buyerAddress: invoice.buyer_address || null,
  buyerBank: invoice.buyer_bank || null,
  sellerTaxNumber: invoice.seller_tax_number || null,
  sellerAddress: invoice.seller_address || null,
  sellerBank: invoice.seller_bank || null,
  amountExclTax: toCents(invoice.amount_excl_tax),
  taxAmount: toCents(invoice.tax_amount),
  amountInclTax: toCents(invoice.amount_incl_tax),
  remarks: invoice.remarks || null,
})

/** Whom it was issued to, or who issued it. */
const partyOf = (invoice: VatInvoice) =>
  invoice.direction === 'output'
    ? ({ name: invoice.buyer_name, creditCode: invoice.buyer_tax_number, role: 'customer' } as const)
    : ({ name: invoice.seller_name, creditCode: invoice.seller_tax_number, role: 'supplier' } as const)

/**
 * The day is held against today as the company counts it, not as the server does. The message goes
 * out twice, as the answer's text and under issue_date, so that a form can show it beside that
 * field.
 */
export async function checkIssueDay(db: Db, { issue_date: day }: VatInvoice, now: Date): Promise<void> {
  const message = issueDayProblem(day, await companyDay(db, now))
  if (message) throw refuse(422, 'VALIDATION_ERROR', message, { issues: [{ path: 'issue_date', message }] })
}

export const partnerOf = (db: Db, invoice: VatInvoice): Promise<string> => partnerFor(db, partyOf(invoice))

/** Answers with the new ones: whatever stands in the register already stays as it is. */
export async function storeInvoices(
  db: Db,
  workspaceId: string,
  invoices: readonly NewInvoice[],
  now: Date,
): Promise<InvoiceRow[]> {
  // Drizzle throws when it is asked to insert an empty list of values.
  if (invoices.length === 0) return []
  // One lookup for each party within a call: ten invoices from one seller ask for the partner
  // once. The loop awaits one invoice at a time, which this map relies on; run side by side,
  // invoices of the same party would all miss it.
  const partners = new Map<string, string>()
  const rows: (typeof businessVatInvoices.$inferInsert)[] = []
  for (const invoice of invoices) {
    // Name, tax number and role together form the key, so two parties that share a name but not a
    // tax number are looked up separately.
    const party = JSON.stringify(partyOf(invoice))
    const partnerId = partners.get(party) ?? (await partnerOf(db, invoice))
    partners.set(party, partnerId)
    const { rates, reverses, attachmentUrl } = invoice
    const id = newId(now.getTime())
    // Stays undefined for an invoice that takes nothing back, and spreading undefined adds no
    // columns to the row.
    const blue = reverses && { reversesCode: reverses.code, reversesNumber: reverses.number }
    const more = { rates, attachmentUrl, partnerId, createdAt: now, updatedAt: now }
    rows.push({ workspaceId, id, ...columnsOf(invoice), ...blue, ...more })
  }
  // PostgreSQL returns just the rows that it has inserted. Of three invoices with one already
  // known, two come back, so the result can't be matched with the input by position.
  const stored = await db.insert(businessVatInvoices).values(rows).onConflictDoNothing().returning()
  // Has to follow the insert, because the link is found by comparing rows of the table. It also
  // covers blue and red invoices that arrive in the same batch.
  await joinRedInvoices(
    db,
    stored.map(({ id }) => id),
  )
  return stored
}

/** For one that somebody types. */
export async function storeInvoice(
  db: Db,
  workspaceId: string,
  invoice: VatInvoice,
  now: Date,
): Promise<BusinessVatInvoice> {
  await checkMainland(db)
  await checkIssueDay(db, invoice, now)
  // One invoice goes in, so an empty answer means that the insert met a conflict. The insert
  // itself decides this, so two people who type the same invoice at once can't both get through as
  // new.
  const [stored] = await toInvoices(db, await storeInvoices(db, workspaceId, [invoice], now))
  if (!stored) throw alreadyThere(invoice)
  await logInvoice(db, 'create', stored)
  return stored
}

/**
 * The typed invoice passes through columnsOf first, since identifierOf reads the names of the
 * table's columns.
 */
const alreadyThere = (invoice: VatInvoice): Refusal =>
  refuse(409, 'INVOICE_EXISTS', `发票 ${identifierOf(columnsOf(invoice))} 已在台账中，请勿重复录入`)

/** For a plan that somebody may confirm later. */
export async function checkNew(db: Db, invoice: VatInvoice, now: Date): Promise<void> {
  // Makes the same two checks as storeInvoice and writes nothing. Until the plan is confirmed
  // somebody else may enter the invoice, so storing it checks again.
  await checkMainland(db)
  await checkIssueDay(db, invoice, now)
  const { invoiceCode, invoiceNumber } = columnsOf(invoice)
  // A void invoice doesn't count as known here, so its code and number can be planned anew.
  const [known] = await db
    .select({ id: businessVatInvoices.id })
    .from(businessVatInvoices)
    .where(
      and(
        eq(businessVatInvoices.invoiceCode, invoiceCode),
        eq(businessVatInvoices.invoiceNumber, invoiceNumber),
        ne(businessVatInvoices.status, 'void'),
      ),
    )
  if (known) throw alreadyThere(invoice)
}

/**
 * What red invoices take back from the row being updated, as a sum below zero. It refers to that
 * row by the bare table name, so it works inside statements on business_vat_invoices alone. A red
 * invoice counts while both its link and the number it states point to the row. Without any, the
 * sum is null, not 0.
 */
const takenBack = sql`(select sum(red.amount_incl_tax) from business_vat_invoices red
  where red.reverses_number = business_vat_invoices.invoice_number
    and red.reverses_invoice_id = business_vat_invoices.id and red.status <> 'void')`

/**
 * Whichever of a red invoice and its blue one comes later finds the other. Taken back in full, the blue one is reversed,
 * also where its amount was put right after the red one came.
 */
export async function joinRedInvoices(db: Db, ids: string[]): Promise<void> {
  // The ids may be those of red or of blue invoices, so the link is made whichever came last. "is
  // distinct from" also lets through a link that is still null, which <> would not. sql.param
  // binds the whole array as one value; without it Drizzle would spread the ids into a list that
  // can't be cast to uuid[].
  const { rows } = await db.execute<{ blue: string }>(sql`
    update business_vat_invoices red set reverses_invoice_id = blue.id
    from business_vat_invoices blue
    where red.reverses_number = blue.invoice_number and red.reverses_code = blue.invoice_code
      and blue.direction = red.direction and blue.status <> 'void' and red.status <> 'void'
      and red.reverses_invoice_id is distinct from blue.id and (red.id = any(${sql.param(ids)}::uuid[]) or blue.id = any(${sql.param(ids)}::uuid[]))
    returning blue.id as blue`)
  // Runs after the linking, as takenBack follows the links. A blue invoice of 11300 cents with a
  // red one of -11300 comes to 0 and is reversed; with -5000 there are 6300 left and it stays
  // normal. Where no red invoice points to a row the sum is null, the comparison isn't true, and
  // the row keeps its status. That also keeps red invoices, themselves below zero, from being
  // marked.
  await db
    .update(businessVatInvoices)
    .set({ status: 'reversed' })
    .where(
      and(
        inArray(businessVatInvoices.id, [...ids, ...rows.map(({ blue }) => blue)]),
        eq(businessVatInvoices.status, 'normal'),
        sql`${businessVatInvoices.amountInclTax} + ${takenBack} <= 0`,
      ),
    )
}

/** When a red invoice goes, its blue one stands again, unless others still take back all of it. */
export const standAgain = (db: Db, blueId: string) =>
  db
    .update(businessVatInvoices)
    .set({ status: 'normal' })
    .where(
      and(
        eq(businessVatInvoices.id, blueId),
        eq(businessVatInvoices.status, 'reversed'),
        sql`${businessVatInvoices.amountInclTax} + coalesce(${takenBack}, 0) > 0`,
      ),
    )
