/*
 * Connects the invoice API to the functions that do the work. Handlers mostly pass on the
 * database, the member and the time of the call; what remains here is shaping booking outcomes
 * into answers and turning a missing invoice into a refusal. Batch and single booking share
 * bookInvoices, but the batch reports refusals per invoice while the single one throws.
 */
import { eq } from 'drizzle-orm'
import { businessVatInvoicesApi } from '#domain/banking/invoices/api.ts'
import { logAct } from '../../core/audit/audit.ts'
import { receivedFile } from '../../core/http/receive-form.ts'
import { apart, serve } from '../../core/http/serve.ts'
import { whoseOf } from '../../core/http/whose.ts'
import { existingId, notFound } from '../../core/refusal.ts'
import { businessVatInvoices as invoices } from '../tables.ts'
import { bookInvoices } from './book-invoices.ts'
import { changeInvoice, voidInvoice } from './change-invoice.ts'
import { importArchive } from './import-archive.ts'
import { newSuppliers } from './new-suppliers.ts'
import { listInvoices, toInvoices } from './read-invoices.ts'
import { statisticsOf } from './statistics.ts'
import { storeInvoice } from './store-invoices.ts'

export const invoiceRoutes = serve(businessVatInvoicesApi, {
  list: ({ db, query }) => listInvoices(db, query),

  create: ({ db, member, body, now }) => storeInvoice(db, member.workspaceId, body, now),

  batchImport: apart(async ({ body, user, member, service, now, transact, http }) => {
    // This handler gets transact instead of a ready db, so the import decides for itself what
    // belongs in one transaction.
    const reader = { user, member }
    const whose = whoseOf({ http, user, member })
    const result = await importArchive(receivedFile(body).path, { reader, whose, transact, service, now })
    const affectedRows = result.success.length
    // Logged in a transaction of its own after the import has ended, with the number of invoices
    // that succeeded, even if that is zero.
    await transact((db) => logAct(db, { action: 'import', entityType: 'invoice', affectedRows }))
    return result
  }),

  batchCreateEntries: async (call) => {
    const { invoice_ids, supplier_accounts: supplierAccounts } = call.body
    // An id sent twice is booked once and also reported once.
    const outcomes = await bookInvoices(call, { ids: [...new Set(invoice_ids)], supplierAccounts })
    const isBooked = outcomes.some(({ voucher }) => voucher)
    // Where no voucher came of it, the attempt is still recorded, with zero rows.
    if (!isBooked) call.record({ action: 'create', entityType: 'journal_entry', affectedRows: 0 })
    // Each outcome lands in one list at most: with a voucher in success, with a refusal in skipped
    // or failed, depending on isSkipped.
    return {
      success: outcomes.flatMap(({ id, voucher }) =>
        voucher ? { invoice_id: id, entry_number: voucher.entry_number } : [],
      ),
      failed: outcomes.flatMap(({ id, refusal, isSkipped }) =>
        refusal && !isSkipped ? { invoice_id: id, error: refusal.message } : [],
      ),
      skipped: outcomes.flatMap(({ id, refusal, isSkipped }) =>
        refusal && isSkipped ? { invoice_id: id, reason: refusal.message } : [],
      ),
    }
  },

  newSuppliers: async ({ db, body }) => ({ suppliers: await newSuppliers(db, body.invoice_ids) }),

  statistics: ({ db, query }) => statisticsOf(db, query),

  one: async ({ db, params }) => {
    // At most one row, yet it goes through toInvoices as a list, so a single invoice looks just as
    // it does in the list.
    const rows = await db
      .select()
      .from(invoices)
      .where(eq(invoices.id, existingId(params.id, '发票')))
    const [invoice] = await toInvoices(db, rows)
    // An id that finds no row gives an empty list and ends here.
    if (!invoice) throw notFound('发票')
    return invoice
  },

  update: ({ db, user, member, params, body, now }) => changeInvoice(db, { user, member }, params.id, body, now),

  void: ({ db, params, now }) => voidInvoice(db, params.id, now),

  createEntry: async (call) => {
    // The body is optional, as a booking needs no answers about suppliers.
    const supplierAccounts = call.body?.supplier_accounts
    const [outcome] = await bookInvoices(call, { ids: [call.params.id], supplierAccounts, isAlone: true })
    // The refusal is thrown as it is, so the caller sees its own reason; not found is left for an
    // outcome that has none.
    if (!outcome?.voucher) throw outcome?.refusal ?? notFound('发票')
    const { id, entry_number } = outcome.voucher
    return { entry_number, journal_entry_id: id }
  },
})
