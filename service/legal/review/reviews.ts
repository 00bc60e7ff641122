/*
 * Finds stored reviews for a reader and shapes them for the client. One condition decides what a
 * reader may see, and the single record, the list, its total and the access to files all use it,
 * so they can't disagree. Whether somebody may change a review is a separate question, asked of a
 * row already found. Reviews of contracts' originals are kept out of these readings and reach the
 * contract list by a query of their own.
 */
import { and, desc, eq, inArray, isNull, or, sql } from 'drizzle-orm'
import type { BaselineReview } from '#domain/legal/contracts/records.ts'
import type { ContractReview, ReviewSummary } from '#domain/legal/review/records.ts'
import { can, type Member } from '../../core/access/access.ts'
import type { Db } from '../../core/database/database.ts'
import { fields } from '../../core/fields.ts'
import { fileHolder } from '../../core/files/files.ts'
import { existingId, notFound } from '../../core/refusal.ts'
import { seesTerms } from '../../payroll/index.ts'
import { mayReadContracts } from '../contracts/find.ts'
import { contractClauses, contractReviews } from './tables.ts'

export type StoredReview = typeof contractReviews.$inferSelect

interface Reader {
  user: { id: string }
  member: Member
}

/** Labour contracts name wages; what nobody has read yet may be one. */
const openTo = ({ user, member }: Reader) =>
  and(
    isNull(contractReviews.contractId),
    seesTerms(member) ? undefined : or(eq(contractReviews.mayHoldWages, false), eq(contractReviews.createdBy, user.id)),
  )

/**
 * A review that is hidden from the reader gives the same refusal as one that doesn't exist, so
 * nobody learns of it by trying ids.
 */
export async function findReview(db: Db, reader: Reader, id: string): Promise<StoredReview> {
  const wanted = and(eq(contractReviews.id, existingId(id, '审查记录')), openTo(reader))
  const [review] = await db.select().from(contractReviews).where(wanted)
  if (!review) throw notFound('审查记录')
  return review
}

/** Whoever may see the review may open the file that it was made of. */
export const reviewedFiles = fileHolder('contract_review', async ({ db, recordId, ...reader }) => {
  if (!mayReadContracts(reader.member)) return false
  // Reviews tied to a contract don't count here, as the shared condition wants none, so this
  // holder doesn't open their files.
  return (await db.$count(contractReviews, and(eq(contractReviews.id, recordId), openTo(reader)))) > 0
})

/**
 * Says nothing about reading: callers first find the row under the reader's own condition. Whoever
 * submitted a review may decide on it without the permission.
 */
export const mayDecide = ({ user, member }: Reader, review: Pick<StoredReview, 'createdBy'>): boolean =>
  can(member, 'contracts:review') || review.createdBy === user.id

/**
 * Leaves out null but keeps zero: a risk count of 0 with an unknown confidence becomes just {
 * risk_count: 0 }. The client can thus tell "no risks" from "not counted yet".
 */
const known = <Fields extends object>(fields: Fields) =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== null)) as {
    [Name in keyof Fields]?: NonNullable<Fields[Name]>
  }

/**
 * The list selects only these, without risk items or conversations. What a summary is made from
 * must be named here, as its row type follows these keys.
 */
const summaryColumns = {
  id: contractReviews.id,
  status: contractReviews.status,
  fileName: contractReviews.fileName,
  createdAt: contractReviews.createdAt,
  perspective: contractReviews.perspective,
  riskCount: contractReviews.riskCount,
  aiConfidence: contractReviews.aiConfidence,
  confirmedAt: contractReviews.confirmedAt,
  createdBy: contractReviews.createdBy,
}

const summaryFields = fields('id status file_name created_at perspective confirmed_at')

/**
 * The submitter's id is used to work out can_decide and isn't sent itself.
 */
const toSummary = (row: Pick<StoredReview, keyof typeof summaryColumns>, reader: Reader): ReviewSummary => ({
  ...summaryFields.toPayload(row),
  ...known({ risk_count: row.riskCount, ai_confidence: row.aiConfidence }),
  can_decide: mayDecide(reader, row),
})

export const toReview = (row: StoredReview, reader: Reader): ContractReview => ({
  ...toSummary(row, reader),
  ...known({ contract_type: row.contractType, summary: row.summary, provider: row.provider, error_msg: row.errorMsg }),
  risk_items: row.riskItems,
  missing_clauses: row.missingClauses,
  suggestions: row.suggestions,
  conversation_history: row.conversation,
})

/** The newest first. */
export async function listReviews(db: Db, reader: Reader, { limit, offset }: { limit: number; offset: number }) {
  // The id settles the order of reviews created at the same moment; without it, pages could repeat
  // or skip one.
  const rows = await db
    .select(summaryColumns)
    .from(contractReviews)
    .where(openTo(reader))
    .orderBy(desc(contractReviews.createdAt), desc(contractReviews.id))
    .limit(limit)
    .offset(offset)
  // The total is counted under the same condition as the rows, or it would betray how many reviews
  // are hidden.
  return { reviews: rows.map((row) => toSummary(row, reader)), total: await db.$count(contractReviews, openTo(reader)) }
}

/** The clauses of a file go with the last review that has read it. */
export const forgetClauses = (db: Db, digest: string) =>
  db.delete(contractClauses).where(
    and(
      eq(contractClauses.digest, digest),
      sql`not exists (select 1 from ${contractReviews} review where review.workspace_id = ${contractClauses.workspaceId}
        and review.digest = ${digest})`,
    ),
  )

/** What was found in the originals of contracts, for their list. */
export async function baselineReviews(db: Db, contractIds: readonly string[]): Promise<Map<string, BaselineReview>> {
  // No ids, no query. Nothing here asks who is reading, so callers pass only contracts that the
  // reader may see.
  if (contractIds.length === 0) return new Map()
  const rows = await db
    .select({ id: contractReviews.contractId, status: contractReviews.status, riskCount: contractReviews.riskCount })
    .from(contractReviews)
    .where(inArray(contractReviews.contractId, [...contractIds]))
  // The column may be null, though a row matched by id never is; the check is there for the type.
  // An unknown risk count is left out.
  return new Map(
    rows.flatMap(({ id, status, riskCount }) => (id ? [[id, { status, ...known({ risk_count: riskCount }) }]] : [])),
  )
}
