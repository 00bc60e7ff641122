/*
 * The contract between screens and server for three things: the filings of a workspace, the tasks
 * that people add themselves, and the calendar that shows both beside legal and contract items.
 * Rules describe the kinds of filing, a config turns one on for a workspace with its reminders,
 * and tasks are the dated filings that come of it. Each endpoint ties a path and a permission to
 * the checks of its input and the type of its reply.
 */
import { z } from 'zod'
import { daysBetween } from '../../dates.ts'
import { endpoint, reply } from '../../endpoint.ts'
import { Day, inOrder, wrongOrder } from '../../inputs.ts'
import type { FilerType } from '../filings.ts'
import { NewUserCustomTask, TaskStatuses } from './inputs.ts'

/**
 * Taken from the list that the inputs are checked against, so type and check change together.
 */
export type TaskStatus = (typeof TaskStatuses)[number]

/** One kind of filing. */
export interface TaxCalendarRule {
  id: string
  display_name: string
  category: 'monthly' | 'special'
  applies_to: FilerType[]
  /** Only for who holds a business licence. */
  registered_only: boolean
  description: string
}

/**
 * Both the type and the check in `ConfigChange` come from this list. The most channels allowed
 * there, 2, is written out and has to grow with it.
 */
export const ReminderChannels = ['in_app', 'email'] as const
export type ReminderChannel = (typeof ReminderChannels)[number]

export interface TaxCalendarConfig {
  id: string
  workspace_id: string
  rule_id: string
  enabled: boolean
  channels: ReminderChannel[]
  /**
   * How many days before the due day to remind, each from 0 to 60; [7, 0] means a week ahead and
   * on the day itself.
   */
  remind_days: number[]
}

export interface TaxCalendarTask {
  id: string
  rule_id: string
  rule_display_name: string
  period_label: string
  due_date: string
  status: TaskStatus
}

/**
 * The id may be left out, so an empty body or query passes too.
 */
const OwnWorkspace = z.object({ workspace_id: z.uuid().optional() })
/**
 * Every part is optional and an empty filter is valid. `FilingFilter` extends it, and the list of
 * custom tasks takes it without the workspace.
 */
const TaskFilter = z.object({
  workspace_id: z.uuid().optional(),
  from: Day.optional(),
  to: Day.optional(),
  status: z.enum(TaskStatuses).optional(),
})
/** Also what the company has surely missed before. */
const FilingFilter = TaskFilter.extend({ with_overdue: z.literal('true').optional() })

/**
 * A change may hold just the fields that differ. Where `remind_days` is sent it needs at least one
 * day, whereas `channels` may be empty.
 */
const ConfigChange = z
  .object({
    enabled: z.boolean(),
    channels: z.array(z.enum(ReminderChannels)).max(2),
    remind_days: z
      .array(z.number().int().min(0).max(60, '最早提前 60 天提醒'))
      .min(1, '请至少选择一个提醒日')
      .max(10, '最多设置 10 个提醒日'),
  })
  .partial()

/**
 * Tasks can be read with a tax or a task permission, so they name two. `updateTask` accepts
 * nothing but a status: the day and the rule of a filing cannot be altered through it.
 */
export const taxCalendarApi = {
  rules: endpoint('GET /api/tax-calendar/rules', 'tax:view', { reply: reply<{ rules: TaxCalendarRule[] }>() }),
  configs: endpoint('GET /api/tax-calendar/configs', 'tax:view', {
    query: OwnWorkspace,
    reply: reply<{ configs: TaxCalendarConfig[] }>(),
  }),
  createConfig: endpoint('POST /api/tax-calendar/configs', 'tax:configure', {
    act: ['create', 'tax_calendar'],
    body: z.object({ workspace_id: z.uuid().optional(), rule_id: z.string('请选择税种').max(60) }),
    reply: reply<TaxCalendarConfig>(),
  }),
  updateConfig: endpoint('PATCH /api/tax-calendar/configs/:id', 'tax:configure', {
    act: ['update', 'tax_calendar'],
    body: ConfigChange,
    reply: reply<TaxCalendarConfig>(),
  }),
  deleteConfig: endpoint('DELETE /api/tax-calendar/configs/:id', 'tax:configure', {
    act: ['delete', 'tax_calendar'],
    reply: reply<{ id: string }>(),
  }),
  enableAll: endpoint('POST /api/tax-calendar/configs/enable-all', 'tax:configure', {
    act: ['update', 'tax_calendar'],
    body: OwnWorkspace,
    reply: reply<{ enabled: number }>(),
  }),
  initializeDefaults: endpoint('POST /api/tax-calendar/configs/initialize-defaults', 'tax:view', {
    act: ['create', 'tax_calendar'],
    body: OwnWorkspace,
    reply: reply<{ enabled: number }>(),
  }),
  tasks: endpoint('GET /api/tax-calendar/tasks', ['tax:view', 'task:view'], {
    query: FilingFilter,
    reply: reply<{ tasks: TaxCalendarTask[] }>(),
    mostRows: 5000,
  }),
  updateTask: endpoint('PATCH /api/tax-calendar/tasks/:id', ['task:manage', 'tax:manage'], {
    act: ['update', 'tax_task'],
    body: z.object({ status: z.enum(TaskStatuses, '请选择待办状态') }),
    reply: reply<TaxCalendarTask>(),
  }),
  regenerate: endpoint('POST /api/tax-calendar/tasks/regenerate', ['task:manage', 'tax:manage'], {
    act: ['execute', 'tax_calendar'],
    body: OwnWorkspace,
    reply: reply<{ inserted: number }>(),
  }),
}

