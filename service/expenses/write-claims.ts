/*
 * Creates, changes, deletes and submits expense claims, together with their lines, linked files
 * and audit entries. Changes to an existing claim go through the conditions of ownDraft inside the
 * statement itself, so only its creator can touch it and only while it is a draft; when no row
 * matches, notOwnDraft finds out why. A single call makes several writes and may throw after some
 * of them, so db should be a transaction that the caller rolls back on an error. Amounts are kept
 * in cents, and the claim's total is always worked out from its lines.
 */
import { and, eq, sql } from 'drizzle-orm'
import type { AuditAction } from '#domain/audit/labels.ts'
import { monthOf } from '#domain/dates.ts'
import type { ExpenseClaimDetail, SeenDraft } from '#domain/expenses/api.ts'
import type { NewExpenseClaim } from '#domain/expenses/inputs.ts'
import { sumOf, toCents, toDecimal } from '#domain/money.ts'
import { isSame } from '#domain/seen.ts'
import { membersWho } from '../core/access/access.ts'
import { type Act, changedValues, logAct, statusChange } from '../core/audit/audit.ts'
import { bookCurrencyOf } from '../core/companies/book-currency.ts'
import { companyDay } from '../core/companies/company-day.ts'
import type { Db } from '../core/database/database.ts'
import { insertRows } from '../core/database/insert-rows.ts'
import { fields } from '../core/fields.ts'
import { fileHolder, linkFiles, unlinkFiles } from '../core/files/files.ts'
import { newId } from '../core/ids.ts'
import { notify } from '../core/news/notify.ts'
import { changedMeanwhile, existingId, type Refusal, refuse } from '../core/refusal.ts'
import { learnFrom } from '../learning/index.ts'
import { checkCategories, checkDays, checkInvoices } from './checks.ts'
import { amountOf, type ClaimRow, findClaim, readClaim, standsElsewhere, visibleTo } from './read-claims.ts'
import { expenseClaimNumbers, expenseClaims, expenseItems } from './tables.ts'
import type { Viewer } from './who-decides.ts'

/** Whoever may see a claim may open its invoices. */
const invoices = fileHolder('expense_claim', async ({ db, user, member, recordId }) => {
  // Filters by visibility in the query, so a claim that the user may not see counts as 0, just
  // like one that doesn't exist.
  const claim = and(eq(expenseClaims.id, recordId), visibleTo({ user, member }))
  return (await db.$count(expenseClaims, claim)) > 0
})

/** Names in the audit log what was done with a claim. */
export const logClaim = (
  db: Db,
  action: AuditAction,
  { id, claimNumber }: Pick<ClaimRow, 'id' | 'claimNumber'>,
  values: Pick<Act, 'oldValues' | 'newValues'>,
): Promise<void> =>
  logAct(db, { action, entityType: 'expense_claim', entityId: id, entityDescription: claimNumber, ...values })

const factsOf = ({ title, description, department, totalAmount, currency, status }: ClaimRow) => ({
  title,
  description,
  department,
  total_amount: toDecimal(totalAmount),
  currency,
  status,
})

/**
 * Counts per company and month in one statement: the first claim of a month inserts 1, each later
 * one meets the conflict and adds 1. Two claims made at once therefore can't get the same number,
 * as the second waits for the row. The fourth claim of March 2025 becomes BX-202503-0004; past
 * 9999 the number simply grows longer. Deleting a claim doesn't give its number back.
 */
async function takeNumber(db: Db, workspaceId: string, now: Date): Promise<string> {
  const month = monthOf(await companyDay(db, now)).replace('-', '')
  const [row] = await db
    .insert(expenseClaimNumbers)
    .values({ workspaceId, month, last: 1 })
    .onConflictDoUpdate({
      target: [expenseClaimNumbers.workspaceId, expenseClaimNumbers.month],
      set: { last: sql`${expenseClaimNumbers.last} + 1` },
    })
    .returning()
  return `BX-${month}-${String(row?.last ?? 1).padStart(4, '0')}`
}

