import { and, desc, eq, inArray } from 'drizzle-orm'
import { returnPeriodOf } from '#domain/tax/calendar/due.ts'
import { returnKinds, returnTypes } from '#domain/tax/returns/kinds.ts'
import { whenever } from '../../core/events.ts'
import { filingTicked } from '../calendar/tasks.ts'
import { taxFilingForms } from '../tables.ts'

/**
 * Whoever ticks a filing off has made it, so the period's confirmed return has gone to the authority. Of several, the
 * last one is what was filed.
 */
whenever(filingTicked, async (db, { rule, period, isDone }) => {
  const { year, kind, number } = returnPeriodOf(period)
  const types = returnTypes.filter((type) => returnKinds[type].filing === rule && returnKinds[type].period === kind)
  if (types.length === 0) return
  const { id, formType, fiscalYear, periodNumber, status, confirmedAt } = taxFilingForms
  const isIn = (state: 'confirmed' | 'filed') =>
    and(inArray(formType, types), eq(fiscalYear, year), eq(periodNumber, number), eq(status, state))
  if (!isDone) {
    await db.update(taxFilingForms).set({ status: 'confirmed' }).where(isIn('filed'))
    return
  }
  const [last] = await db
    .select({ id })
    .from(taxFilingForms)
    .where(isIn('confirmed'))
    .orderBy(desc(confirmedAt))
    .limit(1)
  if (last) await db.update(taxFilingForms).set({ status: 'filed' }).where(eq(id, last.id))
})
