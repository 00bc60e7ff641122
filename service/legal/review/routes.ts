/*
 * Answers requests on reviews and on the comparison of two contracts. Confirming and removing
 * follow the same path: find the review as the reader may see it, check the right to decide,
 * write, then log the act. A confirmation can happen only once, and what people settled in it is
 * passed on for learning. A comparison doesn't read files again but uses the clauses stored when
 * the originals were reviewed.
 */
import { and, asc, eq, isNull } from 'drizzle-orm'
import { contractComparisonsApi, contractReviewsApi } from '#domain/legal/review/api.ts'
import type { RiskItem } from '#domain/legal/review/records.ts'
import type { Member } from '../../core/access/access.ts'
import { denied } from '../../core/access/access.ts'
import { logAct } from '../../core/audit/audit.ts'
import type { Db } from '../../core/database/database.ts'
import { findFile, unlinkFiles } from '../../core/files/files.ts'
import { apart, serve } from '../../core/http/serve.ts'
import { whoseOf } from '../../core/http/whose.ts'
import { changedMeanwhile, refuse } from '../../core/refusal.ts'
import { learnFrom } from '../../learning/index.ts'
import { findContract } from '../contracts/find.ts'
import { compareContracts } from './compare.ts'
import { playbooks } from './judging/playbooks.ts'
import { lessonOf } from './lesson.ts'
import { findReview, forgetClauses, listReviews, mayDecide, reviewedFiles, toReview } from './reviews.ts'
import { contractClauses, contractReviews } from './tables.ts'

const reviewRoutes = serve(contractReviewsApi, {
  list: ({ db, query, user, member }) => listReviews(db, { user, member }, query),
  playbooks: () => ({ playbooks: playbooks.map(({ id, name }) => ({ id, name })) }),
  one: async ({ db, params, user, member }) =>
    toReview(await findReview(db, { user, member }, params.id), { user, member }),
  confirm: async ({ db, params, body, user, member, now }) => {
    const reader = { user, member }
    // Comes before the check of the right, so a review that the reader can't see is answered as
    // not found and not as forbidden.
    const review = await findReview(db, reader, params.id)
    if (!mayDecide(reader, review)) throw denied('PERMISSION_NOT_GRANTED')
    if (review.status !== 'done') throw refuse(409, 'REVIEW_NOT_DONE', '审查还没有完成，不能确认')
    // Changes go into a copy, and nothing is written until every override has been checked: one
    // that doesn't fit refuses the whole request.
    const riskItems: RiskItem[] = [...review.riskItems]
    for (const { index, clause_type, new_level: level } of body.overrides) {
      const item = riskItems[index]
      // The index alone could hit another item if the client shows an old result, so the kind of
      // clause must match too. An index outside the list gives no item and is refused in the same
      // way.
      if (item?.clause_type !== clause_type) throw changedMeanwhile('审查结果已变化，请刷新后重新调整')
      riskItems[index] = { ...item, level }
    }
    // Counted anew from the final levels: red, yellow and green with the red one set to green
    // leaves 1.
    const riskCount = riskItems.filter(({ level }) => level !== 'green').length
    // The condition on confirmedAt lets the database decide between simultaneous requests. The
    // first gets its row back; the others update nothing and are refused below. A check before the
    // update would leave a gap between the two.
    const [confirmed] = await db
      .update(contractReviews)
      .set({ riskItems, riskCount, confirmedAt: now, confirmedBy: user.id })
      .where(and(eq(contractReviews.id, review.id), isNull(contractReviews.confirmedAt)))
      .returning()
    if (!confirmed) throw changedMeanwhile('这份审查已经确认过，请刷新后查看')
    await logAct(db, {
      action: 'confirm',
      entityType: 'contract_review',
      entityId: review.id,
      entityDescription: review.fileName,
      metadata: { changed_levels: body.overrides.length },
    })
    // The lesson is drawn from the row just written, so it holds the levels that people have set.
    await learnFrom(db, { action: 'contract_review_confirmed', recordId: review.id, text: lessonOf(confirmed) })
    return toReview(confirmed, reader)
  },
  remove: async ({ db, params, user, member }) => {
    const reader = { user, member }
    const review = await findReview(db, reader, params.id)
    if (!mayDecide(reader, review)) throw denied('PERMISSION_NOT_GRANTED')
    // The row has to go first: clauses are kept as long as any review with their digest exists,
    // and this one would still count.
    await db.delete(contractReviews).where(eq(contractReviews.id, review.id))
    await unlinkFiles(db, reviewedFiles, review.id)
    await forgetClauses(db, review.digest)
    await logAct(db, {
      action: 'delete',
      entityType: 'contract_review',
      entityId: review.id,
      entityDescription: review.fileName,
    })
    return { success: true }
  },
})

/** Of the contract's original, whoever had it read. */
async function clausesOf(db: Db, member: Member, contractId: string) {
  // Looks the contract up for this member first, so its clauses are subject to the same access. A
  // contract without a file gives an empty list.
  const { fileUrl } = await findContract(db, member, contractId)
  const file = fileUrl ? await findFile(db, fileUrl) : undefined
  return file
    ? db
        .select({
          clauseType: contractClauses.clauseType,
          place: contractClauses.place,
          content: contractClauses.content,
        })
        .from(contractClauses)
        .where(eq(contractClauses.digest, file.sha256))
        .orderBy(asc(contractClauses.position))
    : []
}

const comparisonRoutes = serve(contractComparisonsApi, {
  compare: apart(async ({ transact, body, member, user, http }) => {
    // Only the reading happens in a transaction. The comparison runs after it has ended, so none
    // is held open meanwhile.
    const contracts = await transact(
      async (db) =>
        [await clausesOf(db, member, body.contract_a_id), await clausesOf(db, member, body.contract_b_id)] as const,
    )
    // One contract without clauses is enough to refuse, since everything in the other would look
    // like a difference.
    if (contracts.some(({ length }) => length === 0)) {
      // The client knows this case by these English words.
      throw refuse(400, 'CONTRACT_CLAUSES_NOT_EXTRACTED', '合同还没有可比对的条款，请先审查合同文件（no clause data）')
    }
    const comparison_result = await compareContracts(contracts, whoseOf({ http, user, member }))
    // No result means that the two differ in too many clauses, which the client learns as a
    // refusal and not as an empty comparison.
    if (!comparison_result) throw refuse(422, 'CONTRACTS_TOO_DIFFERENT', '两份合同不同的条款过多，无法逐条比对')
    return { comparison_result }
  }),
})

export const contractReviewRoutes = [...reviewRoutes, ...comparisonRoutes]