/**
 * Built on the output of the check, not its input: category and priority are always there, filled
 * by their defaults, and a blank description is undefined.
 */
export interface UserCustomTask extends z.output<typeof NewUserCustomTask> {
  id: string
  status: TaskStatus
}

/**
 * Open to any member, without a tax permission. Changes here set `isLogged` to false and name no
 * act. `toggle` sends no status, unlike `updateTask`.
 */
export const userCustomTasksApi = {
  list: endpoint('GET /api/user-custom-tasks', 'member', {
    query: TaskFilter.omit({ workspace_id: true }),
    reply: reply<{ tasks: UserCustomTask[] }>(),
    mostRows: 5000,
  }),
  create: endpoint('POST /api/user-custom-tasks', 'member', {
    isLogged: false,
    body: NewUserCustomTask,
    reply: reply<UserCustomTask>(),
  }),
  toggle: endpoint('POST /api/user-custom-tasks/:id/toggle', 'member', {
    isLogged: false,
    reply: reply<UserCustomTask>(),
  }),
  remove: endpoint('DELETE /api/user-custom-tasks/:id', 'member', { isLogged: false, reply: reply<{ id: string }>() }),
}

/**
 * `SourceLabels` needs a label for each of these, so a new source does not compile until it has
 * one.
 */
export type CalendarSourceType = 'tax_filing_task' | 'legal_reminder' | 'contract_obligation' | 'user_custom_task'

/** One item of the calendar that all areas fill. */
export interface ComplianceCalendarEvent {
  id: string
  title: string
  source_type: CalendarSourceType
  source_id: string
  /** `tax`, `legal`, `contract`, `custom` and others. */
  category: string
  /**
   * Written as "2027-01-15"; the timeline sorts and filters it as text, so any other form would
   * put the item in the wrong place.
   */
  due_date: string
  /** In the words of its source. */
  status: string
  /** What is to be paid or comes in, where that is known. */
  amount?: string
  currency?: string
  /**
   * Absent where there is no risk. Once present, the item stays in the high-risk filter even when
   * resolved, and `resolved` makes it count as done whatever its status says.
   */
  risk?: { state: 'overdue' | 'missing_evidence'; resolved: boolean }
  deep_link: string
  /** Of a filing, without the period that its title begins with. */
  rule_display_name?: string
  rule_instructions?: string
  rule_required_docs?: string
}

/**
 * Leaves room for the thirteen months that `spanAround` asks for: 2026-11-01 to 2027-11-30 is 394
 * days apart, and a leap year brings it to 396 at most. A longer span on the screen needs a higher
 * limit here.
 */
const mostDays = 400

/**
 * Both days are required, unlike in the task filters. A wrong order is shown at `from`, too long a
 * range at `to`.
 */
export const complianceCalendarApi = {
  events: endpoint('GET /api/compliance-calendar', 'member', {
    query: z
      .object({ from: Day, to: Day })
      .refine(({ from, to }) => inOrder(from, to), { path: ['from'], message: wrongOrder })
      .refine(({ from, to }) => daysBetween(from, to) <= mostDays, {
        path: ['to'],
        message: `一次最多查看 ${mostDays} 天，请缩小日期范围`,
      }),
    reply: reply<{ events: ComplianceCalendarEvent[] }>(),
    mostRows: 5000,
  }),
}
