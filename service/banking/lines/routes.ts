import { and, eq } from 'drizzle-orm'
import { bankTransactionsApi } from '#domain/banking/lines/api.ts'
import { apart, serve } from '../../core/http/serve.ts'
import { refuse } from '../../core/refusal.ts'
import { findBankAccount } from '../accounts/read-accounts.ts'
import { bankTransactions } from '../tables.ts'
import { importBankStatement } from './import-bank-statement.ts'
import { payrollCandidates } from './payroll-candidates.ts'
import { lineOf, listLines, toBankLine } from './read-lines.ts'

export const bankLineRoutes = serve(bankTransactionsApi, {
  list: async ({ db, query: { page, ...wanted } }) => {
    const { lines, total } = await listLines(db, { ...wanted, offset: (page - 1) * wanted.limit })
    return { items: lines.map(toBankLine), pagination: { total, page, total_pages: Math.ceil(total / wanted.limit) } }
  },

  payrollCandidates: async ({ db }) => ({ items: await payrollCandidates(db) }),

  import: apart(importBankStatement),

  one: async ({ db, params }) => {
    const line = await lineOf(db, params.id)
    const { ledgerAccountId } = await findBankAccount(db, line.bankAccountId)
    return { ...toBankLine(line), ledger_account_id: ledgerAccountId }
  },

  update: async ({ db, params, body: { status }, now, record }) => {
    const before = await lineOf(db, params.id)
    const [after] = await db
      .update(bankTransactions)
      .set({ status, updatedAt: now })
      .where(
        and(
          eq(bankTransactions.id, before.id),
          eq(bankTransactions.status, status === 'ignored' ? 'unmatched' : 'ignored'),
        ),
      )
      .returning()
    if (!after) {
      const now = await lineOf(db, params.id)
      if (now.status === status) return toBankLine(now)
      throw refuse(409, 'BANK_TRANSACTION_BOOKED', '这笔银行流水已匹配凭证，请先取消匹配')
    }
    record({
      action: 'update',
      entityType: 'bank_transaction',
      entityId: after.id,
      oldValues: { status: before.status },
      newValues: { status },
    })
    return toBankLine(after)
  },
})
