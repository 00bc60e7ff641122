/*
 * Finds invoices and bank lines for the general search and shapes both into the same kind of hit,
 * with title, subtitle, link and score. Each search sorts in the database before its limit cuts
 * the rows, so the best matches have to come first there; the score is worked out afterwards, for
 * the rows that are left.
 */
import { desc, sql } from 'drizzle-orm'
import { InvoiceDirectionLabels, InvoiceStatusLabels } from '#domain/banking/invoices/invoice.ts'
import { BankLineStatusLabels } from '#domain/banking/labels.ts'
import { formatAmount } from '#domain/money.ts'
import { isAmount } from '../core/database/matching.ts'
import { type Searchable, scoreOf } from '../search/index.ts'
import { identifierOf, invoicesWith, shownIdentifier } from './invoices/read-invoices.ts'
import { linesWith } from './lines/read-lines.ts'
import { bankTransactions, businessVatInvoices } from './tables.ts'

/**
 * Drops null, false and empty parts, so no separator is left hanging where a value is missing.
 */
const joined = (parts: readonly (string | null | false)[]): string => parts.filter(Boolean).join(' · ')

export const invoiceSearch: Searchable = {
  type: 'invoice',
  permission: 'invoices:view',
  find: async (db, { text, limit }) => {
    const { issueDate, id, amountInclTax } = businessVatInvoices
    // A hit on the exact identifier goes first, then one on the amount, then the newest. The id
    // settles ties between invoices of the same day.
    const found = await db
      .select()
      .from(businessVatInvoices)
      .where(invoicesWith(text))
      .orderBy(sql`${shownIdentifier} = ${text} desc`, desc(isAmount(amountInclTax, text)), desc(issueDate), desc(id))
      .limit(limit)
    return found.map((invoice) => {
      const { direction, status } = invoice
      // The partner is the other side: the buyer on an output invoice, the seller otherwise.
      const partner = direction === 'output' ? invoice.buyerName : invoice.sellerName
      // False for a normal invoice, which joined then leaves out, so only an unusual status is
      // shown.
      const standing = status !== 'normal' && InvoiceStatusLabels[status]
      return {
        id: invoice.id,
        title: identifierOf(invoice),
        subtitle: joined([InvoiceDirectionLabels[direction], partner, formatAmount(invoice.amountInclTax), standing]),
        metadata: invoice.issueDate,
        href: `/invoices/${invoice.id}`,
        score: scoreOf(identifierOf(invoice), text),
      }
    })
  },
}

export const bankLineSearch: Searchable = {
  type: 'bank_transaction',
  permission: 'entries:view',
  find: async (db, { text, limit }) => {
    const { transactionDate, id, amount } = bankTransactions
    const found = await db
      .select()
      .from(bankTransactions)
      .where(linesWith(text))
      .orderBy(desc(isAmount(amount, text)), desc(transactionDate), desc(id))
      .limit(limit)
    return found.map((line) => {
      const { counterparty, description, currency, status } = line
      // Amounts are stored without a sign here: a debit of 30.00 is shown as -30.00, a credit as
      // it stands.
      const amount = formatAmount(line.transactionType === 'debit' ? -line.amount : line.amount, currency)
      // The description moves to the subtitle only when the counterparty has taken the title;
      // otherwise it would appear twice. The score looks at the reference number alone, with a
      // missing one scored as empty text.
      return {
        id: line.id,
        title: counterparty || description || '银行流水',
        subtitle: joined([amount, counterparty && description, BankLineStatusLabels[status]]),
        metadata: line.transactionDate,
        href: `/reconciliation?transaction_id=${line.id}`,
        score: scoreOf(line.referenceNumber ?? '', text),
      }
    })
  },
}
