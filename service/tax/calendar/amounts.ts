import type { Day } from '#domain/dates.ts'
import type { Cents } from '#domain/money.ts'
import type { PermissionCode } from '#domain/permissions.ts'
import { type FilingPeriod, lastDayOf, returnsOf } from '#domain/tax/calendar/due.ts'
import { can, type Member } from '../../core/access/access.ts'
import type { Db } from '../../core/database/database.ts'
import { amountIn, confirmedReturns, isOf } from '../confirmed-returns.ts'

interface FilingTask {
  id: string
  ruleId: string
  period: FilingPeriod
}

/** What is to be paid with filings, by the id of their task, as far as an area knows it. */
export interface FilingAmounts {
  permission: PermissionCode
  find: (db: Db, tasks: readonly FilingTask[]) => Promise<(readonly [id: string, amount: Cents])[]>
}

/** Surcharges aren't in it, as the returns don't have them. */
const returnAmounts: FilingAmounts = {
  permission: 'tax:view',
  find: async (db, tasks) => {
    const returns = tasks.flatMap(({ id, ruleId, period }) => returnsOf(ruleId, period).map((one) => ({ id, ...one })))
    const confirmed = await confirmedReturns(db, returns)
    return confirmed.flatMap((row) =>
      returns.filter((one) => isOf(row, one)).map(({ id }) => [id, amountIn(row.formData, 'tax_due')] as const),
    )
  },
}

/** Of periods that have ended: until then nothing is final. */
export async function amountsOf(
  db: Db,
  tasks: readonly FilingTask[],
  others: readonly FilingAmounts[],
  { member, today }: { member: Member; today: Day },
): Promise<ReadonlyMap<string, Cents>> {
  const ended = tasks.filter(({ period }) => lastDayOf(period) < today)
  const known = [returnAmounts, ...others].filter(({ permission }) => can(member, permission))
  const amounts = await Promise.all(known.map(({ find }) => find(db, ended)))
  return new Map(amounts.flat())
}
