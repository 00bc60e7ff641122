/*
 * Stores, lists, reads and deletes saved bank reconciliation statements. Saving does not trust the
 * figures it is sent: it computes the statement again from the books, compares the balances, and
 * writes its own figures only if they agree. Amounts are held in cents in the table and leave as
 * decimal strings through toRecord. Creating and deleting both write to the audit log, described
 * by account name and period.
 */
import { and, count, desc, eq, getTableColumns, gte, lte, ne } from 'drizzle-orm'
import type { z } from 'zod'
import type {
  NewReconciliationRecord,
  ReconciliationRecord,
  ReconciliationRecordAnswer,
  ReconciliationStatement,
  ReconciliationStatus,
} from '#domain/banking/reconciliation/api.ts'
import { toCents, toDecimal } from '#domain/money.ts'
import type { Author } from '../../bookkeeping/index.ts'
import { logAct } from '../../core/audit/audit.ts'
import type { Db } from '../../core/database/database.ts'
import { fields } from '../../core/fields.ts'
import { newId } from '../../core/ids.ts'
import { changedMeanwhile, existingId, notFound } from '../../core/refusal.ts'
import { bankAccounts, bankTransactions, reconciliationRecords } from '../tables.ts'
import { reconciliationOf } from './reconciliation.ts'

type Row = typeof reconciliationRecords.$inferSelect

/**
 * Takes the outstanding entries out of the column set, so that a list does not load that JSON for
 * each row. readRecord selects them separately.
 */
const { outstandingEntries, ...figures } = getTableColumns(reconciliationRecords)

const recordFields = fields(
  'id bank_account_id currency period_start period_end bank_statement_balance book_balance adjusted_book_balance',
  'adjusted_bank_balance difference status notes created_at',
)

/**
 * Repeats two values under second names: reconciliation_end_date equals period_end, and
 * bank_balance equals bank_statement_balance. The account name is not in the row, so the caller
 * has to supply it from a join or from the statement.
 */
const toRecord = (row: Omit<Row, 'outstandingEntries'>, accountName: string): ReconciliationRecord => ({
  ...recordFields.toPayload(row),
  bank_account_name: accountName,
  reconciliation_end_date: row.periodEnd,
  bank_balance: toDecimal(row.bankStatementBalance),
})

interface Wanted {
  bank_account_id?: string | undefined
  status?: ReconciliationStatus | undefined
  limit: number
}

/** The latest period first, then the latest record. */
export async function listRecords(db: Db, { bank_account_id: account, status, limit }: Wanted) {
  // A filter left out becomes undefined, which and() skips; with neither given, the query has no
  // condition of its own. The id comes last in the order so that records with equal period and
  // time keep a fixed place under the limit.
  const rows = await db
    .select({ record: figures, accountName: bankAccounts.accountName })
    .from(reconciliationRecords)
    .innerJoin(bankAccounts, eq(bankAccounts.id, reconciliationRecords.bankAccountId))
    .where(
      and(
        account ? eq(reconciliationRecords.bankAccountId, account) : undefined,
        status && eq(reconciliationRecords.status, status),
      ),
    )
    .orderBy(
      desc(reconciliationRecords.periodEnd),
      desc(reconciliationRecords.createdAt),
      desc(reconciliationRecords.id),
    )
    .limit(limit)
  return rows.map(({ record, accountName }) => toRecord(record, accountName))
}

export async function readRecord(db: Db, id: string): Promise<ReconciliationRecordAnswer> {
  const [found] = await db
    .select({ record: figures, outstandingEntries, accountName: bankAccounts.accountName })
    .from(reconciliationRecords)
    .innerJoin(bankAccounts, eq(bankAccounts.id, reconciliationRecords.bankAccountId))
    .where(eq(reconciliationRecords.id, existingId(id, '对账记录')))
  if (!found) throw notFound('对账记录')
  // The total is not stored. It is the sum of the two counts, which were fixed when the record was
  // saved.
  const { matchedTransactions: matched, unmatchedTransactions: unmatched } = found.record
  return {
    ...toRecord(found.record, found.accountName),
    outstanding_entries: found.outstandingEntries,
    matched_transactions: matched,
    unmatched_transactions: unmatched,
    total_transactions: matched + unmatched,
  }
}

type Kept = z.output<typeof NewReconciliationRecord>

