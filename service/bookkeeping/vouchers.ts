import { and, eq, inArray, sql } from 'drizzle-orm'
import type { z } from 'zod'
import type { JournalEntry, NewJournalEntry } from '#domain/bookkeeping/api.ts'
import {
  creditOf,
  debitOf,
  isBlankEntryLine,
  totalsOf,
  type VoucherSource,
  VoucherStatusBadges,
  type VoucherStep,
  VoucherSteps,
  validateManualEntry,
} from '#domain/bookkeeping/vouchers.ts'
import type { Db } from '../core/database.ts'
import { newId } from '../core/ids.ts'
import { refuse } from '../core/refusal.ts'
import { takeNextNumber } from './numbers.ts'
import { readEntry } from './read-entries.ts'
import { accounts, journalEntries, journalEntryLines } from './tables.ts'

interface Author {
  workspaceId: string
  userId: string
}

/** The one way to make a voucher: always a draft, always balanced to the cent, with the next number of its month. */
export async function writeVoucher(
  db: Db,
  author: Author,
  voucher: z.output<typeof NewJournalEntry>,
  sourceType: VoucherSource,
  now: Date,
): Promise<JournalEntry> {
  const { workspaceId } = author
  const lines = voucher.lines
    .map(({ debit, credit, ...line }) => ({ ...line, debit_amount: debit, credit_amount: credit }))
    .filter((line) => !isBlankEntryLine(line))
  const [problem] = validateManualEntry(voucher.description, lines)
  if (problem)
    throw refuse(
      422,
      `VOUCHER_${problem.code}`,
      problem.message,
      problem.line === undefined ? {} : { line: problem.line },
    )
  await checkAccounts(
    db,
    lines.map((line) => line.account_id),
  )

  const id = newId(now.getTime())
  const totals = totalsOf(lines)
  const entryNumber = await takeNextNumber(db, workspaceId, voucher.date)
  await db.insert(journalEntries).values({
    workspaceId,
    id,
    entryNumber,
    entryDate: voucher.date,
    description: voucher.description,
    status: 'draft',
    sourceType,
    voucherType: voucher.voucher_type,
    attachmentCount: voucher.attachment_count,
    totalDebit: totals.debit,
    totalCredit: totals.credit,
    createdBy: author.userId,
    createdAt: now,
    updatedAt: now,
  })
  await db.insert(journalEntryLines).values(
    lines.map((line, position) => ({
      workspaceId,
      entryId: id,
      lineOrder: position + 1,
      accountId: line.account_id,
      debit: debitOf(line),
      credit: creditOf(line),
      description: line.description || voucher.description,
    })),
  )
  return readEntry(db, id)
}

/** Only active accounts without children take postings. */
async function checkAccounts(db: Db, ids: string[]): Promise<void> {
  const wanted = [...new Set(ids)]
  const found = await db
    .select({
      id: accounts.id,
      title: sql<string>`${accounts.code} || ' ' || ${accounts.name}`,
      isUsable: sql<boolean>`${accounts.isActive} and not exists (select 1 from accounts child
        where child.workspace_id = ${accounts.workspaceId} and child.parent_id = ${accounts.id})`,
    })
    .from(accounts)
    .where(inArray(accounts.id, wanted))
  const forbidden = found.find((account) => !account.isUsable)
  if (forbidden) {
    throw refuse(422, 'JOURNAL_ENTRY_ACCOUNT_FORBIDDEN', `科目“${forbidden.title}”已停用或有下级科目，请改选末级科目`)
  }
  if (found.length < wanted.length) throw refuse(422, 'JOURNAL_ENTRY_ACCOUNT_FORBIDDEN', '所选科目不存在，请重新选择')
}

/** Moves a voucher one step on. Of two people who try at once, one wins and the other learns where it stands. */
export async function moveVoucher(
  db: Db,
  id: string,
  step: VoucherStep,
  userId: string,
  now: Date,
): Promise<JournalEntry> {
  const { from, to } = VoucherSteps[step]
  const marks = {
    submit: { submittedAt: now },
    approve: { approvedBy: userId, approvedAt: now },
    post: { postedBy: userId, postedAt: now },
  }
  const moved = await db
    .update(journalEntries)
    .set({ status: to, updatedAt: now, ...marks[step] })
    .where(and(eq(journalEntries.id, id), eq(journalEntries.status, from)))
  const entry = await readEntry(db, id)
  if (moved.rowCount === 0) {
    const label = VoucherStatusBadges[entry.status].label
    throw refuse(409, 'JOURNAL_ENTRY_STATUS_CHANGED', `凭证 ${entry.entry_number} 当前为“${label}”，请刷新后再操作`)
  }
  return entry
}
