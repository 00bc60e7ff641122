/*
 * Reads invoices from the register and turns them into what the API shows. Readers first select
 * plain rows, then toInvoices fetches the vouchers and reversals around them in one query and
 * joins both by id. The SQL fragments for links are exported so that other queries share one
 * notion of which voucher books an invoice: invoiceLinks has every link, standingVouchers leaves
 * out vouchers that were taken back and exposes the aliases link and entry.
 */
import { and, count, desc, eq, gte, inArray, lte, notInArray, type SQL, sql } from 'drizzle-orm'
import type { businessVatInvoicesApi } from '#domain/banking/invoices/api.ts'
import type { BusinessVatInvoice, LinkedVoucher } from '#domain/banking/invoices/invoice.ts'
import type { Db } from '../../core/database/database.ts'
import { holdsWords } from '../../core/database/matching.ts'
import { fields } from '../../core/fields.ts'
import type { CallOf } from '../../core/http/serve.ts'
import { businessVatInvoices } from '../tables.ts'

/**
 * A row as the database has it, with amounts in cents and empty strings for some absent texts;
 * toInvoice makes the public form of it.
 */
export type InvoiceRow = typeof businessVatInvoices.$inferSelect

/**
 * One row of the query in linksOf, whose quoted column aliases must match these names.
 */
interface Links extends Record<string, unknown> {
  id: string
  /**
   * Null rather than an empty list where no voucher stands, because json_agg over no rows gives
   * null.
   */
  entries: LinkedVoucher[] | null
  /**
   * The voucher number of the latest red invoice against this one that is booked; a red one
   * without a voucher doesn't show.
   */
  redVoucher: string | null
  /**
   * True for a red invoice dated in a later year than its blue one.
   */
  isCrossYear: boolean
}

/** Of one that isn't in the register: its number begins with the year, and an old one's code holds it. */
const yearOfBlue = sql`2000 + case length(invoice.reverses_code)
  when 0 then left(invoice.reverses_number, 2) when 10 then substr(invoice.reverses_code, 5, 2)
  else substr(invoice.reverses_code, 6, 2) end::int`

/**
 * What stands around invoices: the vouchers that book them, without those whose reversal is posted, and the red invoice
 * or the blue one that they belong to.
 */
async function linksOf(db: Db, ids: string[]): Promise<Map<string, Links>> {
  // Everything is a subselect, so an invoice with several vouchers still gives a single row. The
  // blue invoice's year is taken from the register if it is there, otherwise from its number or
  // code: a red invoice of 2027 against a digital number that begins with 26 compares 2027 with
  // 2026 and is cross-year. The outer coalesce makes it false where the year can't be told.
  const { rows } = await db.execute<Links>(sql`
    select invoice.id,
      (select json_agg(json_build_object('entry_id', entry.id, 'entry_number', entry.entry_number,
          'entry_date', entry.entry_date) order by entry.entry_date, entry.entry_number)
        from ${standingVouchers} where link.invoice_id = invoice.id) as entries,
      (select number from (
          select red.issue_date, (select min(entry.entry_number) from ${standingVouchers} where link.invoice_id = red.id) as number
          from business_vat_invoices red
          where red.reverses_number = invoice.invoice_number and red.reverses_invoice_id = invoice.id
        ) red where number is not null order by issue_date desc limit 1) as "redVoucher",
      coalesce(invoice.reverses_number is not null and extract(year from invoice.issue_date) > coalesce(
        (select extract(year from blue.issue_date) from business_vat_invoices blue where blue.id = invoice.reverses_invoice_id),
        ${yearOfBlue}), false) as "isCrossYear"
    from business_vat_invoices invoice where invoice.id = any(${sql.param(ids)}::uuid[])`)
  return new Map(rows.map((row) => [row.id, row]))
}

/**
 * Which vouchers book which invoices. What the assistant has booked from a file names its invoice by the number alone,
 * which only a fully digital one shares with no other.
 */
export const invoiceLinks: SQL = sql`(select invoice_id, entry_id from invoice_entry_links
    union
    select invoice.id, booked.entry_id from booked_invoices booked
    join business_vat_invoices invoice on invoice.invoice_code = '' and invoice.invoice_number = booked.invoice_number
      and invoice.status <> 'void'
    join journal_entries holding on holding.id = booked.entry_id and booked.address = any(holding.attachment_urls)) link`

/** The links to vouchers that still count. */
export const standingVouchers: SQL = sql`(select link.invoice_id, link.entry_id from ${invoiceLinks}
    where not is_taken_back(link.entry_id)) link
  join journal_entries entry on entry.id = link.entry_id`

/**
 * Uses || and not ??, since an empty string has to become null too.
 */
const textOr = (text: string | null): string | null => text || null

/** As people name an invoice. */
export const identifierOf = ({ invoiceCode, invoiceNumber }: Pick<InvoiceRow, 'invoiceCode' | 'invoiceNumber'>) =>
  [invoiceCode, invoiceNumber].filter(Boolean).join('-')

