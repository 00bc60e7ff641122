/*
 * Binds the bank transaction API to the functions that do the work, handing them the database, the
 * parameters and the time of the request. Little is decided here beyond turning pages into offsets
 * and shaping the answers.
 */
import { bankTransactionsApi } from '#domain/banking/lines/api.ts'
import { apart, serve } from '../../core/http/serve.ts'
import { findBankAccount } from '../accounts/read-accounts.ts'
import { ignoreImport, ignoreLine } from './ignore-lines.ts'
import { importBankStatement } from './import-bank-statement.ts'
import { payrollCandidates } from './payroll-candidates.ts'
import { lineOf, listLines, toBankLine } from './read-lines.ts'

export const bankLineRoutes = serve(bankTransactionsApi, {
  list: async ({ db, query: { page, ...wanted } }) => {
    // Pages count from one: page 3 with a limit of 20 skips 40 lines.
    const { lines, total } = await listLines(db, { ...wanted, offset: (page - 1) * wanted.limit })
    // A started page counts as a page, so 45 lines at 20 make 3 pages, and no lines make 0.
    return { items: lines.map(toBankLine), pagination: { total, page, total_pages: Math.ceil(total / wanted.limit) } }
  },

  payrollCandidates: async ({ db }) => ({ items: await payrollCandidates(db) }),

  import: apart(importBankStatement),

  one: async ({ db, params }) => {
    const line = await lineOf(db, params.id)
    // The ledger account belongs to the bank account and not to the line, hence the second lookup.
    const { ledgerAccountId } = await findBankAccount(db, line.bankAccountId)
    return { ...toBankLine(line), ledger_account_id: ledgerAccountId }
  },

  update: ({ db, params, body, now }) => ignoreLine(db, params.id, body.status, now),

  updateImport: ({ db, params, body, now }) => ignoreImport(db, params.id, body.status, now),
})
