import { and, count, desc, eq, gte, lte } from 'drizzle-orm'
import { bankTransactions as contract } from '#domain/banking/lines/api.ts'
import { refuse } from '../../core/refusal.ts'
import { apart, serve } from '../../core/serve.ts'
import { bankTransactions } from '../tables.ts'
import { importStatement } from './import-statement.ts'
import { payrollCandidates } from './payroll-candidates.ts'
import { lineOf, toBankLine } from './read-lines.ts'

export const bankLineRoutes = serve(contract, {
  list: async ({ db, query }) => {
    const wanted = and(
      query.bank_account_id ? eq(bankTransactions.bankAccountId, query.bank_account_id) : undefined,
      query.status ? eq(bankTransactions.status, query.status) : undefined,
      query.transaction_type ? eq(bankTransactions.transactionType, query.transaction_type) : undefined,
      query.start_date ? gte(bankTransactions.transactionDate, query.start_date) : undefined,
      query.end_date ? lte(bankTransactions.transactionDate, query.end_date) : undefined,
    )
    const rows = await db
      .select()
      .from(bankTransactions)
      .where(wanted)
      .orderBy(desc(bankTransactions.transactionDate), desc(bankTransactions.id))
      .limit(query.limit)
      .offset((query.page - 1) * query.limit)
    const [all] = await db.select({ total: count() }).from(bankTransactions).where(wanted)
    const total = all?.total ?? 0
    const pagination = { total, page: query.page, total_pages: Math.ceil(total / query.limit) }
    return { items: rows.map(toBankLine), pagination }
  },

  payrollCandidates: async ({ db }) => ({ items: await payrollCandidates(db) }),

  import: apart(importStatement),

  one: async ({ db, params }) => toBankLine(await lineOf(db, params.id)),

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
