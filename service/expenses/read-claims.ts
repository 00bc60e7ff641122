/*
 * Reads claims with their items and approvals and shapes the rows into what the API returns. Who
 * may see a claim is a condition inside the query, so lists, totals and single claims follow one
 * rule. The right to decide is prepared once for a viewer and then asked for each claim. Items and
 * approvals are read by the claim's id alone, so the right to see the claim must be settled
 * before, as readClaim does through findClaim.
 */
import { and, asc, desc, eq, type SQL } from 'drizzle-orm'
import type {
  ExpenseApprovalRecord,
  ExpenseClaim,
  ExpenseClaimDetail,
  ExpenseClaimItem,
  expenseClaimsApi,
} from '#domain/expenses/api.ts'
import { formatClaimAmount } from '#domain/expenses/claim.ts'
import { ExpenseClaimStatusLabels } from '#domain/expenses/statuses.ts'
import { toDecimal } from '#domain/money.ts'
import { can, type Member } from '../core/access/access.ts'
import { fields } from '../core/fields.ts'
import type { CallOf } from '../core/http/serve.ts'
import { addressNow, namedPerson, nameOnPapers } from '../core/named-people.ts'
import { changedMeanwhile, existingId, notFound, type Refusal } from '../core/refusal.ts'
import { categoryName } from './categories.ts'
import { expenseApprovals, expenseClaims, expenseItems } from './tables.ts'
import { decisionsOf, type Viewer } from './who-decides.ts'

export type ClaimRow = typeof expenseClaims.$inferSelect

/**
 * Either right opens everybody's claims. Whoever has neither sees just the claims they created.
 */
const seesAll = (member: Member): boolean => can(member, 'expense:approve') || can(member, 'entries:view')

/** Of all claims, those that somebody may see. */
export const visibleTo = ({ user, member }: Pick<Viewer, 'user' | 'member'>): SQL | undefined =>
  seesAll(member) ? undefined : eq(expenseClaims.createdBy, user.id)

/**
 * Shared by claims and approval records, so both name people in the same way. The queries that
 * select it join namedPerson, on the creator or on whoever acted.
 */
const applicant = { name: nameOnPapers, email: addressNow }

/**
 * The creator is left out here, because toClaim sends it under another name, as applicant_id.
 */
const claimFields = fields(
  'id claim_number title description department total_amount currency status reject_reason',
  'journal_entry_id created_at submitted_at approved_at reimbursed_at',
)

const toClaim = (
  { claim, applicant }: { claim: ClaimRow; applicant: { name: string | null; email: string | null } },
  canDecide: boolean,
): ExpenseClaim => ({
  ...claimFields.toPayload(claim),
  applicant_id: claim.createdBy,
  applicant_name: applicant.name,
  applicant_email: applicant.email,
  can_decide: canDecide,
})

export const amountOf = ({ totalAmount, currency }: ClaimRow): string =>
  formatClaimAmount(toDecimal(totalAmount), currency)

/** Somebody else was faster, or the screen is out of date. */
export function standsElsewhere({ claimNumber, status }: Pick<ClaimRow, 'claimNumber' | 'status'>): Refusal {
  const label = ExpenseClaimStatusLabels[status]
  return changedMeanwhile(`报销单 ${claimNumber} 当前为“${label}”，请刷新后再操作`, {
    status_now: status,
  })
}

/**
 * The extra flag has no counterpart in the API's query under that name; the route derives it from
 * own.
 */
type Filter = CallOf<typeof expenseClaimsApi.list>['query'] & { isOwn?: boolean }

