import { and, arrayContains, eq, inArray, isNull, sql } from 'drizzle-orm'
import { alias } from 'drizzle-orm/pg-core'
import type { JournalEntry } from '#domain/bookkeeping/api.ts'
import { invoiceNumbersOf, type Working } from '../agent/index.ts'
import { insertRows } from '../core/insert-rows.ts'
import { bookedInvoices, journalEntries } from './tables.ts'

export async function rememberInvoices(
  { db, userId, member: { workspaceId } }: Working,
  { id: entryId, attachment_urls: addresses }: JournalEntry,
): Promise<void> {
  const numbers = await invoiceNumbersOf(db, userId, addresses)
  const rows = [...numbers].map(([address, invoiceNumber]) => ({ workspaceId, entryId, address, invoiceNumber }))
  await insertRows(db, bookedInvoices, rows)
}

const reversals = alias(journalEntries, 'reversals')

/** Which of these papers are invoices that a voucher has booked before, each in a sentence. A reversed one counts no more. */
export async function invoicesBookedBefore({ db, userId }: Working, addresses: readonly string[]): Promise<string[]> {
  const numbers = [...new Set((await invoiceNumbersOf(db, userId, addresses)).values())]
  if (numbers.length === 0) return []
  const booked = await db
    .select({
      invoice: bookedInvoices.invoiceNumber,
      vouchers: sql<string>`string_agg(distinct ${journalEntries.entryNumber}, '、')`,
    })
    .from(bookedInvoices)
    .innerJoin(
      journalEntries,
      and(
        eq(journalEntries.id, bookedInvoices.entryId),
        arrayContains(journalEntries.attachmentUrls, sql`array[${bookedInvoices.address}]`),
      ),
    )
    .leftJoin(reversals, eq(reversals.reversesEntryId, journalEntries.id))
    .where(and(inArray(bookedInvoices.invoiceNumber, numbers), isNull(reversals.id)))
    .groupBy(bookedInvoices.invoiceNumber)
    .orderBy(bookedInvoices.invoiceNumber)
  return booked.map(({ invoice, vouchers }) => `发票 ${invoice} 已在凭证 ${vouchers} 入账，请确认没有重复记账`)
}
