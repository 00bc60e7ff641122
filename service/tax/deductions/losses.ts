/*
 * Keeps a company's losses of earlier years and which annual returns have used them up. What is
 * left of a loss is never stored: it is its amount less its rows in `taxLossUses`, worked out on
 * each read. A return being confirmed locks the losses, distributes its deduction over what is
 * open for its year, and replaces the uses of any earlier return of that year. Those uses also
 * keep a loss from being deleted.
 */
import { desc, eq, sql } from 'drizzle-orm'
import { accountingDay, type Day, yearOf } from '#domain/dates.ts'
import { type Cents, sumOf, toCents, toDecimal } from '#domain/money.ts'
import type { TaxLoss, taxLossesApi } from '#domain/tax/deductions/api.ts'
import { isWithinTerm, LossTerms, lossesTakenBy, lossStatus, type OpenLoss } from '#domain/tax/deductions/losses.ts'
import { clashesWith, type Db, isStillUsed } from '../../core/database/database.ts'
import { insertRows } from '../../core/database/insert-rows.ts'
import type { CallOf } from '../../core/http/serve.ts'
import { newId } from '../../core/ids.ts'
import { changedMeanwhile, existingId, notFound, refuse } from '../../core/refusal.ts'
import { mainlandCompany } from '../company.ts'
import { taxFilingForms } from '../tables.ts'
import { taxLosses, taxLossUses } from './tables.ts'

/**
 * `used` is in cents, like the amount: a loss of 100050n with 25000n used is shown as 750.50
 * remaining. The status is judged from that remainder and the day, so it can change without the
 * row being touched.
 */
const toLoss = (loss: typeof taxLosses.$inferSelect, used: Cents, today: Day): TaxLoss => {
  const remaining = loss.amount - used
  return {
    id: loss.id,
    loss_year: loss.lossYear,
    original_amount: toDecimal(loss.amount),
    remaining_amount: toDecimal(remaining),
    expiry_year: loss.expiryYear,
    status: lossStatus({ ...loss, remaining }, today),
    notes: loss.notes,
  }
}

export async function listLosses(db: Db, today: Day): Promise<TaxLoss[]> {
  // Here the uses of all returns count, whatever their year; `lossesBefore` leaves out those of
  // the year it is asked about. The sum arrives as text and becomes a bigint below.
  const used = sql<string>`coalesce((select sum(u.amount) from ${taxLossUses} u where u.loss_id = tax_losses.id), 0)`
  const rows = await db.select({ loss: taxLosses, used }).from(taxLosses).orderBy(desc(taxLosses.lossYear))
  return rows.map(({ loss, used }) => toLoss(loss, BigInt(used), today))
}

export async function createLoss({ db, member, user, body, now, record }: CallOf<typeof taxLossesApi.create>) {
  await mainlandCompany(db)
  const today = accountingDay(now)
  const { loss_year: lossYear, expiry_year: expiryYear } = body
  if (lossYear > yearOf(today)) throw refuse(422, 'VALIDATION_ERROR', '亏损年度不能晚于今年，请重新填写')
  // The expiry year has to match one of the known terms exactly: with a term of five years, a loss
  // of 2021 expires in 2026.
  if (!LossTerms.some(({ years }) => lossYear + years === expiryYear))
    throw refuse(422, 'VALIDATION_ERROR', '到期年度应为亏损年度后的第5年或第10年，请重新选择')
  const values = {
    workspaceId: member.workspaceId,
    id: newId(now.getTime()),
    lossYear,
    amount: toCents(body.original_amount),
    expiryYear,
    notes: body.notes || null,
    createdBy: user.id,
    createdAt: now,
  }
  // The constraint decides whether the year is taken. A look beforehand would let two simultaneous
  // requests both find it free.
  try {
    await db.insert(taxLosses).values(values)
  } catch (error) {
    if (!clashesWith(error, 'tax_losses_year')) throw error
    throw refuse(409, 'TAX_LOSS_EXISTS', `${lossYear}年度的亏损已录入。如需更正，请先删除原记录`)
  }
  // Nothing can have used a loss that has just been inserted, hence zero.
  const loss = toLoss(values, 0n, today)
  record({
    action: 'create',
    entityType: 'tax_loss',
    entityId: values.id,
    entityDescription: `${lossYear}年度亏损`,
    newValues: { original_amount: loss.original_amount, expiry_year: expiryYear },
  })
  return loss
}

