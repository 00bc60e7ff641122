/*
 * Turns invoices into draft vouchers and gives back one outcome for each wanted id, a voucher or a
 * refusal. bookInvoices settles the days of the vouchers and holds the numbers for them, then
 * locks the invoices, and only then reads what is linked with them. One invoice after the other
 * goes through obstacleTo, which may hold it back, and then through book, which writes its
 * voucher. A refusal leaves the others untouched, while an unexpected error ends the run.
 */
import { eq, inArray, sql } from 'drizzle-orm'
import type { SupplierAccounts } from '#domain/banking/invoices/api.ts'
import { type BusinessVatInvoice, belongsInBooks, InvoiceStatusLabels } from '#domain/banking/invoices/invoice.ts'
import type { JournalEntry } from '#domain/bookkeeping/api.ts'
import { codePattern } from '#domain/bookkeeping/chart-roles.ts'
import { type Day, firstOfMonth, lastOfMonth, monthOf } from '#domain/dates.ts'
import { authorOf, holdNumbers, linkPapers, rememberInvoice, writeVoucher } from '../../bookkeeping/index.ts'
import type { Member, SignedIn } from '../../core/access/access.ts'
import { companyDay } from '../../core/companies/company-day.ts'
import type { Db } from '../../core/database/database.ts'
import { isId } from '../../core/ids.ts'
import { notFound, Refusal, refuse } from '../../core/refusal.ts'
import { isOpen } from '../../period/index.ts'
import { businessVatInvoices as invoices } from '../tables.ts'
import { type LastAccountOf, lastAccounts } from './last-accounts.ts'
import { asTold } from './new-suppliers.ts'
import { type InvoiceRow, toInvoices } from './read-invoices.ts'
import { voucherOfInvoice } from './voucher-of-invoice.ts'

interface Booking {
  db: Db
  user: SignedIn
  member: Member
  now: Date
}

/**
 * Carries either a voucher or a refusal. An unknown id, or a refusal while the voucher is written,
 * comes without isSkipped and so counts as a failure.
 */
export interface Outcome {
  id: string
  voucher?: JournalEntry
  refusal?: Refusal
  /** As things stand it gets no voucher, which is no failure. */
  isSkipped?: boolean
}

interface Wanted {
  ids: readonly string[]
  supplierAccounts?: SupplierAccounts | undefined
  /** Somebody has this one invoice before them. */
  isAlone?: boolean
}

/**
 * Makes draft vouchers of invoices, each of which stands or fails alone. Of two who book the same one, the holder of its
 * row wins.
 */
export async function bookInvoices(
  call: Booking,
  { ids: wanted, supplierAccounts = [], isAlone = false }: Wanted,
): Promise<Outcome[]> {
  const { db, now } = call
  // Malformed ids don't reach the query; they stay in wanted and end as not found, like those that
  // match no row.
  const known = inArray(invoices.id, wanted.filter(isId))
  const days = await daysFor(db, await db.select({ day: invoices.issueDate }).from(invoices).where(known), now)
  // Like everybody who writes vouchers: numbers before rows.
  await holdNumbers(db, [...days.values()])
  // Locking in the order of ids lets overlapping batches wait for each other rather than deadlock.
  // Links are read after the lock, so whoever had to wait sees the voucher that the first one made
  // and holds the invoice back.
  const rows = await db.select().from(invoices).where(known).orderBy(invoices.id).for('update')
  const records = new Map((await toInvoices(db, rows)).map((invoice) => [invoice.id, invoice]))
  const books = { ...call, days, last: asTold(supplierAccounts, await lastAccounts(db, rows)) }
  // Whoever books a single invoice has looked at it.
  const byHand = isAlone ? new Map<string, string>() : await bookedByHand(db, rows)
  const outcomes = new Map<string, Outcome>()
  // One by one and not in parallel, since the check of a red invoice must see the voucher that its
  // blue one may have got a moment ago in this loop.
  for (const row of rows.toSorted(blueFirst)) {
    const refusal = await obstacleTo(db, row, records.get(row.id), { isAlone, byHand: byHand.get(row.id) })
    outcomes.set(row.id, refusal ? { id: row.id, refusal, isSkipped: true } : await book(books, row))
  }
  // Keeps the order of the request; an id given twice is booked once and has the same outcome in
  // both places.
  return wanted.map((id) => outcomes.get(id) ?? { id, refusal: notFound('发票') })
}

/** A red invoice is booked once its blue one is; the others in the order of their days. */
const blueFirst = (one: InvoiceRow, other: InvoiceRow): number =>
  Number(one.amountInclTax < 0n) - Number(other.amountInclTax < 0n) || one.issueDate.localeCompare(other.issueDate)

/** The day of issue, or today where its period is closed. */
async function daysFor(db: Db, issued: { day: Day }[], now: Date): Promise<Map<Day, Day>> {
  const today = await companyDay(db, now)
  const days = new Map<Day, Day>()
  for (const day of new Set(issued.map((invoice) => invoice.day))) {
    days.set(day, (await isOpen(db, day, now)) ? day : today)
  }
  return days
}

interface Books extends Booking {
  days: ReadonlyMap<Day, Day>
  last: LastAccountOf
}

