import { calendarFamilies } from '#client/core/books.ts'
import { showAtOnce } from '#client/core/query/optimistic-change.ts'
import { type Telling, tellFailureAs } from '#client/core/query/own-messages.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { useWork, useWrite } from '#client/core/query/use-write.ts'
import { type CallAnswer, type CallInput, call } from '#client/core/request/call.ts'
import type { Day } from '#domain/dates.ts'
import { type TaskStatus, type TaxCalendarTask, taxCalendarApi } from '#domain/tax/calendar/api.ts'

/* Questions that take a company's id aren't asked without one: see `mainlandWorkspaceId`. */

export function useTaxCalendarRules() {
  const { data, ...query } = useRead('tax-calendar-rules', taxCalendarApi.rules)
  return { ...query, data: data?.rules }
}

export function useTaxCalendarConfigs(workspace_id: string | undefined) {
  const ways = { enabled: workspace_id !== undefined }
  const { data, ...query } = useRead('tax-calendar-configs', taxCalendarApi.configs, { query: { workspace_id } }, ways)
  return { ...query, data: data?.configs }
}

interface TaskFilters {
  from?: Day
  to?: Day
  status?: TaskStatus
}

export function useTaxCalendarTasks(workspace_id: string | undefined, filters: TaskFilters = {}) {
  const ways = { enabled: workspace_id !== undefined }
  const { data, ...query } = useRead(
    'tax-calendar',
    taxCalendarApi.tasks,
    { query: { workspace_id, ...filters } },
    ways,
  )
  return { ...query, data: data?.tasks }
}

type Calendar = typeof taxCalendarApi
type Told<Name extends keyof Calendar> = Telling<CallAnswer<Calendar[Name]>, CallInput<Calendar[Name]>>

const outcome = <Name extends keyof Calendar>(action: string, { failed, ...told }: Told<Name>) => ({
  ...told,
  action,
  tellFailure: tellFailureAs(failed),
  refreshes: calendarFamilies,
})

export const useCreateTaxCalendarConfig = (told: Told<'createConfig'> = {}) =>
  useWrite(taxCalendarApi.createConfig, {
    ...outcome<'createConfig'>('启用税种', told),
    recordOf: ({ body }) => body.rule_id,
  })

export const useUpdateTaxCalendarConfig = (told: Told<'updateConfig'> = {}) =>
  useWrite(taxCalendarApi.updateConfig, outcome<'updateConfig'>('更新税种设置', told))

export const useEnableAllTaxCalendarRules = (told: Told<'enableAll'> = {}) =>
  useWrite(taxCalendarApi.enableAll, outcome<'enableAll'>('启用全部税种', told))

export const useInitializeTaxCalendarDefaults = (told: Told<'initializeDefaults'> = {}) =>
  useWrite(taxCalendarApi.initializeDefaults, outcome<'initializeDefaults'>('初始化默认税种', told))

export const useRegenerateTaxCalendarTasks = (told: Told<'regenerate'> = {}) =>
  useWrite(taxCalendarApi.regenerate, outcome<'regenerate'>('刷新报税待办', told))

interface NewStatus {
  id: string
  status: TaskStatus
}

/** Every list shows the new status at once. */
export const useUpdateTaxCalendarTaskStatus = ({ failed, ...told }: Telling<TaxCalendarTask, NewStatus> = {}) =>
  useWork(
    ({ id, status }: NewStatus) =>
      showAtOnce(
        'tax-calendar',
        ({ tasks }: { tasks: TaxCalendarTask[] }) => ({
          tasks: tasks.map((task) => (task.id === id ? { ...task, status } : task)),
        }),
        () => call(taxCalendarApi.updateTask, { params: { id }, body: { status } }),
      ),
    {
      ...told,
      action: '更新报税待办',
      tellFailure: tellFailureAs(failed, { isAll: true }),
      refreshes: [...calendarFamilies, 'tax_filing_forms', 'iit-filings', 'close-preflight'],
      recordOf: ({ id }) => id,
      isStep: true,
    },
  )
