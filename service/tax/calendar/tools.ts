/*
 * Gives the agent three tools: one lists tax filings, one lists everything in the calendar, and
 * one adds a task of the user's own. Both queries settle their days in rangeOf, reduce what they
 * find to title, day and whether it is done, and let inWords write the answer. Their data is cut
 * to the same number of items as the text, with the full count beside it. The third writes only in
 * apply, after preview and card have shown what will be added.
 */
import { z } from 'zod'
import { addMonths, type Day } from '#domain/dates.ts'
import { days } from '#domain/inputs.ts'
import { labelIn } from '#domain/options.ts'
import { taxCalendarApi, userCustomTasksApi } from '#domain/tax/calendar/api.ts'
import {
  CustomTaskCategories,
  CustomTaskPriorities,
  NewUserCustomTask,
  TaskStatuses,
} from '#domain/tax/calendar/inputs.ts'
import { isComplianceItemDone, SourceLabels } from '#domain/tax/calendar/items.ts'
import { type AgentTool, fieldsOf, tool } from '../../agent/index.ts'
import { companyDay } from '../../core/companies/company-day.ts'
import type { Db } from '../../core/database/database.ts'
import { mainlandCompany } from '../company.ts'
import { type CalendarSource, calendarEvents } from './compliance.ts'
import { addOwnTask } from './custom-tasks.ts'
import { tasksBetween } from './tasks.ts'

const shown = 50
const usualDays = '不给日期时为上个月的今天到三个月后'

interface Asked {
  start_date?: Day | undefined
  end_date?: Day | undefined
}
/**
 * A missing end is filled in from the other one. On 2026-08-15 without any days, the range starts
 * on 2026-07-15 and ends four months after that, on 2026-11-15. A start alone reaches three months
 * ahead, an end alone three months back.
 */
async function rangeOf(db: Db, { start_date, end_date }: Asked, now: Date) {
  const today = await companyDay(db, now)
  const from = start_date ?? (end_date ? addMonths(end_date, -3) : addMonths(today, -1))
  return { today, from, to: end_date ?? addMonths(from, start_date ? 3 : 4) }
}

interface Due {
  title: string
  due_date: Day
  is_done: boolean
}

/**
 * Something due today is still open; it is overdue from the next day on.
 */
const standingOf = ({ is_done, due_date }: Due, today: Day): string =>
  is_done ? '已完成' : due_date < today ? '已逾期' : '未完成'

/**
 * Expects the items in order of their due days, since it calls the first 50 the earliest. With 53
 * items it writes 50 lines and adds that there are 53. The sentence that nothing was found appears
 * only when there are no lines at all.
 */
const inWords = (all: readonly Due[], { today, from, to }: Record<'today' | 'from' | 'to', Day>): string => {
  const lines = all.slice(0, shown).map((item) => `- ${item.due_date} ${item.title}：${standingOf(item, today)}`)
  const more = all.length > shown ? `\n\n共 ${all.length} 项，以上是最早的 ${shown} 项。` : ''
  return lines.join('\n') + more || `${from} 至 ${to} 没有符合条件的事项。`
}

const queryFilings = tool({
  name: 'tax.compliance_calendar.query',
  title: '查询报税日历',
  description: `查询各项税的申报截止日期和办理情况；${usualDays}`,
  permission: taxCalendarApi.tasks.access,
  risk: 'read',
  input: days({ status: z.enum(TaskStatuses).optional() }),
  read: async ({ db, now, input }) => {
    await mainlandCompany(db)
    const range = await rangeOf(db, input, now)
    const tasks = await tasksBetween(db, { ...range, status: input.status })
    const filings = tasks.map(({ rule_display_name, period_label, due_date, status }) => ({
      title: `${period_label} ${rule_display_name}`,
      due_date,
      is_done: status === 'done',
    }))
    // The total counts what tasksBetween returned, which is itself limited to mostRows + 1.
    return { data: { filings: filings.slice(0, shown), total: filings.length }, text: inWords(filings, range) }
  },
})

const queryCalendar = (sources: readonly CalendarSource[]) =>
  tool({
    name: 'compliance.calendar.query',
    title: '查询日历待办',
    description: `查询日历中的全部事项：报税、法务提醒、合同义务和用户自己的待办；${usualDays}`,
    permission: 'member',
    risk: 'read',
    input: days({ is_open: z.boolean().optional().describe('只要未完成的') }),
    read: async ({ db, member, userId, now, input }) => {
      const range = await rangeOf(db, input, now)
      const found = await calendarEvents(db, sources, {
        ...range,
        // Whoever names days wants these.
        withOverdue: !input.start_date && !input.end_date,
        member,
        now,
        user: { id: userId },
      })
      // Whether an item is done is decided per event by isComplianceItemDone, so open ones are
      // picked after loading and before counting. Both false and a missing is_open let everything
      // through.
      const items = found
        .map((event) => ({
          title: `${event.title}（${SourceLabels[event.source_type]}）`,
          due_date: event.due_date,
          is_done: isComplianceItemDone(event),
        }))
        .filter(({ is_done }) => !input.is_open || !is_done)
      return { data: { items: items.slice(0, shown), total: items.length }, text: inWords(items, range) }
    },
  })

const createTask = tool({
  name: 'compliance.events.create',
  title: '新增待办提醒',
  description: '在用户自己的日历中新增一个待办事项。用户确认后才新增。',
  permission: userCustomTasksApi.create.access,
  risk: 'write',
  plan: 'create_custom_task',
  input: NewUserCustomTask,
  payload: NewUserCustomTask,
  // A day that has passed only brings a warning; the user may still confirm it.
  preview: async ({ db, now, input }) => ({
    input,
    warnings: input.due_date < (await companyDay(db, now)) ? [`${input.due_date} 已经过去`] : [],
  }),
  card: async ({ input }) => ({
    title: '新增待办',
    fields: fieldsOf(
      {
        title: '事项',
        due_date: '截止日期',
        category: ['类别', labelIn(CustomTaskCategories, '')],
        priority: ['优先级', labelIn(CustomTaskPriorities, '')],
        description: '说明',
      },
      input,
    ),
  }),
  // Reads the clock anew, because the confirmation can come well after the preview.
  apply: async ({ db, member, userId, clock, input }) => {
    const { id } = await addOwnTask(db, input, { workspaceId: member.workspaceId, userId, now: clock() })
    return { task_id: id }
  },
})

export const calendarTools = (sources: readonly CalendarSource[]): AgentTool[] => [
  queryFilings,
  queryCalendar(sources),
  createTask,
]