/**
 * The total comes from the lines and is never taken from the input, so the two can't drift apart.
 */
const headOf = ({ title, description, department, items }: NewExpenseClaim) => ({
  title,
  description,
  department,
  totalAmount: sumOf(items.map(({ amount }) => toCents(amount))),
})

const typedFields = fields('category_id expense_date description invoice_number attachment_urls')

/**
 * Only adds lines, each with a fresh id; changeClaim clears the old ones first. The position keeps
 * the order in which they were given. Amount is left out of typedFields because it has to be
 * turned into cents.
 */
async function storeItems({ db, user, member }: Viewer, claimId: string, { items }: NewExpenseClaim): Promise<void> {
  const rows = items.map((item, position) => ({
    workspaceId: member.workspaceId,
    id: newId(),
    claimId,
    position,
    ...typedFields.toRow(item),
    amount: toCents(item.amount),
    invoiceMetadata: item.invoice_metadata ?? null,
    aiSuggestedCategoryId: item.ai_suggested_category_id ?? null,
    aiConfidence: item.ai_confidence ?? null,
    aiReasoning: item.ai_reasoning ?? null,
  }))
  await insertRows(db, expenseItems, rows)
  await linkFiles(
    db,
    { user, member },
    invoices,
    claimId,
    items.flatMap(({ attachment_urls: urls }) => urls),
  )
}

export async function createClaim(viewer: Viewer, wanted: NewExpenseClaim): Promise<ExpenseClaimDetail> {
  const { db, user, member, now } = viewer
  const { workspaceId } = member
  // The checks come before takeNumber and the inserts, so a claim refused for its days or
  // categories uses up no number.
  await checkDays(db, wanted.items, now)
  await checkCategories(db, wanted.items)
  const id = newId(now.getTime())
  const row = {
    workspaceId,
    id,
    ...headOf(wanted),
    currency: await bookCurrencyOf(db),
    claimNumber: await takeNumber(db, workspaceId, now),
    createdBy: user.id,
    createdAt: now,
  }
  const [claim] = await db.insert(expenseClaims).values(row).returning()
  if (!claim) throw new Error('the new claim is not visible')
  await logClaim(db, 'create', claim, { newValues: factsOf(claim) })
  // Follows the insert of the claim, as the lines and file links refer to its id.
  await storeItems(viewer, id, wanted)
  return readClaim(viewer, id)
}

/**
 * The condition for every change by the applicant. Used in the where of an update or delete, it
 * leaves no gap between checking and writing.
 */
const ownDraft = ({ user }: Viewer, id: string) =>
  and(
    eq(expenseClaims.id, existingId(id, '报销单')),
    eq(expenseClaims.createdBy, user.id),
    eq(expenseClaims.status, 'draft'),
  )

/** Why a draft wasn't found: it has gone or moved on, or is somebody else's. */
async function notOwnDraft(viewer: Viewer, id: string): Promise<Refusal> {
  // Runs only after a statement matched nothing. The refusal is returned, not thrown, so that the
  // caller's throw shows where the flow ends.
  const { claim } = await findClaim(viewer, id)
  return claim.createdBy === viewer.user.id
    ? standsElsewhere(claim)
    : refuse(403, 'EXPENSE_CLAIM_NOT_OWN', `报销单 ${claim.claimNumber} 只能由申请人本人提交、修改或删除`)
}

/** What its writer has typed: each save gives the lines new ids. */
const typedIn = ({ title, description, department, items }: SeenDraft) => ({
  title,
  description,
  department,
  items: items.map((item) => ({ ...item, id: null, category_name: null })),
})