export async function removeLoss({
  db,
  params,
  record,
}: CallOf<typeof taxLossesApi.remove>): Promise<{ success: true }> {
  const id = existingId(params.id, '亏损记录')
  // The database itself refuses to delete a loss that a use still points at, and that error is
  // translated below. The refusal for a missing record is thrown in here too and passes through
  // the catch unchanged.
  try {
    const [gone] = await db.delete(taxLosses).where(eq(taxLosses.id, id)).returning()
    if (!gone) throw notFound('亏损记录')
    record({
      action: 'delete',
      entityType: 'tax_loss',
      entityId: id,
      entityDescription: `${gone.lossYear}年度亏损`,
      oldValues: { original_amount: toDecimal(gone.amount), expiry_year: gone.expiryYear },
    })
    return { success: true }
  } catch (error) {
    if (!isStillUsed(error)) throw error
    throw refuse(409, 'TAX_LOSS_IN_USE', '已确认的年度申报表弥补过这笔亏损，不能删除')
  }
}

/** What is left of each loss for a year's return. One of that same year that was confirmed before gives back its part. */
export async function lossesBefore(db: Db, year: number): Promise<OpenLoss[]> {
  // The filter on the sum skips uses by returns of the asked year. If a return of 2026 took 150 of
  // a loss of 200, then 50 remains for 2027 but all 200 for 2026. The left joins keep losses that
  // were never used, for which the sum is taken as zero.
  const { rows } = await db.execute<{
    id: string
    lossYear: number
    expiryYear: number
    amount: string
    remaining: string
  }>(sql`
    select l.id, l.loss_year as "lossYear", l.expiry_year as "expiryYear", l.amount,
      l.amount - coalesce(sum(u.amount) filter (where r.fiscal_year <> ${year}), 0) as remaining
    from ${taxLosses} l
    left join ${taxLossUses} u on u.loss_id = l.id
    left join ${taxFilingForms} r on r.id = u.return_id
    group by l.workspace_id, l.id order by l.loss_year`)
  // Losses that are used up or out of their term for this year drop out; the others stay in order,
  // oldest first.
  return rows
    .map((row) => ({ ...row, amount: BigInt(row.amount), remaining: BigInt(row.remaining) }))
    .filter((loss) => loss.remaining > 0n && isWithinTerm(loss, year))
}

export const openLossesFor = async (db: Db, year: number): Promise<Cents> =>
  sumOf((await lossesBefore(db, year)).map(({ remaining }) => remaining))

interface AnnualReturn {
  workspaceId: string
  id: string
  year: number
  /** By how much earlier losses have lowered its income. */
  losses: Cents
}

/** For the annual return that is being confirmed, which takes the place of any earlier one of its year. */
export async function takeLosses(db: Db, { workspaceId, id, year, losses }: AnnualReturn): Promise<void> {
  // Two returns confirmed at once can't take the same loss.
  await db.execute(sql`select from ${taxLosses} order by id for update`)
  // Has to be read after the lock above, since amounts read before it could be taken by another
  // confirmation in the meantime.
  const uses = lossesTakenBy(await lossesBefore(db, year), year, losses)
  // If less is open than the return deducts, say 50 for a deduction of 51, the sums differ. This
  // stops before the old uses are deleted, so the return never gets only a part.
  if (sumOf(uses.map(({ amount }) => amount)) !== losses)
    throw changedMeanwhile('可弥补的亏损已发生变化，请重新生成年度申报表后再确认')
  // Goes by the year and not by the return's id, so the uses of a replaced return go as well. If
  // they stayed, the same year would be charged against the losses twice.
  await db.execute(sql`
    delete from ${taxLossUses} u using ${taxFilingForms} r where r.id = u.return_id and r.fiscal_year = ${year}`)
  await insertRows(
    db,
    taxLossUses,
    uses.map(({ lossId, amount }) => ({ workspaceId, lossId, returnId: id, amount })),
  )
}
