import { eq } from 'drizzle-orm'
import type { AuditAction } from '#domain/audit/labels.ts'
import { businessVatInvoicesApi } from '#domain/banking/invoices/api.ts'
import type { BusinessVatInvoice } from '#domain/banking/invoices/invoice.ts'
import { type Act, changedValues, recordAct } from '../../core/audit/audit.ts'
import { receivedFile } from '../../core/http/receive-form.ts'
import { apart, serve } from '../../core/http/serve.ts'
import { existingId, notFound } from '../../core/refusal.ts'
import { businessVatInvoices as invoices } from '../tables.ts'
import { bookInvoices } from './book-invoices.ts'
import { changeInvoice } from './change-invoice.ts'
import { importArchive } from './import-archive.ts'
import { listInvoices, toInvoices } from './read-invoices.ts'
import { statisticsOf } from './statistics.ts'
import { storeInvoice } from './store-invoices.ts'

const act = (action: AuditAction, { id, invoice_identifier }: BusinessVatInvoice): Act => ({
  action,
  entityType: 'invoice',
  entityId: id,
  entityDescription: invoice_identifier,
})

const logged = (invoice: BusinessVatInvoice) => ({
  direction: invoice.direction,
  invoice_type: invoice.invoice_type,
  invoice_identifier: invoice.invoice_identifier,
  issue_date: invoice.issue_date,
  buyer_name: invoice.buyer_name,
  seller_name: invoice.seller_name,
  amount_excl_tax: invoice.amount_excl_tax,
  tax_rate: invoice.tax_rate,
  tax_amount: invoice.tax_amount,
  amount_incl_tax: invoice.amount_incl_tax,
  attachment_url: invoice.attachment_url,
})

export const invoiceRoutes = serve(businessVatInvoicesApi, {
  list: ({ db, query }) => listInvoices(db, query),

  create: async ({ db, member, body, now, record }) => {
    const invoice = await storeInvoice(db, member.workspaceId, body, now)
    record({ ...act('create', invoice), newValues: logged(invoice) })
    return invoice
  },

  batchImport: apart(async ({ body, user, member, origin, service, now, transact }) => {
    const reader = { user, member }
    const result = await importArchive(receivedFile(body).path, { reader, transact, service, now })
    const affectedRows = result.success.length
    const actor = { ...origin, userId: user.id, workspaceId: member.workspaceId }
    await transact((db) => recordAct(db, actor, { action: 'import', entityType: 'invoice', affectedRows }, now))
    return result
  }),

  batchCreateEntries: async (call) => {
    const outcomes = await bookInvoices(call, [...new Set(call.body.invoice_ids)])
    const entries = outcomes.flatMap(({ entry }) => entry ?? [])
    call.record({
      action: 'create',
      entityType: 'journal_entry',
      affectedRows: entries.length,
      metadata: { entries: entries.map(({ entry_number }) => entry_number) },
    })
    return {
      success: outcomes.flatMap(({ id, entry }) => (entry ? { invoice_id: id, entry_number: entry.entry_number } : [])),
      failed: outcomes.flatMap(({ id, refusal, isSkipped }) =>
        refusal && !isSkipped ? { invoice_id: id, error: refusal.message } : [],
      ),
      skipped: outcomes.flatMap(({ id, refusal, isSkipped }) =>
        refusal && isSkipped ? { invoice_id: id, reason: refusal.message } : [],
      ),
    }
  },

  statistics: ({ db, query }) => statisticsOf(db, query),

  one: async ({ db, params }) => {
    const rows = await db
      .select()
      .from(invoices)
      .where(eq(invoices.id, existingId(params.id, '发票')))
    const [invoice] = await toInvoices(db, rows)
    if (!invoice) throw notFound('发票')
    return invoice
  },

  update: async ({ db, user, member, params, body, now, record }) => {
    const { before, after } = await changeInvoice(db, { user, member }, params.id, body, now)
    record({ ...act('update', after), ...changedValues(logged(before), logged(after)) })
    return after
  },

  createEntry: async (call) => {
    const [outcome] = await bookInvoices(call, [call.params.id], true)
    if (!outcome?.entry) throw outcome?.refusal ?? notFound('发票')
    const { id, entry_number, status, entry_date: date, total_debit: total } = outcome.entry
    call.record({
      action: 'create',
      entityType: 'journal_entry',
      entityId: id,
      entityDescription: entry_number,
      newValues: { status, date, total },
    })
    return { entry_number, journal_entry_id: id }
  },
})