async function book({ days, last, ...call }: Books, row: InvoiceRow): Promise<Outcome> {
  const { db, now, member } = call
  const { id, attachmentUrl: address, invoiceNumber } = row
  // The catch lies outside the transaction, so a refusal first undoes the voucher and what was
  // stored along with it, and then becomes an outcome. Other errors go on to the caller.
  try {
    const written = await db.transaction(async () => {
      const voucher = await voucherOfInvoice(db, row, days.get(row.issueDate) ?? row.issueDate, last)
      const draft = await writeVoucher(db, authorOf(call), voucher, { source: 'ocr_invoice', isUnfinished: true }, now)
      await linkPapers(db, call, draft)
      const booked = { workspaceId: member.workspaceId, entryId: draft.id, invoiceNumber }
      if (address) await rememberInvoice(db, { ...booked, address })
      return draft
    })
    return { id, voucher: written }
  } catch (error) {
    if (error instanceof Refusal) return { id, refusal: error }
    throw error
  }
}

async function obstacleTo(
  db: Db,
  row: InvoiceRow,
  invoice: BusinessVatInvoice | undefined,
  { isAlone, byHand }: { isAlone: boolean; byHand: string | undefined },
): Promise<Refusal | undefined> {
  const no = (reason: string) => refuse(409, 'INVOICE_NOT_BOOKABLE', reason)
  const [voucher] = invoice?.linked_entries ?? []
  if (voucher) return no(`发票已关联凭证 ${voucher.entry_number}，无需重复生成`)
  if (invoice && !belongsInBooks(invoice)) return no(`发票当前为“${InvoiceStatusLabels[row.status]}”，不生成凭证`)
  if (invoice?.is_cross_year_reversal) return no('跨年度红字发票需先确定是前期差错还是当期调整，不自动生成凭证')
  if (row.amountInclTax > 0n) {
    if (!byHand) return undefined
    return no(`凭证 ${byHand} 可能已手工登记这张发票，请核对；确未入账的，请在发票详情页生成凭证`)
  }
  if (!row.reversesInvoiceId) {
    return isAlone ? undefined : no('对应的蓝字发票不在台账中，请核对后在这张红字发票的详情页生成凭证')
  }
  // Read afresh and not taken from the records above: the blue invoice may not be among those
  // wanted, or may have got its voucher since they were read.
  const [blue] = await toInvoices(db, await db.select().from(invoices).where(eq(invoices.id, row.reversesInvoiceId)))
  if (blue?.has_entry) return undefined
  return no(
    blue?.status === 'normal'
      ? `对应的蓝字发票 ${blue.invoice_identifier} 尚未入账，请先为它生成凭证`
      : '对应的蓝字发票未入账且已全额冲红，两张发票相互抵销，无需生成凭证',
  )
}

/**
 * Both sides must give the same text: amounts come as text from SQL and as bigint from the
 * invoice, and join writes them alike. A missing partner becomes an empty string, which matches
 * nothing, as the query finds only lines with a partner.
 */
const debtOf = (...parts: (string | bigint | null)[]): string => parts.join(' ')

/** By invoice, a voucher of its month that nobody has linked with one, with the same debt of the same partner. */
async function bookedByHand(db: Db, rows: readonly InvoiceRow[]): Promise<Map<string, string>> {
  // Days are ISO text, so sorting them as strings sorts them by date. For invoices of January and
  // March the query also brings vouchers of February; the month in the key keeps these from
  // matching.
  const days = rows.map(({ issueDate }) => issueDate).sort()
  const [first, last] = [days[0], days.at(-1)]
  if (!first || !last) return new Map()
  // A debit on receivables stands for a sale, a credit on payables for a purchase. With the other
  // side at zero, debit + credit is the amount in both cases.
  const { rows: vouchers } = await db.execute<
    Record<'number' | 'partner' | 'month' | 'direction' | 'amount', string>
  >(sql`
    select entry.entry_number as number, line.partner_id as partner, to_char(entry.entry_date, 'YYYY-MM') as month,
      case when line.debit > 0 then 'output' else 'input' end as direction, line.debit + line.credit as amount
    from journal_entries entry
    join journal_entry_lines line on line.entry_id = entry.id
    join accounts account on account.id = line.account_id
    where entry.entry_date between ${firstOfMonth(first)} and ${lastOfMonth(last)} and entry.reverses_entry_id is null
      and line.partner_id = any(${sql.param(rows.flatMap(({ partnerId }) => partnerId ?? []))}::uuid[])
      and account.code ~ case when line.debit > 0 then ${codePattern('receivables')} else ${codePattern('payables')} end
      and not exists (select from invoice_entry_links link where link.entry_id = entry.id)
      and not exists (select from booked_invoices booked where booked.entry_id = entry.id)
      and not is_taken_back(entry.id)
    order by entry.entry_date desc, entry.entry_number desc`)
  // Vouchers come newest first, and a later entry overwrites an earlier one with the same key, so
  // the oldest of several equal debts is the one named.
  const byDebt = new Map(
    vouchers.map(({ number, partner, month, direction, amount }) => [
      debtOf(partner, month, direction, amount),
      number,
    ]),
  )
  const found = rows.flatMap(({ id, partnerId, issueDate, direction, amountInclTax }) => {
    const number = byDebt.get(debtOf(partnerId, monthOf(issueDate), direction, amountInclTax))
    return number ? [[id, number] as const] : []
  })
  return new Map(found)
}
