import { and, arrayContains, eq, inArray, isNull, sql } from 'drizzle-orm'
import { alias } from 'drizzle-orm/pg-core'
import type { JournalEntry } from '#domain/bookkeeping/api.ts'
import { invoiceNumbersOf, type Working } from '../agent/index.ts'
import type { Db } from '../core/database/database.ts'
import { insertRows } from '../core/database/insert-rows.ts'
import { hold } from '../core/hold.ts'
import { refuse } from '../core/refusal.ts'
import type { PlannedVoucher } from './drafts.ts'
import { bookedInvoices, vouchers } from './tables.ts'

export async function rememberInvoices(
  { db, userId, member: { workspaceId } }: Working,
  { id: entryId, attachment_urls: addresses }: JournalEntry,
): Promise<void> {
  const numbers = await invoiceNumbersOf(db, userId, addresses)
  const rows = [...numbers].map(([address, invoiceNumber]) => ({ workspaceId, entryId, address, invoiceNumber }))
  await insertRows(db, bookedInvoices, rows)
}

/** Of a voucher that another area has made from an invoice, so that the assistant tells of it. */
export const rememberInvoice = (db: Db, booked: typeof bookedInvoices.$inferInsert) =>
  db.insert(bookedInvoices).values(booked)

async function invoicesOf({ db, userId }: Working, vouchers: readonly PlannedVoucher[]): Promise<string[]> {
  const addresses = vouchers.flatMap(({ attachment_urls: urls }) => urls)
  return [...new Set((await invoiceNumbersOf(db, userId, addresses)).values())].sort()
}

export async function holdInvoices(working: Working, vouchers: readonly PlannedVoucher[]): Promise<void> {
  for (const number of await invoicesOf(working, vouchers)) await hold(working.db, `invoice ${number}`)
}

const reversals = alias(vouchers, 'reversals')

interface BookedInvoice {
  invoice: string
  vouchers: string[]
}

/** Which invoices of these vouchers others have booked before. A reversed one counts no more. */
export async function invoicesBookedBefore(
  working: Working,
  planned: readonly PlannedVoucher[],
): Promise<BookedInvoice[]> {
  const numbers = await invoicesOf(working, planned)
  if (numbers.length === 0) return []
  return working.db
    .select({
      invoice: bookedInvoices.invoiceNumber,
      vouchers: sql<string[]>`array_agg(distinct ${vouchers.entryNumber})`,
    })
    .from(bookedInvoices)
    .innerJoin(
      vouchers,
      and(
        eq(vouchers.id, bookedInvoices.entryId),
        arrayContains(vouchers.attachmentUrls, sql`array[${bookedInvoices.address}]`),
      ),
    )
    .leftJoin(reversals, eq(reversals.reversesEntryId, vouchers.id))
    .where(and(inArray(bookedInvoices.invoiceNumber, numbers), isNull(reversals.id)))
    .groupBy(bookedInvoices.invoiceNumber)
    .orderBy(bookedInvoices.invoiceNumber)
}

export const bookedTwice = ({ invoice, vouchers }: BookedInvoice): string =>
  `发票 ${invoice} 已在凭证 ${vouchers.join('、')} 入账，请确认没有重复记账`

/** The person confirmed a plan that tells of some vouchers with its invoices; of others made since, they don't know. */
export async function checkInvoices(working: Working, voucher: PlannedVoucher, own: Iterable<string>): Promise<void> {
  const known = new Set([...voucher.booked_before, ...own])
  const booked = await invoicesBookedBefore(working, [voucher])
  const unknown = booked.find(({ vouchers }) => vouchers.some((number) => !known.has(number)))
  if (unknown) {
    throw refuse(409, 'JOURNAL_ENTRY_INVOICE_BOOKED', `${bookedTwice(unknown)}；仍要记账请让助手重新生成方案`)
  }
}
