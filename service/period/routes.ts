/*
 * Answers the calls on accounting periods and on their closing. The handlers run no query
 * themselves: they take what the domain functions need from the request, call them, and shape the
 * result. Rows of periods leave through toPeriod, while the closing and reopening moves learn
 * through moverOf who acts.
 */
import { type AccountingPeriod, accountingPeriodsApi, closingApi } from '#domain/period/api.ts'
import { type PeriodType, quarterOf } from '#domain/period/periods.ts'
import type { SignedIn } from '../core/access/access.ts'
import { fields } from '../core/fields.ts'
import { serve } from '../core/http/serve.ts'
import type { Service } from '../core/service.ts'
import { nameOfPeriod, type PeriodRow, readCalendar } from './calendar.ts'
import { closePeriod, type Mover, reopenPeriod, reopenPeriodsFrom } from './move.ts'
import { preflight, sayNoneNeeded, visitTask } from './tasks.ts'
import { periodToClose } from './to-close.ts'
import { foundYears } from './year.ts'

const toPeriod: (row: PeriodRow) => AccountingPeriod = fields(
  'id workspace_id period_type year month quarter start_date end_date status closed_at closed_by',
).toPayload

/**
 * The moves get the service's own clock, not the moment `now` that other handlers pass on.
 */
const moverOf = ({ user, service }: { user: SignedIn; service: Service }): Mover => ({
  userId: user.id,
  clock: service.now,
})

/**
 * The order is used for sorting: a type missing here would get -1 from indexOf and come before the
 * months.
 */
const lengths: readonly PeriodType[] = ['month', 'quarter', 'year']

/** The smallest comes first, for it says whether the books of the month are open. */
const aroundMonth = (periods: readonly PeriodRow[], month: number): PeriodRow[] =>
  periods
    .filter((period) => (period.month ?? month) === month && (period.quarter ?? quarterOf(month)) === quarterOf(month))
    .sort((one, other) => lengths.indexOf(one.periodType) - lengths.indexOf(other.periodType))

export const periodRoutes = serve(accountingPeriodsApi, {
  list: async ({ db, query, now }) => {
    const { periods, seen } = await readCalendar(db, now)
    // A null month or quarter counts as a match, so year 2025 with month 5 gives May, the second
    // quarter and the year, in that order. The limit must cut last: with 1, May alone is left.
    return (query.month ? aroundMonth(seen, query.month) : periods)
      .filter(({ year, status }) => (!query.year || year === query.year) && (!query.status || status === query.status))
      .slice(0, query.limit)
      .map(toPeriod)
  },
  createYear: async ({ db, member, body, now, record }) => {
    // Of the periods sent only their years count: twelve months of 2025 ask for 2025 once.
    const years = [...new Set(body.periods.map(({ year }) => year))]
    const created = await foundYears(db, member.workspaceId, years, now)
    if (created.length === 0) record({ action: 'create', entityType: 'period', affectedRows: 0 })
    return created.map(toPeriod)
  },
  close: async ({ db, body, ...caller }) => {
    await closePeriod(db, body.p_period_id, moverOf(caller))
    return { success: true }
  },
  reopen: async ({ db, body, ...caller }) => {
    const reopened = await reopenPeriod(db, body.p_period_id, moverOf(caller))
    return { success: true, reopened: reopened.map(nameOfPeriod) }
  },
  reopenFrom: async ({ db, body, record, ...caller }) => {
    const { from, reopenedIds } = await reopenPeriodsFrom(db, body.p_from_period_id, moverOf(caller))
    // Comes after the move, whose result gives the first period and the count.
    record({
      action: 'reopen',
      entityType: 'period',
      entityId: from.id,
      entityDescription: `${from.startDate} 起的会计期间`,
      affectedRows: reopenedIds.length,
    })
    return { success: true, reopened_count: reopenedIds.length, reopened_ids: reopenedIds }
  },
})

export const closingRoutes = serve(closingApi, {
  preflight: async ({ db, query, now }) => {
    const calendar = await readCalendar(db, now)
    const asked = calendar.seen.find(({ id }) => id === query.period_id)
    // An id that is missing, unknown or not open falls back to the period whose turn it is, so the
    // answer may be about another period than the one asked for.
    const period = asked?.status === 'open' ? asked : await periodToClose(db, now, calendar)
    // Without this, an empty list of checks could be read as nothing standing in the way.
    if (!period) return { period: null, checks: [], canClose: false, tasks: [] }
    return { period: toPeriod(period), ...(await preflight(db, period, now)) }
  },
  visitTask: async ({ db, member: { workspaceId }, user, params: { id }, body, now }) => ({
    id: await visitTask(db, { workspaceId, userId: user.id }, { id, periodId: body.period_id }, now),
  }),
  sayNoneNeeded: async ({ db, member: { workspaceId }, user, params: { id }, body, now }) => {
    const { period_id: periodId, is_none_needed: isNoneNeeded } = body
    return { id: await sayNoneNeeded(db, { workspaceId, userId: user.id }, { id, periodId, isNoneNeeded }, now) }
  },
})