/**
 * Fields that go out under their own names without special treatment; toInvoice adds the rest by
 * hand.
 */
const invoiceFields = fields(
  'id direction invoice_type invoice_format invoice_code invoice_number issue_date buyer_name seller_name',
  'amount_excl_tax tax_rate tax_amount amount_incl_tax status attachment_url',
)

/**
 * Links may be undefined, and then the invoice counts as unbooked and not reversed. An invoice
 * with a single rate has no list of rates, so its own rate becomes a list of one.
 */
const toInvoice = (row: InvoiceRow, links: Links | undefined): BusinessVatInvoice => ({
  ...invoiceFields.toPayload(row),
  invoice_identifier: identifierOf(row),
  buyer_tax_number: textOr(row.buyerTaxNumber),
  buyer_address: textOr(row.buyerAddress),
  buyer_bank: textOr(row.buyerBank),
  seller_tax_number: textOr(row.sellerTaxNumber),
  seller_address: textOr(row.sellerAddress),
  seller_bank: textOr(row.sellerBank),
  tax_rates: row.rates?.map(({ rate }) => rate) ?? [row.taxRate],
  remarks: textOr(row.remarks),
  has_entry: Boolean(links?.entries?.length),
  linked_entries: links?.entries ?? [],
  is_cross_year_reversal: links?.isCrossYear ?? false,
  reversed_by_number: links?.redVoucher ?? null,
})

/**
 * The result keeps the order of the rows, which callers rely on for their sorting. No rows means
 * no query.
 */
export async function toInvoices(db: Db, rows: readonly InvoiceRow[]): Promise<BusinessVatInvoice[]> {
  if (rows.length === 0) return []
  const links = await linksOf(
    db,
    rows.map(({ id }) => id),
  )
  return rows.map((row) => toInvoice(row, links.get(row.id)))
}

/** Code and number as pages show them, so that they can be copied from there. */
export const shownIdentifier = sql`concat_ws('-', nullif(${businessVatInvoices.invoiceCode}, ''), ${businessVatInvoices.invoiceNumber})`

/** By both names, the number and what it comes to, with or without its tax. */
export const invoicesWith = (text: string): SQL | undefined => {
  // Both amounts are offered for matching, so 1130 and 1000 each find an invoice of 1000 and 130
  // of tax.
  const { buyerName, sellerName, amountInclTax, amountExclTax } = businessVatInvoices
  return holdsWords(text, [buyerName, sellerName, shownIdentifier], [amountInclTax, amountExclTax])
}

/** The newest first. */
export async function listInvoices(
  db: Db,
  {
    status,
    direction,
    date_from: from,
    date_to: until,
    search,
    limit,
    offset,
    isBooked,
  }: CallOf<typeof businessVatInvoicesApi.list>['query'] & { isBooked?: boolean | undefined },
): Promise<{ items: BusinessVatInvoice[]; total: number }> {
  const { issueDate } = businessVatInvoices
  // Built on standing vouchers, so an invoice whose voucher was taken back is listed as unbooked
  // again.
  const linked = sql`(select link.invoice_id from ${standingVouchers})`
  // Conditions left undefined are dropped by and(). For isBooked, undefined and false differ: the
  // first doesn't filter, the second asks for unbooked invoices only. Both dates are inclusive.
  const wanted = and(
    status ? eq(businessVatInvoices.status, status) : undefined,
    direction ? eq(businessVatInvoices.direction, direction) : undefined,
    from ? gte(issueDate, from) : undefined,
    until ? lte(issueDate, until) : undefined,
    isBooked === undefined
      ? undefined
      : isBooked
        ? inArray(businessVatInvoices.id, linked)
        : notInArray(businessVatInvoices.id, linked),
    search ? invoicesWith(search) : undefined,
  )
  // The id settles the order among invoices of one day; without it, pages could repeat or miss
  // some of them.
  const rows = await db
    .select()
    .from(businessVatInvoices)
    .where(wanted)
    .orderBy(desc(issueDate), desc(businessVatInvoices.id))
    .limit(limit)
    .offset(offset)
  // Uses the same condition without limit and offset, so the total covers all pages.
  const [all] = await db.select({ total: count() }).from(businessVatInvoices).where(wanted)
  return { items: await toInvoices(db, rows), total: all?.total ?? 0 }
}

export async function invoicesOfVoucher(db: Db, entryId: string): Promise<BusinessVatInvoice[]> {
  // Takes every link, not only the standing ones, so a voucher that was taken back still shows its
  // invoices. Their has_entry may then be false, as that counts standing vouchers.
  const linked = sql`(select link.invoice_id from ${invoiceLinks} where link.entry_id = ${entryId})`
  const rows = await db
    .select()
    .from(businessVatInvoices)
    .where(inArray(businessVatInvoices.id, linked))
    .orderBy(desc(businessVatInvoices.issueDate), desc(businessVatInvoices.id))
  return toInvoices(db, rows)
}
