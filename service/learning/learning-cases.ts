/*
 * Keeps the learning case of a voucher in step with the books. Posting writes a summary of the
 * description and the accounts on both sides, with known names hidden; unposting, or posting a
 * reversal, disables the case instead. Both handlers use the database handle that the event brings
 * along.
 */
import { and, asc, eq, ne, sql } from 'drizzle-orm'
import { voucherPosted, voucherUnposted } from '../bookkeeping/index.ts'
import { accounts, voucherLines, vouchers } from '../bookkeeping/tables.ts'
import type { Db } from '../core/database/database.ts'
import { whenever } from '../core/events.ts'
import { newId } from '../core/ids.ts'
import { workspaces } from '../core/tables.ts'
import { anonymise } from './anonymise.ts'
import { learningCases } from './tables.ts'

/** An opening balance names every account there is; a case needs no more than its beginning. */
const longestSummary = 1000

whenever(voucherPosted, async (db, { workspaceId, entryId, now }) => {
  const [voucher] = await db.select().from(vouchers).where(eq(vouchers.id, entryId))
  // A transfer of profit follows from the books: nobody learns to write one.
  if (!voucher || voucher.voucherType === 'closing') return
  // What has been taken back is no example, and neither is the taking back.
  if (voucher.reversesEntryId) return disableCase(db, voucher.reversesEntryId)
  // The switches are read only after the reversal was dealt with, so a company that has turned
  // them off still gets its reversed cases disabled.
  const [company] = await db.select().from(workspaces).where(eq(workspaces.id, workspaceId))
  if (!company?.aiFeaturesEnabled || !company.embeddingEnabled) return
  const summary = await summaryOf(db, workspaceId, entryId, voucher.description)
  // A voucher posted again meets its old row, which takes the new summary and becomes active. The
  // embedding is emptied because it belonged to the old text. A redacted row fails `setWhere` and
  // stays as it was.
  await db
    .insert(learningCases)
    .values({
      workspaceId,
      id: newId(now.getTime()),
      entryId,
      summary,
      sourceAction: 'journal_posted',
      lifecycleState: 'active',
      createdAt: now,
    })
    .onConflictDoUpdate({
      target: [learningCases.workspaceId, learningCases.entryId],
      set: { summary, lifecycleState: 'active', embedding: null, embeddingModel: null },
      setWhere: ne(learningCases.lifecycleState, 'redacted'),
    })
})

whenever(voucherUnposted, (db, { entryId }) => disableCase(db, entryId))

/**
 * Touches active rows only: a redacted case keeps its state, and a voucher without a case changes
 * nothing.
 */
const disableCase = (db: Db, entryId: string) =>
  db
    .update(learningCases)
    .set({ lifecycleState: 'disabled' })
    .where(and(eq(learningCases.entryId, entryId), eq(learningCases.lifecycleState, 'active')))

async function summaryOf(db: Db, workspaceId: string, entryId: string, description: string): Promise<string> {
  const lines = await db
    .select({ code: accounts.code, name: accounts.name, debit: voucherLines.debit })
    .from(voucherLines)
    .innerJoin(accounts, eq(accounts.id, voucherLines.accountId))
    .where(eq(voucherLines.entryId, entryId))
    .orderBy(asc(voucherLines.lineOrder))
  // Account names are searched along with the description, since an account may be named after a
  // partner.
  const names = await namesIn(db, workspaceId, [description, ...lines.map(({ name }) => name)].join('\n'))
  const side = (isDebit: boolean) => {
    // The code is put in front after anonymising, or its digits would be hidden as well.
    const named = lines
      .filter(({ debit }) => debit > 0n === isDebit)
      .map(({ code, name }) => `${code} ${anonymise(name, names)}`)
    return [...new Set(named)].join('、')
  }
  // Cut last: a name cut in half beforehand would no longer be recognised.
  return `${anonymise(description, names)}；借：${side(true)}；贷：${side(false)}`.slice(0, longestSummary)
}

/** Everybody whom the company knows and the text names. */
async function namesIn(db: Db, workspaceId: string, text: string): Promise<string[]> {
  // Names that are null or a single character drop out at `length(name) > 1`.
  const { rows } = await db.execute<{ name: string }>(sql`
    select distinct name from (
      select unnest(array[name, contact_person]) as name from partners where workspace_id = ${workspaceId}
      union all
      select unnest(array[name, legal_name, legal_representative, contact_person]) from workspaces
      where id = ${workspaceId}
      union all
      select person.name from workspace_members member join users person on person.id = member.user_id
      where member.workspace_id = ${workspaceId}
    ) known
    where length(name) > 1 and strpos(lower(${text}), lower(name)) > 0`)
  return rows.map(({ name }) => name)
}
