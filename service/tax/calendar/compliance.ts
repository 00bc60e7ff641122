/*
 * Gathers dated duties from several sources into one sorted calendar for a member. calendarEvents
 * settles whether late items belong in it, drops the sources the member has no permission for,
 * runs the rest side by side and labels what they find with the source's type. The two sources
 * here turn filing tasks and a person's own tasks into the same event shape. The routes take the
 * list of sources as a parameter, so other areas can add theirs.
 */
import { accountingDay, type Day } from '#domain/dates.ts'
import { toDecimal } from '#domain/money.ts'
import type { PermissionCode } from '#domain/permissions.ts'
import {
  type CalendarSourceType,
  type ComplianceCalendarEvent,
  complianceCalendarApi,
} from '#domain/tax/calendar/api.ts'
import { filingOf, isTaxReturn } from '#domain/tax/filings.ts'
import { can, type Member } from '../../core/access/access.ts'
import { companyDay } from '../../core/companies/company-day.ts'
import type { Db } from '../../core/database/database.ts'
import { type Served, serve } from '../../core/http/serve.ts'
import { amountsOf, type FilingAmounts } from './amounts.ts'
import { ownTasks } from './custom-tasks.ts'
import { taskRows, toTask } from './tasks.ts'

interface Wanted {
  from: Day
  to: Day
  /** Also what was due before and is still to be done. */
  withOverdue: boolean
  user: { id: string }
  member: Member
  now: Date
}

/** How an area's duties come into the calendar: to whom it shows them in its own list. */
export interface CalendarSource {
  /**
   * calendarEvents stamps this on the events, which is why find returns them without source_type.
   */
  type: CalendarSourceType
  /** One of them is enough; without any, every member has items of their own. */
  permissions?: readonly PermissionCode[]
  find: (db: Db, wanted: Wanted) => Promise<Omit<ComplianceCalendarEvent, 'source_type'>[]>
}

/**
 * Two lines a and b become “1. a” and “2. b”, each on its own line; an empty list becomes an empty
 * text.
 */
const asList = (lines: readonly string[]): string => lines.map((line, place) => `${place + 1}. ${line}`).join('\n')

export const filingSource = (known: readonly FilingAmounts[]): CalendarSource => ({
  type: 'tax_filing_task',
  permissions: ['tax:view', 'task:view'],
  find: async (db, { from, to, member, now }) => {
    const rows = await taskRows(db, { from, to })
    // Asked once for all rows, with the answer looked up by task id. A task missing there gets no
    // amount field, while an amount of zero is still shown.
    const amounts = await amountsOf(db, rows, known, { member, today: accountingDay(now) })
    return rows.map((row) => {
      const { id, rule_id, rule_display_name, period_label, due_date, status } = toTask(row)
      // A rule id that finds no filing leaves steps and documents empty instead of failing.
      const { steps = [], documents = [] } = filingOf(rule_id) ?? {}
      const amount = amounts.get(id)
      return {
        id: `tax_filing_task:${id}`,
        title: `${period_label} ${rule_display_name}`,
        source_id: id,
        category: isTaxReturn(rule_id) ? 'tax' : 'compliance',
        due_date,
        status,
        ...(amount !== undefined && { amount: toDecimal(amount) }),
        deep_link: '/tax-calendar',
        rule_display_name,
        rule_instructions: `所属期：${period_label}\n${asList(steps)}`,
        rule_required_docs: asList(documents),
      }
    })
  },
})

export const ownTaskSource: CalendarSource = {
  type: 'user_custom_task',
  // Without a permission list this source is open to any member; the user id keeps it to the
  // caller's own tasks. The prefix in the event id keeps these apart from filing events.
  find: async (db, { from, to, withOverdue, user }) =>
    (await ownTasks(db, { userId: user.id, from, to, withOverdue })).map(
      ({ id, title, category, due_date, status, description }) => ({
        id: `user_custom_task:${id}`,
        title,
        source_id: id,
        category: category === 'general' ? 'custom' : category,
        due_date,
        status,
        deep_link: '/calendar-todos',
        ...(description && { rule_instructions: description }),
      }),
    ),
}

/**
 * Days are written year first, so comparing them as text gives their order in time.
 */
const inOrder = (one: ComplianceCalendarEvent, other: ComplianceCalendarEvent): number =>
  one.due_date.localeCompare(other.due_date) || one.title.localeCompare(other.title, 'zh-CN')

/** Asks each source that the caller may see; the others are left out, which tells nobody what they hold. */
export async function calendarEvents(
  db: Db,
  sources: readonly CalendarSource[],
  wanted: Omit<Wanted, 'withOverdue'> & { withOverdue?: boolean },
): Promise<ComplianceCalendarEvent[]> {
  const { member, from, to, now } = wanted
  // With today at 2027-01-15, a range from 2027-01-01 to 2027-01-31 brings in late items unless
  // the caller says otherwise. A range that starts on the 15th or ends on the 14th does not.
  const today = await companyDay(db, now)
  // Whoever looks back from the present wants to see what is late, however long ago it was due.
  const withOverdue = wanted.withOverdue ?? (from < today && today <= to)
  // An empty permission list would shut everybody out, unlike a missing one.
  const open = sources.filter(({ permissions }) => !permissions || permissions.some((code) => can(member, code)))
  // If one source fails, the whole call fails; no partial calendar is answered.
  const found = await Promise.all(
    open.map(async ({ type, find }) =>
      (await find(db, { ...wanted, withOverdue })).map((event) => ({ ...event, source_type: type })),
    ),
  )
  return found.flat().sort(inOrder)
}

export const complianceCalendarRoutes = (sources: readonly CalendarSource[]): Served[] =>
  serve(complianceCalendarApi, {
    // The query is spread first, so the caller's user, member and time take precedence over it.
    events: async ({ db, query, member, user, now }) => ({
      events: await calendarEvents(db, sources, { ...query, user, member, now }),
    }),
  })
