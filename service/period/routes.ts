import { and, asc, eq, gte, ne, sql } from 'drizzle-orm'
import { type AccountingPeriod, accountingPeriods as contract, type PeriodStatus } from '#domain/period/api.ts'
import { periodsOfYear } from '#domain/period/periods.ts'
import type { SignedIn } from '../core/access.ts'
import { companyDay } from '../core/company-day.ts'
import type { Db } from '../core/database.ts'
import { existingId, notFound, refuse } from '../core/refusal.ts'
import { type Service, serve } from '../core/serve.ts'
import { workspaces } from '../core/tables.ts'
import { assertClosable } from './checks.ts'
import { holdPeriods } from './hold.ts'
import { type PeriodRow, statusOn } from './status.ts'
import { accountingPeriods } from './tables.ts'
import { addPeriods } from './year.ts'

const toPeriod = (row: PeriodRow, today: string): AccountingPeriod => ({
  id: row.id,
  workspace_id: row.workspaceId,
  period_type: row.periodType,
  year: row.year,
  month: row.month,
  quarter: row.quarter,
  start_date: row.startDate,
  end_date: row.endDate,
  status: statusOn(row, today),
  closed_at: row.closedAt?.toISOString() ?? null,
  closed_by: row.closedBy,
})

interface Step {
  id: string
  from: PeriodStatus
  to: PeriodStatus
  user: SignedIn
  service: Service
}

const statusNames: Readonly<Record<PeriodStatus, string>> = {
  future: '尚未开始',
  open: '处于开放状态',
  closed: '已结账',
  locked: '已锁定',
}

/** Moves a period on, unless it has meanwhile been moved by somebody else. */
async function move(db: Db, { id, from, to, user, service }: Step): Promise<PeriodRow> {
  await holdPeriods(db)
  // Vouchers may have been posted while this waited for its turn; none bears a later time than the closing.
  const now = service.now()
  const [row] = await db.select().from(accountingPeriods).where(eq(accountingPeriods.id, id)).for('update')
  if (!row) throw notFound('会计期间')
  const present = statusOn(row, await companyDay(db, now))
  if (present !== from) throw refuse(409, 'PERIOD_STATUS_CHANGED', `该期间${statusNames[present]}，请刷新后重试`)
  const isClosing = to === 'closed'
  const values = { status: to, closedAt: isClosing ? now : null, closedBy: isClosing ? user.id : null, updatedAt: now }
  await db.update(accountingPeriods).set(values).where(eq(accountingPeriods.id, id))
  if (row.periodType === 'quarter') await moveHiddenMonths(db, row, values)
  return row
}

/**
 * The smallest period decides whether books are open. Where a company now closes by the quarter, the months that it
 * kept as a general taxpayer are no longer shown and go along.
 */
async function moveHiddenMonths(db: Db, quarter: PeriodRow, values: Partial<PeriodRow>): Promise<void> {
  const [company] = await db
    .select({ taxpayerType: workspaces.taxpayerType })
    .from(workspaces)
    .where(eq(workspaces.id, quarter.workspaceId))
  if (company?.taxpayerType === 'general') return
  const months = and(
    eq(accountingPeriods.periodType, 'month'),
    eq(accountingPeriods.year, quarter.year),
    eq(accountingPeriods.quarter, quarter.quarter ?? 0),
    ne(accountingPeriods.status, 'locked'),
  )
  await db.update(accountingPeriods).set(values).where(months)
}

const describe = ({ startDate, endDate }: PeriodRow) => `${startDate} 至 ${endDate}`

export const periodRoutes = serve(contract, {
  list: async ({ db, query, now }) => {
    const today = await companyDay(db, now)
    const rows = await db
      .select()
      .from(accountingPeriods)
      .where(
        and(
          query.year ? eq(accountingPeriods.year, query.year) : undefined,
          // A quarter and a year cover the month too, where no months are kept.
          query.month
            ? sql`${query.month} between extract(month from ${accountingPeriods.startDate}) and extract(month from ${accountingPeriods.endDate})`
            : undefined,
        ),
      )
      .orderBy(
        // Of those that cover a month the smallest says whether its books are open.
        ...(query.month ? [sql`${accountingPeriods.endDate} - ${accountingPeriods.startDate}`] : []),
        asc(accountingPeriods.startDate),
        asc(accountingPeriods.endDate),
      )
    const periods = rows.map((row) => toPeriod(row, today))
    return query.status ? periods.filter(({ status }) => status === query.status) : periods
  },
  createYear: async ({ db, member, body, now, record }) => {
    await holdPeriods(db)
    const today = await companyDay(db, now)
    const wanted = body.periods.flatMap(({ period_type, year, month, quarter }) =>
      periodsOfYear(year, 'general', today).filter(
        (period) =>
          period.period_type === period_type &&
          (period_type !== 'month' || period.month === month) &&
          (period_type !== 'quarter' || period.quarter === quarter),
      ),
    )
    const created = await addPeriods(db, member.workspaceId, wanted, now)
    const years = [...new Set(created.map(({ year }) => year))].join('、')
    record({
      action: 'create',
      entityType: 'period',
      entityDescription: years && `${years} 年度会计期间`,
      affectedRows: created.length,
    })
    return created.map((row) => toPeriod(row, today))
  },
  close: async ({ db, user, body, service, record }) => {
    const period = await move(db, { id: body.p_period_id, from: 'open', to: 'closed', user, service })
    await assertClosable(db, period, service.now())
    record({ action: 'close', entityType: 'period', entityId: period.id, entityDescription: describe(period) })
    return { success: true }
  },
  reopen: async ({ db, user, body, service, record }) => {
    const period = await move(db, { id: body.p_period_id, from: 'closed', to: 'open', user, service })
    record({ action: 'reopen', entityType: 'period', entityId: period.id, entityDescription: describe(period) })
    return { success: true }
  },
  reopenFrom: async ({ db, body, service, record }) => {
    await holdPeriods(db)
    const id = existingId(body.p_from_period_id, '会计期间')
    const [from] = await db.select().from(accountingPeriods).where(eq(accountingPeriods.id, id))
    if (!from) throw notFound('会计期间')
    const reopened = await db
      .update(accountingPeriods)
      .set({ status: 'open', closedAt: null, closedBy: null, updatedAt: service.now() })
      .where(and(eq(accountingPeriods.status, 'closed'), gte(accountingPeriods.startDate, from.startDate)))
      .returning({ id: accountingPeriods.id })
    record({
      action: 'reopen',
      entityType: 'period',
      entityId: from.id,
      entityDescription: `${from.startDate} 起的会计期间`,
      affectedRows: reopened.length,
    })
    return { success: true, reopened_count: reopened.length, reopened_ids: reopened.map(({ id }) => id) }
  },
})