export async function changeClaim(
  viewer: Viewer,
  id: string,
  { seen, ...wanted }: NewExpenseClaim & { seen?: SeenDraft | undefined },
): Promise<ExpenseClaimDetail> {
  const { db, now } = viewer
  await checkDays(db, wanted.items, now)
  await checkCategories(db, wanted.items)
  const { claim: before } = await findClaim(viewer, id)
  // Holds the draft so that no other save gets in between reading what is stored and replacing it.
  // If it isn't an own draft, this locks nothing and the update below finds no row either, which
  // leads to the refusal.
  await db.select({ id: expenseClaims.id }).from(expenseClaims).where(ownDraft(viewer, id)).for('update')
  // Must be read before the update and the new lines, or there would be nothing left to compare
  // with.
  const stored = typedIn(await readClaim(viewer, id))
  const [after] = await db.update(expenseClaims).set(headOf(wanted)).where(ownDraft(viewer, id)).returning()
  if (!after) throw await notOwnDraft(viewer, id)
  await logClaim(db, 'update', after, changedValues(factsOf(before), factsOf(after)))
  // Lines are not matched up one by one: all old ones go and the wanted ones are stored anew,
  // which is why typedIn blanks their ids.
  await db.delete(expenseItems).where(eq(expenseItems.claimId, id))
  await storeItems(viewer, id, wanted)
  const claim = await readClaim(viewer, id)
  // Refuses only if the writer started from something else than what was stored and would also
  // change it. Say the writer saw title A and another window saved B: saving C is refused, while
  // saving B passes, since nothing is lost. The new state is read back first so that both sides
  // have the stored form. Without seen there is no such check.
  if (seen && !isSame(typedIn(seen), stored) && !isSame(typedIn(claim), stored)) {
    throw changedMeanwhile(`报销单 ${claim.claim_number} 已在其他窗口修改，请关闭后重新打开再编辑`)
  }
  return claim
}

export async function removeClaim(viewer: Viewer, id: string): Promise<void> {
  // The deleted row comes back from the statement, since the log still needs its number and
  // values. Files are unlinked only once it is certain that the claim was an own draft.
  const [gone] = await viewer.db.delete(expenseClaims).where(ownDraft(viewer, id)).returning()
  if (!gone) throw await notOwnDraft(viewer, id)
  await unlinkFiles(viewer.db, invoices, id)
  await logClaim(viewer.db, 'delete', gone, { oldValues: factsOf(gone) })
}

export async function submitClaim(viewer: Viewer, id: string): Promise<ExpenseClaimDetail> {
  const { db, user, now } = viewer
  // Changing the status within the ownDraft condition means that of two submissions at once only
  // one finds a draft; the other gets a row count of 0 and is refused, so approvers aren't
  // notified twice.
  const submitted = await db
    .update(expenseClaims)
    .set({ status: 'submitted', submittedAt: now })
    .where(ownDraft(viewer, id))
  if (submitted.rowCount === 0) throw await notOwnDraft(viewer, id)
  // Runs when the status is already set, so if it throws, the rollback has to take the submission
  // back too.
  await checkInvoices(db, id)
  // The applicant gets no notice of their own claim, even with the right to approve; for a company
  // of one the list is empty.
  const approvers = (await membersWho(db, 'expense:approve', now)).filter((person) => person !== user.id)
  // Read after the update, so the log and the notice show the new status.
  const { claim, applicant } = await findClaim(viewer, id)
  await logClaim(db, 'submit_review', claim, statusChange('draft', claim.status))
  const notice = {
    type: 'expense_claim_submitted',
    workspaceId: claim.workspaceId,
    title: `报销单 ${claim.claimNumber} 待审批`,
    content: `${applicant.name ?? applicant.email}提交了“${claim.title}”，${amountOf(claim)}。`,
    metadata: { claim_id: id },
  } as const
  await notify(db, approvers, notice, now)
  const detail = await readClaim(viewer, id)
  // The text is the title followed by each line as category and description, such as “出差；交通：地铁”. A
  // line lacking one of the two gives just the other, without the colon.
  await learnFrom(db, { action: 'expense_claim_submitted', recordId: id, text: lessonOf(detail) })
  return detail
}

/** What was claimed, and under which headings. */
const lessonOf = ({ title, items }: ExpenseClaimDetail): string =>
  [title, ...items.map((item) => [item.category_name, item.description].filter(Boolean).join('：'))].join('；')
