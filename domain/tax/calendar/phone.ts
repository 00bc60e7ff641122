import { isTaxReturn } from '../filings.ts'
import type { TaxCalendarTask, UserCustomTask } from './api.ts'

/** A row of the phone's tasks: a filing of the company, or something that its user has noted. */
export type PhoneTask = (TaxCalendarTask & { taskType: 'tax' }) | (UserCustomTask & { taskType: 'custom' })

/** The nearest first; on one day filings come before to-dos. */
export const phoneTasks = (filings: readonly TaxCalendarTask[], own: readonly UserCustomTask[]): PhoneTask[] =>
  [
    ...filings.map((task) => ({ ...task, taskType: 'tax' as const })),
    ...own.map((task) => ({ ...task, taskType: 'custom' as const })),
  ].sort((one, other) => (one.due_date < other.due_date ? -1 : Number(one.due_date > other.due_date)))

export const TaskCategoryTabs = [
  { value: 'all', label: '全部' },
  { value: 'tax', label: '税务' },
  { value: 'compliance', label: '合规' },
  { value: 'legal', label: '法务' },
] as const
export type TaskCategory = (typeof TaskCategoryTabs)[number]['value']

const categoryOf = (task: PhoneTask): TaskCategory => {
  if (task.taskType === 'tax') return isTaxReturn(task.rule_id) ? 'tax' : 'compliance'
  return task.category === 'general' ? 'compliance' : task.category
}

export const tasksIn = (category: TaskCategory, tasks: readonly PhoneTask[]): PhoneTask[] =>
  tasks.filter((task) => category === 'all' || categoryOf(task) === category)
