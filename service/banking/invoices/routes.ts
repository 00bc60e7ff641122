import { eq } from 'drizzle-orm'
import { businessVatInvoices as contract } from '#domain/banking/invoices/api.ts'
import { changedValues, recordAct } from '../../core/audit.ts'
import { receivedFile } from '../../core/receive-form.ts'
import { existingId, notFound } from '../../core/refusal.ts'
import { apart, serve } from '../../core/serve.ts'
import { businessVatInvoices as invoices } from '../tables.ts'
import { bookInvoices } from './book-invoices.ts'
import { changeInvoice } from './change-invoice.ts'
import { importArchive } from './import-archive.ts'
import { listInvoices, toInvoices } from './read-invoices.ts'
import { statisticsOf } from './statistics.ts'
import { storeInvoice } from './store-invoices.ts'

export const invoiceRoutes = serve(contract, {
  list: ({ db, query }) => listInvoices(db, query),

  create: async ({ db, member, body, now, record }) => {
    const invoice = await storeInvoice(db, member.workspaceId, body, now)
    record({
      action: 'create',
      entityType: 'invoice',
      entityId: invoice.id,
      entityDescription: invoice.invoice_identifier,
      newValues: body,
    })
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
    record({
      action: 'update',
      entityType: 'invoice',
      entityId: after.id,
      entityDescription: after.invoice_identifier,
      ...changedValues(before, after),
    })
    return after
  },

  createEntry: async (call) => {
    const [outcome] = await bookInvoices(call, [call.params.id], true)
    if (!outcome?.entry) throw outcome?.refusal ?? notFound('发票')
    const { id, entry_number, description } = outcome.entry
    call.record({
      action: 'create',
      entityType: 'journal_entry',
      entityId: id,
      entityDescription: entry_number,
      newValues: { description },
    })
    return { entry_number, journal_entry_id: id }
  },
})
