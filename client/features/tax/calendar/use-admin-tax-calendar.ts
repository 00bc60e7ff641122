import { calendarFamilies } from '#client/core/books.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { useWork, useWrite } from '#client/core/query/use-write.ts'
import { ApiError } from '#client/core/request/api-error.ts'
import { call } from '#client/core/request/call.ts'
import { type TaxCalendarImportReport, taxCalendarAdminApi } from '#domain/tax/calendar/admin-api.ts'

/* The announced days, which the operators keep for every company. */

const families = { periods: 'admin-tax-calendar-periods', events: 'admin-tax-calendar-events' }

export function useAdminTaxCalendarPeriods(year: number) {
  const { data, ...query } = useRead(families.periods, taxCalendarAdminApi.periods, { query: { year } })
  return { ...query, data: data?.periods }
}

export function useAdminTaxCalendarEvents(year: number) {
  const { data, ...query } = useRead(families.events, taxCalendarAdminApi.events, { query: { year } })
  return { ...query, data: data?.events }
}

/** Adds a month's deadline, or changes the one that is there. */
export const useCreateTaxCalendarPeriod = () =>
  useWrite(taxCalendarAdminApi.savePeriod, {
    action: '保存月度税期',
    refreshes: [families.periods, ...calendarFamilies],
  })

export const useDeleteTaxCalendarPeriod = () =>
  useWrite(taxCalendarAdminApi.deletePeriod, {
    action: '删除月度税期',
    refreshes: [families.periods, ...calendarFamilies],
  })

export const useCreateTaxCalendarEvent = () =>
  useWrite(taxCalendarAdminApi.saveEvent, { action: '保存特殊事项', refreshes: [families.events, ...calendarFamilies] })

export const useDeleteTaxCalendarEvent = () =>
  useWrite(taxCalendarAdminApi.deleteEvent, {
    action: '删除特殊事项',
    refreshes: [families.events, ...calendarFamilies],
  })

const faultsIn = (error: unknown): TaxCalendarImportReport | undefined =>
  error instanceof ApiError && Array.isArray(error.data?.issues)
    ? (error.data as unknown as TaxCalendarImportReport)
    : undefined

/** A refused document is an answer too: it names the faults to be listed. */
export const useBulkImportTaxCalendar = () =>
  useWork(
    (document: Record<string, unknown>) =>
      call(taxCalendarAdminApi.bulkImport, { body: document }).catch((error: unknown) => {
        const faults = faultsIn(error)
        if (faults) return faults
        throw error
      }),
    { action: '导入税务日历', refreshes: [families.periods, families.events, ...calendarFamilies] },
  )

export const useRegenerateAllTaxCalendarTasks = () =>
  useWrite(taxCalendarAdminApi.regenerateAll, { action: '重算报税待办', refreshes: calendarFamilies })
