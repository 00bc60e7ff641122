import { inArray } from 'drizzle-orm'
import { liesWithin, reopenedFrom, reopenedWith } from '#domain/period/periods.ts'
import { membersWho } from '../core/access/access.ts'
import { logAct, statusChange } from '../core/audit/audit.ts'
import type { Db } from '../core/database/database.ts'
import { notify } from '../core/news/notify.ts'
import { changedMeanwhile, existingId, notFound, type Refusal, refuse } from '../core/refusal.ts'
import { nameOfPeriod, namesOf, type PeriodRow, readCalendar } from './calendar.ts'
import { failedBlockers } from './checks.ts'
import { holdPeriods } from './hold.ts'
import { accountingPeriods } from './tables.ts'

export interface Mover {
  userId: string
  /** Asked only when the periods are held: vouchers may have been posted while this waited for its turn. */
  clock: () => Date
}

/** The calendar as it stands, while nobody else can change it or write to the books. */
async function holdCalendar(db: Db, clock: Mover['clock']) {
  await holdPeriods(db)
  const now = clock()
  const { periods: all, seen, smallest } = await readCalendar(db, now)
  const find = (id: string): PeriodRow => {
    const period = all.find((row) => row.id === existingId(id, '会计期间'))
    if (!period) throw notFound('会计期间')
    return period
  }
  return {
    now,
    all,
    seen,
    find,
    /** Those that are closed by themselves inside a longer one. */
    partsOf: (period: PeriodRow) => smallest.filter((other) => other !== period && liesWithin(other, period)),
    /** Months that the company doesn't see go along with their quarter. */
    hiddenIn: (period: PeriodRow) =>
      all.filter((row) => !seen.includes(row) && row.status !== 'locked' && liesWithin(row, period)),
  }
}

const standings = { future: '尚未开始', open: '处于开放状态', closed: '已结账', locked: '已锁定' } as const

const standsOtherwise = ({ status }: PeriodRow): Refusal => changedMeanwhile(`该期间${standings[status]}，请刷新后重试`)

const logPeriod = (db: Db, action: 'close' | 'reopen', period: PeriodRow): Promise<void> =>
  logAct(db, {
    action,
    entityType: 'period',
    entityId: period.id,
    entityDescription: nameOfPeriod(period),
    ...statusChange(period.status, action === 'close' ? 'closed' : 'open'),
  })

const idsOf = (periods: readonly PeriodRow[]): string[] => periods.map(({ id }) => id)

const open = (db: Db, periods: readonly PeriodRow[], now: Date) =>
  db
    .update(accountingPeriods)
    .set({ status: 'open', closedAt: null, closedBy: null, updatedAt: now })
    .where(inArray(accountingPeriods.id, idsOf(periods)))

/** A longer period is closed when all that lies in it is. */
export async function closePeriod(db: Db, id: string, { userId, clock }: Mover): Promise<PeriodRow> {
  const { now, find, partsOf, hiddenIn } = await holdCalendar(db, clock)
  const period = find(id)
  if (period.status !== 'open') throw standsOtherwise(period)
  const left = partsOf(period).filter(({ status }) => status === 'open' || status === 'future')
  if (left.length > 0) {
    throw refuse(409, 'PERIOD_HOLDS_OPEN_ONES', `请先结账${nameOfPeriod(period)}内的期间：${namesOf(left)}`)
  }
  const [blocker] = await failedBlockers(db, period, now)
  if (blocker) throw refuse(409, 'PERIOD_NOT_READY', blocker.message, { reason_code: blocker.checkKey })
  await db
    .update(accountingPeriods)
    .set({ status: 'closed', closedAt: now, closedBy: userId, updatedAt: now })
    .where(inArray(accountingPeriods.id, idsOf([period, ...hiddenIn(period)])))
  await logPeriod(db, 'close', period)
  await tellOfClosing(db, period, userId, now)
  return period
}

async function tellOfClosing(db: Db, period: PeriodRow, userId: string, now: Date): Promise<void> {
  const others = (await membersWho(db, 'entries:edit', now)).filter((id) => id !== userId)
  const notice = {
    type: 'period_closed',
    workspaceId: period.workspaceId,
    title: `${nameOfPeriod(period)}已结账`,
    content: `${period.startDate} 至 ${period.endDate} 的凭证不能再新增或修改；需要更正时，请先重新开启该期间。`,
  } as const
  await notify(db, others, notice, now)
}

/** Answers with all that have opened, for those that lie around it do too. */
export async function reopenPeriod(db: Db, id: string, { clock }: Mover): Promise<PeriodRow[]> {
  const { now, all, find, partsOf, hiddenIn } = await holdCalendar(db, clock)
  const period = find(id)
  if (period.status !== 'closed') throw standsOtherwise(period)
  const locked = all.find((row) => row.status === 'locked' && liesWithin(period, row))
  if (locked) throw refuse(409, 'PERIOD_LOCKED', `${nameOfPeriod(locked)}已锁定，其中的期间不能再重新开启`)
  const parts = partsOf(period)
  if (parts.length > 0 && !parts.some(({ status }) => status === 'open')) {
    const message = `${nameOfPeriod(period)}内的期间都已结账，请直接重新开启需要更正的期间：${namesOf(parts)}`
    throw refuse(409, 'PERIOD_HOLDS_CLOSED_ONES', message)
  }
  const reopened = reopenedWith(all, period)
  await open(db, [...reopened, ...hiddenIn(period)], now)
  await logPeriod(db, 'reopen', period)
  return reopened
}

/** Answers with those that the company sees, which are the ones that its people have agreed to open. */
export async function reopenPeriodsFrom(db: Db, id: string, { clock }: Mover) {
  const { now, all, seen, find } = await holdCalendar(db, clock)
  const from = find(id)
  const reopened = reopenedFrom(all, from)
  if (reopened.length > 0) await open(db, reopened, now)
  return { from, reopenedIds: idsOf(reopened.filter((period) => seen.includes(period))) }
}
