/*
 * Connects the tax calendar page to its admin API: two reads by year, saves and deletions for
 * periods and events, the JSON import and the recalculation. Each write names the families to
 * refresh, which is how the lists on the page come up to date. Import and recalculation go through
 * useWork with a call of their own, as they need a longer timeout, and the import also turns some
 * failures into results.
 */
import { calendarFamilies } from '#client/core/books.ts'
import { forgetPrevious } from '#client/core/cache/client.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { useWork, useWrite } from '#client/core/query/use-write.ts'
import { ApiError } from '#client/core/request/api-error.ts'
import { call } from '#client/core/request/call.ts'
import { type TaxCalendarImportReport, taxCalendarAdminApi } from '#domain/tax/calendar/admin-api.ts'
import { failedAs } from '../failed-as.ts'

/* The announced days, which the operators keep for every company. */

const families = { periods: 'admin-tax-calendar-periods', events: 'admin-tax-calendar-events' }
/**
 * A changed deadline refreshes the operators' own list and the calendar families as well.
 */
const ofPeriods = [families.periods, ...calendarFamilies]
const ofEvents = [families.events, ...calendarFamilies]

/**
 * Shared by periods and events; the action label tells the two apart.
 */
const saved = { done: '已保存', tellFailure: failedAs('保存失败') }
const deleted = { done: '已删除', tellFailure: failedAs('删除失败') }

/**
 * Takes the rows out of their envelope and leaves the rest of the query as it is. Data is
 * undefined until there is an answer.
 */
export function useAdminTaxCalendarPeriods(year: number) {
  const { data, ...query } = useRead(families.periods, taxCalendarAdminApi.periods, { query: { year } }, forgetPrevious)
  return { ...query, data: data?.periods }
}

export function useAdminTaxCalendarEvents(year: number) {
  const { data, ...query } = useRead(families.events, taxCalendarAdminApi.events, { query: { year } }, forgetPrevious)
  return { ...query, data: data?.events }
}

/** Adds a month's deadline, or changes the one that is there. */
export const useCreateTaxCalendarPeriod = () =>
  useWrite(taxCalendarAdminApi.savePeriod, { action: '保存月度税期', ...saved, refreshes: ofPeriods })
export const useDeleteTaxCalendarPeriod = () =>
  useWrite(taxCalendarAdminApi.deletePeriod, { action: '删除月度税期', ...deleted, refreshes: ofPeriods })

export const useCreateTaxCalendarEvent = () =>
  useWrite(taxCalendarAdminApi.saveEvent, { action: '保存特殊事项', ...saved, refreshes: ofEvents })
export const useDeleteTaxCalendarEvent = () =>
  useWrite(taxCalendarAdminApi.deleteEvent, { action: '删除特殊事项', ...deleted, refreshes: ofEvents })

/** Both answer only when every company's tasks have been worked out anew. */
const timeoutMs = 180_000

/**
 * Only an ApiError whose data has a list of issues counts as a report. The cast checks no more
 * than that, so ok and the counts may be absent, and readers must test ok first.
 */
const faultsIn = (error: unknown): TaxCalendarImportReport | undefined =>
  error instanceof ApiError && Array.isArray(error.data?.issues)
    ? (error.data as unknown as TaxCalendarImportReport)
    : undefined

/**
 * Inserted 1 and updated 2 periods, with 4 updated events, reads "3 月度 + 4 特殊事项已写入". Skipped rows
 * aren't counted.
 */
const writtenBy = ({ periods_inserted, periods_updated, events_inserted, events_updated }: TaxCalendarImportReport) =>
  `${periods_inserted + periods_updated} 月度 + ${events_inserted + events_updated} 特殊事项已写入`

/** A refused document is an answer too: it names the faults to be listed. */
export const useBulkImportTaxCalendar = () =>
  useWork(
    (document: Record<string, unknown>) =>
      call(taxCalendarAdminApi.bulkImport, { body: document, timeoutMs }).catch((error: unknown) => {
        // Returning the faults resolves the call, so they reach the dialog's onSuccess. Network
        // faults and other errors are thrown on and end in tellFailure.
        const faults = faultsIn(error)
        if (faults) return faults
        throw error
      }),
    {
      action: '导入税务日历',
      // A refused document gets no success message, as it comes this way too.
      done: ({ ok }) => (ok ? '导入成功' : undefined),
      // The counts are added up only when ok is set; a refusal without them would give NaN.
      more: (report) => (report.ok ? writtenBy(report) : undefined),
      tellFailure: failedAs('导入失败'),
      refreshes: [families.periods, ...ofEvents],
    },
  )

/**
 * Leaves the announced days alone, so only the calendar families are refreshed and not the two
 * admin lists.
 */
export const useRegenerateAllTaxCalendarTasks = () =>
  useWork((year: number) => call(taxCalendarAdminApi.regenerateAll, { query: { year }, timeoutMs }), {
    action: '重算报税待办',
    done: '已重算',
    more: ({ regenerated }) => `共影响 ${regenerated} 个任务`,
    tellFailure: failedAs('失败'),
    refreshes: calendarFamilies,
  })
