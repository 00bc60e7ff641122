import { and, asc, eq, ne, type SQL, sql } from 'drizzle-orm'
import type { InvoiceDirection } from '#domain/banking/invoices/invoice.ts'
import type { BankTransactionType } from '#domain/banking/lines/api.ts'
import {
  type Dealings,
  type InvoiceVoucher,
  type PaymentLine,
  type Settled,
  settle,
} from '#domain/banking/settlement/settle.ts'
import { type ChartRole, codePattern } from '#domain/bookkeeping/chart-roles.ts'
import type { Cents } from '#domain/money.ts'
import { plainName } from '#domain/text.ts'
import { type Db, together } from '../../core/database/database.ts'
import { plannedAnew } from '../../core/database/query-plans.ts'
import { standingVouchers } from '../invoices/read-invoices.ts'
import { bankTransactions, invoicePayments, businessVatInvoices as invoices } from '../tables.ts'

/** Invoices are in yuan, and so is what pays them. */
const currency = 'CNY'

/** As the bank sees it: which lines pay the invoices of a direction, and which send money back. */
const flows: Readonly<Record<InvoiceDirection, { pays: BankTransactionType; sendsBack: BankTransactionType }>> = {
  output: { pays: 'credit', sendsBack: 'debit' },
  input: { pays: 'debit', sendsBack: 'credit' },
}

export interface NamedLine extends PaymentLine {
  /** Whom the bank names, as it writes it. */
  name: string
}

/** All invoices of a direction and whatever pays them, over the whole history. */
export async function readDealings(db: Db, direction: InvoiceDirection) {
  const { pays, sendsBack } = flows[direction]
  const isCounted = and(ne(bankTransactions.status, 'ignored'), eq(bankTransactions.currency, currency))
  const [found, vouchers, lines, confirmed, sentBack] = await together(
    db
      .select({
        id: invoices.id,
        number: invoices.invoiceNumber,
        type: invoices.invoiceType,
        status: invoices.status,
        name: direction === 'output' ? invoices.buyerName : invoices.sellerName,
        day: invoices.issueDate,
        total: invoices.amountInclTax,
        withoutTax: invoices.amountExclTax,
        reverses: invoices.reversesInvoiceId,
      })
      .from(invoices)
      .where(and(eq(invoices.direction, direction), ne(invoices.status, 'void')))
      .orderBy(asc(invoices.issueDate), asc(invoices.invoiceNumber), asc(invoices.id)),
    postedVouchers(db, direction),
    db
      .select({
        id: bankTransactions.id,
        name: bankTransactions.counterparty,
        day: bankTransactions.transactionDate,
        amount: bankTransactions.amount,
        voucherId: bankTransactions.matchedJournalEntryId,
      })
      .from(bankTransactions)
      .where(and(isCounted, eq(bankTransactions.transactionType, pays)))
      .orderBy(asc(bankTransactions.transactionDate), asc(bankTransactions.id)),
    db
      .select({
        invoiceId: invoicePayments.invoiceId,
        lineId: invoicePayments.bankTransactionId,
        amount: invoicePayments.amount,
      })
      .from(invoicePayments)
      .orderBy(asc(invoicePayments.createdAt), asc(invoicePayments.invoiceId)),
    db
      .select({
        name: bankTransactions.counterparty,
        amount: sql<string>`sum(${bankTransactions.amount})`,
      })
      .from(bankTransactions)
      .where(and(isCounted, eq(bankTransactions.transactionType, sendsBack)))
      .groupBy(bankTransactions.counterparty),
  )
  return {
    invoices: found.map((invoice) => ({ ...invoice, party: plainName(invoice.name) })),
    vouchers: vouchers.rows.map(({ cash, bank, ...voucher }) => ({
      ...voucher,
      cash: BigInt(cash),
      bank: BigInt(bank),
    })),
    lines: lines.map((line): NamedLine => ({ ...line, name: line.name ?? '', party: plainName(line.name ?? '') })),
    confirmed,
    sentBack: sumsByParty(sentBack),
  } satisfies Dealings
}

interface Posted extends Record<string, unknown>, Omit<InvoiceVoucher, 'cash' | 'bank'> {
  cash: string
  bank: string
  /** Whether it owes the money to somebody who is neither supplier nor staff on the payroll. */
  isOwedToPerson: boolean
}

/** What posted vouchers of invoices move on the accounts for cash and bank, in the direction that pays. */
function postedVouchers(db: Db, direction: InvoiceDirection) {
  const moved = direction === 'output' ? sql`line.debit - line.credit` : sql`line.credit - line.debit`
  const on = (role: ChartRole): SQL =>
    sql`coalesce(sum(${moved}) filter (where account.code ~ ${codePattern(role)}), 0)`
  return db.execute<Posted>(sql`
    select ${plannedAnew} booked.id, booked.day, booked.invoice_ids as "invoiceIds", ${on('cash')} as cash, ${on('bank')} as bank,
      bool_or(account.code ~ ${codePattern('otherPayables')} and line.credit > 0) as "isOwedToPerson"
    from (
      select entry.id, entry.entry_date as day, array_agg(invoice.id order by invoice.issue_date, invoice.invoice_number) as invoice_ids
      from ${standingVouchers}
      join business_vat_invoices invoice on invoice.id = link.invoice_id and invoice.direction = ${direction}
      where entry.status = 'posted' group by entry.id, entry.entry_date
    ) booked
    join journal_entry_lines line on line.entry_id = booked.id
    join accounts account on account.id = line.account_id
    group by booked.id, booked.day, booked.invoice_ids order by booked.day, booked.id`)
}

function sumsByParty(rows: readonly { name: string | null; amount: string }[]): Map<string, Cents> {
  const sums = new Map<string, Cents>()
  for (const { name, amount } of rows) {
    const party = plainName(name ?? '')
    sums.set(party, (sums.get(party) ?? 0n) + BigInt(amount))
  }
  return sums
}

type Read = Awaited<ReturnType<typeof readDealings>>
type ReadInvoice = Read['invoices'][number]

/** What is paid on each invoice that the company has issued or received, whatever shows it. */
export async function settleInvoices(
  db: Db,
  direction: InvoiceDirection,
): Promise<{ settled: Settled<ReadInvoice>[]; vouchers: Read['vouchers'] }> {
  const dealings = await readDealings(db, direction)
  return { settled: settle(dealings), vouchers: dealings.vouchers }
}