/** Keeps the statement as the books tell it now, if that is the one which the person has seen. */
export async function storeReconciliation(
  db: Db,
  author: Author,
  seen: Kept,
  now: Date,
): Promise<ReconciliationRecord> {
  // The account, the period and the bank's balance are taken from the request as inputs, with a
  // blank balance counted as 0. Only what follows from them needs to be compared below.
  const statement = await reconciliationOf(db, {
    bankAccountId: seen.bank_account_id,
    start: seen.period_start,
    end: seen.period_end,
    bankBalance: toCents(seen.bank_statement_balance || '0'),
  })
  const isAsSeen =
    isSame(seen.book_balance, statement.bookBalance) &&
    isSame(seen.adjusted_book_balance, statement.adjustedBookBalance) &&
    isSame(seen.adjusted_bank_balance, statement.adjustedBankBalance)
  // Thrown before anything is written, so a voucher posted since the statement was shown leaves no
  // record behind. The person has to generate the statement again.
  if (!isAsSeen) throw changedMeanwhile('账目已变化，请重新生成调节表')
  // An unbalanced statement is stored too, as failed. The figures come from the fresh statement,
  // and the entries and counts belong to that same statement.
  const [row] = await db
    .insert(reconciliationRecords)
    .values({
      workspaceId: author.workspaceId,
      id: newId(now.getTime()),
      bankAccountId: seen.bank_account_id,
      periodStart: seen.period_start,
      periodEnd: seen.period_end,
      currency: statement.currency,
      bankStatementBalance: toCents(statement.bankStatementBalance),
      bookBalance: toCents(statement.bookBalance),
      adjustedBookBalance: toCents(statement.adjustedBookBalance),
      adjustedBankBalance: toCents(statement.adjustedBankBalance),
      difference: toCents(statement.difference),
      status: statement.isBalanced ? 'completed' : 'failed',
      outstandingEntries: statement.outstandingEntries,
      ...(await countLines(db, seen.bank_account_id, statement)),
      notes: seen.notes || null,
      createdBy: author.userId,
      createdAt: now,
    })
    .returning()
  if (!row) throw new Error('the new record is not visible')
  // The insert returns only the record's own columns, so the account name comes from the statement
  // instead of a second query.
  const kept = toRecord(row, statement.bankAccountName)
  const { bank_balance, book_balance, difference } = kept
  await logAct(db, { action: 'create', ...subjectOf(kept), newValues: { bank_balance, book_balance, difference } })
  return kept
}

const subjectOf = ({ id, bank_account_name, period_start, period_end }: ReconciliationRecord) => ({
  entityType: 'reconciliation' as const,
  entityId: id,
  entityDescription: `${bank_account_name} ${period_start} 至 ${period_end}`,
})

/**
 * Compares in cents, so '70' and '70.00' are the same. A blank seen value counts as 0.
 */
const isSame = (seen: string, own: string): boolean => toCents(seen || '0') === toCents(own)

/** Of the period alone. A line whose voucher is dated after it still waits for one, as in the statement. */
async function countLines(db: Db, bankAccountId: string, statement: ReconciliationStatement) {
  const { reconciliationStartDate: start, reconciliationEndDate: end, outstandingEntries: outstanding } = statement
  const lines = [outstanding.bankRecordedCompanyNot, outstanding.bankPaidCompanyNot].flatMap(
    (group) => group.transactions,
  )
  // The outstanding groups can hold lines from before the period that are still waiting. They are
  // dropped here, because the total below starts at the same day and the subtraction would
  // otherwise come out too low.
  const unmatchedTransactions = lines.filter(({ transaction_date }) => transaction_date >= start).length
  // Ignored lines are left out of the total. With two lines in November, one of them outstanding,
  // the result is 2 - 1 = 1 matched and 1 unmatched.
  const [all] = await db
    .select({ lines: count() })
    .from(bankTransactions)
    .where(
      and(
        eq(bankTransactions.bankAccountId, bankAccountId),
        ne(bankTransactions.status, 'ignored'),
        gte(bankTransactions.transactionDate, start),
        lte(bankTransactions.transactionDate, end),
      ),
    )
  return { matchedTransactions: (all?.lines ?? 0) - unmatchedTransactions, unmatchedTransactions }
}

export async function removeRecord(db: Db, id: string): Promise<void> {
  // Read before the delete: an unknown id is refused here, and the log entry needs the account
  // name and period, which are gone from the table afterwards.
  const record = await readRecord(db, id)
  await db.delete(reconciliationRecords).where(eq(reconciliationRecords.id, record.id))
  await logAct(db, { action: 'delete', ...subjectOf(record) })
}