export async function listClaims(
  viewer: Viewer,
  { status, limit, offset, isOwn = false }: Filter,
): Promise<{ claims: ExpenseClaim[]; total: number }> {
  const { db, user } = viewer
  // Undefined parts drop out of the condition, so somebody who sees all and filters by nothing
  // gets every claim. Asking for one's own claims only narrows what visibleTo allows and can't
  // widen it.
  const wanted = and(
    visibleTo(viewer),
    isOwn ? eq(expenseClaims.createdBy, user.id) : undefined,
    status ? eq(expenseClaims.status, status) : undefined,
  )
  // Limit and offset need a fixed order to cut the list into pages without repeats, and the id is
  // unique within a workspace.
  const rows = await db
    .select({ claim: expenseClaims, applicant })
    .from(expenseClaims)
    .innerJoin(namedPerson, eq(namedPerson.id, expenseClaims.createdBy))
    .where(wanted)
    .orderBy(desc(expenseClaims.id))
    .limit(limit)
    .offset(offset)
  const mayDecide = await decisionsOf(viewer)
  // The total uses the same condition without limit and offset. A page of 20 out of 45 matches
  // therefore still reports 45.
  return {
    claims: rows.map((row) => toClaim(row, mayDecide(row.claim))),
    total: await db.$count(expenseClaims, wanted),
  }
}

/** Somebody else's claim is answered like one that doesn't exist. */
export async function findClaim(viewer: Viewer, id: string) {
  // Visibility is part of the lookup and not a check afterwards, so a hidden claim and an unknown
  // one both end without a row and with the same refusal.
  const [found] = await viewer.db
    .select({ claim: expenseClaims, applicant })
    .from(expenseClaims)
    .innerJoin(namedPerson, eq(namedPerson.id, expenseClaims.createdBy))
    .where(and(eq(expenseClaims.id, existingId(id, '报销单')), visibleTo(viewer)))
  if (!found) throw notFound('报销单')
  return found
}

export async function readClaim(viewer: Viewer, id: string): Promise<ExpenseClaimDetail> {
  // This has to come first: it throws for a claim that the viewer may not see, before any of its
  // items or approvals are read.
  const found = await findClaim(viewer, id)
  const mayDecide = await decisionsOf(viewer)
  return {
    ...toClaim(found, mayDecide(found.claim)),
    items: await readItems(viewer, id),
    approval_records: await readApprovals(viewer, id),
  }
}

const itemFields = fields('id category_id expense_date amount description invoice_number attachment_urls')

/**
 * Takes just the database from the viewer and so checks no rights. The order by position is also
 * the order in which payClaim hands the items on to the voucher's lines.
 */
export async function readItems({ db }: Pick<Viewer, 'db'>, claimId: string): Promise<ExpenseClaimItem[]> {
  const rows = await db
    .select({ item: expenseItems, categoryName })
    .from(expenseItems)
    .where(eq(expenseItems.claimId, claimId))
    .orderBy(asc(expenseItems.position))
  // Columns that are null become undefined, which JSON leaves out. A stored confidence of 0 is
  // kept, since only null and undefined are replaced.
  return rows.map(({ item, categoryName }) => ({
    ...itemFields.toPayload(item),
    category_name: categoryName,
    invoice_metadata: item.invoiceMetadata ?? undefined,
    ai_suggested_category_id: item.aiSuggestedCategoryId ?? undefined,
    ai_confidence: item.aiConfidence ?? undefined,
    ai_reasoning: item.aiReasoning ?? undefined,
  }))
}

/**
 * Gives the whole history in order of id, including the comments that reopenClaim adds when a
 * payment is reversed.
 */
async function readApprovals({ db }: Viewer, claimId: string): Promise<ExpenseApprovalRecord[]> {
  const rows = await db
    .select({ record: expenseApprovals, ...applicant })
    .from(expenseApprovals)
    .innerJoin(namedPerson, eq(namedPerson.id, expenseApprovals.userId))
    .where(eq(expenseApprovals.claimId, claimId))
    .orderBy(asc(expenseApprovals.id))
  return rows.map(({ record, name, email }) => ({
    id: record.id,
    action: record.action,
    approver_name: name,
    approver_email: email,
    comment: record.comment,
    created_at: record.createdAt.toISOString(),
  }))
}
