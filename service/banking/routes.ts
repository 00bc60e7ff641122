import { and, count, desc, eq } from 'drizzle-orm'
import {
  bankTransactions as bankContract,
  businessVatInvoices as invoiceContract,
  voucherDocuments,
} from '#domain/banking/api.ts'
import { toDecimal } from '#domain/money.ts'
import { readEntry } from '../bookkeeping/index.ts'
import { existingId, notFound } from '../core/refusal.ts'
import { serve } from '../core/serve.ts'
import { evidenceOf, invoicesOfVoucher, toInvoice } from './documents.ts'
import { bankTransactions, businessVatInvoices } from './tables.ts'
import './voucher-links.ts'

const bankRoutes = serve(bankContract, {
  one: async ({ db, params }) => {
    const id = existingId(params.id, '银行流水')
    const [row] = await db.select().from(bankTransactions).where(eq(bankTransactions.id, id))
    if (!row) throw notFound('银行流水')
    return {
      id: row.id,
      bank_account_id: row.bankAccountId,
      transaction_date: row.transactionDate,
      transaction_type: row.transactionType,
      amount: toDecimal(row.amount),
      currency: row.currency,
      description: row.description,
      counterparty: row.counterparty,
      reference_number: row.referenceNumber,
      status: row.status,
      matched_journal_entry_id: row.matchedJournalEntryId,
      notes: row.notes,
    }
  },
})

const invoiceRoutes = serve(invoiceContract, {
  list: async ({ db, query }) => {
    const wanted = and(
      query.status ? eq(businessVatInvoices.status, query.status) : undefined,
      query.direction ? eq(businessVatInvoices.direction, query.direction) : undefined,
    )
    const rows = await db
      .select()
      .from(businessVatInvoices)
      .where(wanted)
      .orderBy(desc(businessVatInvoices.issueDate), desc(businessVatInvoices.id))
      .limit(query.limit)
    const [all] = await db.select({ total: count() }).from(businessVatInvoices).where(wanted)
    return { items: rows.map(toInvoice), total: all?.total ?? 0 }
  },
})

const documentRoutes = serve(voucherDocuments, {
  evidence: async ({ db, params }) => ({ evidence: await evidenceOf(db, params.id) }),
  invoices: async ({ db, params }) => {
    const { id } = await readEntry(db, params.id)
    return { invoices: await invoicesOfVoucher(db, id) }
  },
})

export const bankingRoutes = [...bankRoutes, ...invoiceRoutes, ...documentRoutes]
