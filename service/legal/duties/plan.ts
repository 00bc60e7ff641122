/*
 * Brings a contract's stored payments in line with the plan that was saved with it. keepPlan
 * matches plan nodes to rows by id, deletes the rows that were left out, writes the others and
 * announces those that are new or due on another day. The rows are locked at the start, so the
 * whole run belongs in one transaction. The check for confirmed evidence has to come before the
 * first deletion.
 */
import { and, asc, eq, inArray, sql } from 'drizzle-orm'
import type { PaymentNode } from '#domain/legal/contracts/obligations.ts'
import { toCents } from '#domain/money.ts'
import type { Db } from '../../core/database/database.ts'
import { type AnswerTo, announce, happening } from '../../core/events.ts'
import { newId } from '../../core/ids.ts'
import { refuse } from '../../core/refusal.ts'
import type { contractSaved, StoredContract } from '../contracts/happenings.ts'
import { contractEvidenceLinks, contractObligations } from './tables.ts'

type DutyRow = typeof contractObligations.$inferSelect

/** Payments of a contract are new, or due on another day. */
export const paymentsMoved = happening<{ contract: StoredContract; ids: readonly string[]; now: Date }>()

export const takeOnPlan: AnswerTo<typeof contractSaved> = async (db, { contract, paymentPlan, now }) => {
  // Without a plan the payments stay as they are. An empty plan is something else: it removes all
  // that are shown, unless evidence forbids it.
  if (paymentPlan) await keepPlan(db, contract, paymentPlan, now)
}

/** Makes these the duties of a contract. What somebody has proved already neither goes nor changes sides. */
async function keepPlan(db: Db, contract: StoredContract, plan: readonly PaymentNode[], now: Date): Promise<void> {
  // Locking in the order of ids makes two saves of the same contract wait for each other instead
  // of blocking one another halfway.
  const known = await db
    .select()
    .from(contractObligations)
    .where(eq(contractObligations.contractId, contract.id))
    .orderBy(asc(contractObligations.id))
    .for('update')
  // Those that an early end has put off aren't shown, so a plan can't name them.
  const isShown = ({ dueDate }: DutyRow) => !contract.terminatedOn || dueDate <= contract.terminatedOn
  const byId = new Map(known.map((duty) => [duty.id, duty]))
  // Ids that aren't among this contract's rows are passed over, and toRow gives such nodes a new
  // id. So a plan can't change another contract's payment.
  const nodeOf = new Map(plan.flatMap((node) => (node.id && byId.has(node.id) ? [[node.id, node] as const] : [])))
  const gone = known.filter((duty) => isShown(duty) && !nodeOf.has(duty.id))
  // A payment that the plan doesn't name is compared with its own direction, so it doesn't count
  // as turned.
  const turned = known.filter((duty) => duty.direction !== (nodeOf.get(duty.id)?.direction ?? duty.direction))
  await checkUnproved(db, [...gone, ...turned])
  if (gone.length > 0) await db.delete(contractObligations).where(inArray(contractObligations.id, gone.map(idOf)))

  // Payments due after an early end go behind the plan: with three nodes, the first hidden one
  // gets number 4.
  const hidden = known.filter((duty) => !gone.includes(duty) && !nodeOf.has(duty.id))
  const rows = [
    ...plan.map((node, place) => toRow(contract, node, { place, now, known: byId.get(node.id ?? '') })),
    ...hidden.map((duty, place) => ({ ...duty, sequenceNo: plan.length + place + 1 })),
  ]
  // With nothing left there is nothing to number or announce; the deletions have already been
  // made.
  if (rows.length === 0) return
  // Out of the way first: two that change places would clash.
  await db
    .update(contractObligations)
    .set({ sequenceNo: sql`-sequence_no` })
    .where(eq(contractObligations.contractId, contract.id))
  // Rows with a known id are updated, the others inserted. Columns missing from the set list, such
  // as resolution and createdAt, keep their stored values, so a new plan doesn't undo what
  // somebody has decided.
  await db
    .insert(contractObligations)
    .values(rows)
    .onConflictDoUpdate({
      target: [contractObligations.workspaceId, contractObligations.id],
      set: {
        sequenceNo: sql`excluded.sequence_no`,
        title: sql`excluded.title`,
        direction: sql`excluded.direction`,
        plannedAmount: sql`excluded.planned_amount`,
        percentage: sql`excluded.percentage`,
        dueDate: sql`excluded.due_date`,
        terms: sql`excluded.terms`,
      },
    })
  // byId still holds the dates from before the write. A new row isn't in it, so its date is
  // compared with undefined and counts as moved; hidden rows keep their date and don't.
  const moved = rows.filter(({ id, dueDate }) => byId.get(id)?.dueDate !== dueDate)
  if (moved.length > 0) await announce(db, paymentsMoved, { contract, ids: moved.map(({ id }) => id), now })
}

const idOf = ({ id }: DutyRow): string => id

/**
 * Id, creation time and, where the node brings none, the terms come from the known row.
 */
const toRow = (
  { workspaceId, id: contractId }: StoredContract,
  node: PaymentNode,
  { place, now, known }: { place: number; now: Date; known: DutyRow | undefined },
) => ({
  workspaceId,
  id: known?.id ?? newId(now.getTime()),
  contractId,
  sequenceNo: place + 1,
  title: node.label,
  direction: node.direction,
  plannedAmount: toCents(node.amount),
  percentage: node.percentage ?? null,
  dueDate: node.expectedDate,
  terms: node.terms ?? known?.terms ?? null,
  createdAt: known?.createdAt ?? now,
})

/**
 * One confirmed link on any of these payments refuses the whole save; links with another status
 * don't stand in the way.
 */
async function checkUnproved(db: Db, duties: readonly DutyRow[]): Promise<void> {
  if (duties.length === 0) return
  const isConfirmed = eq(contractEvidenceLinks.status, 'confirmed')
  const ofThese = inArray(contractEvidenceLinks.obligationId, duties.map(idOf))
  const [link] = await db.select().from(contractEvidenceLinks).where(and(ofThese, isConfirmed)).limit(1)
  if (!link) return
  const title = duties.find(({ id }) => id === link.obligationId)?.title
  throw refuse(409, 'CONTRACT_PAYMENT_PROVED', `付款节点“${title}”已有关联证据，不能删除或改变收付方向，请先撤销关联`)
}
