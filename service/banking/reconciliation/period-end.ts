import { and, between, eq, gte, lte, sql } from 'drizzle-orm'
import { plays } from '#domain/bookkeeping/chart-roles.ts'
import type { Db } from '../../core/database/database.ts'
import { accountSums, type Range } from '../../ledgers/index.ts'
import { closeCheck, type TaskProof } from '../../period/index.ts'
import { bankTransactions, reconciliationRecords } from '../tables.ts'

export const unmatchedLines = closeCheck({
  key: 'unmatched_bank_lines',
  severity: 'warning',
  count: (db, { endDate }) =>
    db.$count(
      bankTransactions,
      and(eq(bankTransactions.status, 'unmatched'), lte(bankTransactions.transactionDate, endDate)),
    ),
  sentence: (count) =>
    count === 0 ? '没有待匹配的银行流水' : `有 ${count} 笔银行流水尚未匹配凭证，请到“银行对账”匹配或生成调节表`,
})

/**
 * A line that never finds its one voucher, or is booked in the next period, is explained by a balanced statement that was
 * kept after it.
 */
export const isReconciled: TaskProof = async (db, { startDate, endDate }) => {
  const { rows } = await db.execute(sql`
    select from bank_transactions line
    where line.status = 'unmatched' and line.transaction_date <= ${endDate} and not exists (
      select from reconciliation_records record
      where record.workspace_id = line.workspace_id and record.bank_account_id = line.bank_account_id
        and record.status = 'completed' and record.period_end >= ${endDate} and record.created_at >= line.updated_at)
    limit 1`)
  if (rows.length > 0) return false
  // Without anything from the bank, only its people can know that the books agree with it.
  return !(await hasMovedUnseen(db, { start: startDate, end: endDate })) || undefined
}

async function hasMovedUnseen(db: Db, { start, end }: Required<Range>): Promise<boolean> {
  const hasStatement = await db.$count(bankTransactions, between(bankTransactions.transactionDate, start, end))
  const isKept = await db.$count(
    reconciliationRecords,
    and(eq(reconciliationRecords.status, 'completed'), gte(reconciliationRecords.periodEnd, end)),
  )
  if (hasStatement > 0 || isKept > 0) return false
  const sums = await accountSums(db, { start, end })
  return sums.some((account) => plays(account, 'bank') && (account.debit > 0n || account.credit > 0n))
}
