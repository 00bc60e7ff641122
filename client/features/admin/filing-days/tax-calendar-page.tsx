/*
 * The operators' page for the tax calendar of one year, with a tab for monthly periods and one for
 * special events. The chosen year drives both reads, the forms, the import and the recalculation.
 * Each tab gives the shared Days table its own list, columns, form and removal call. After a write
 * the hooks refresh the lists by family, so nothing is copied back into state here.
 */
import { ArrowsClockwiseIcon } from '@phosphor-icons/react/ArrowsClockwise'
import { UploadSimpleIcon } from '@phosphor-icons/react/UploadSimple'
import { useState } from 'react'
import { useToday } from '#client/core/today.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { FilterBar, FilterChoice } from '#client/ui/filter-bar.tsx'
import { PageAction } from '#client/ui/page-action.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#client/ui/tabs.tsx'
import { yearOf } from '#domain/dates.ts'
import { type TaxCalendarImportReport, taxCalendarAdminApi } from '#domain/tax/calendar/admin-api.ts'
import { eventTypes, months, TaxCalendarEventDialog, TaxCalendarPeriodDialog } from './day-dialogs.tsx'
import { Days, eventColumns, periodColumns } from './days-table.tsx'
import { sampleDocument, TaxCalendarImportDialog } from './import-dialog.tsx'
import {
  useAdminTaxCalendarEvents,
  useAdminTaxCalendarPeriods,
  useDeleteTaxCalendarEvent,
  useDeleteTaxCalendarPeriod,
  useRegenerateAllTaxCalendarTasks,
} from './use-admin-tax-calendar.ts'

export default function TaxCalendarAdmin() {
  // Permission is asked once below and then decides over the toolbar and both tables.
  const { may } = usePermissions()
  // Both the year first shown and the range on offer are counted from today.
  const thisYear = yearOf(useToday())
  const [year, setYear] = useState(thisYear)
  // One value for two dialogs, so that import and recalculation can't be open together.
  const [open, setOpen] = useState<'import' | 'regenerate' | null>(null)
  // Held here because the import dialog is unmounted when closed; its own state would lose the
  // pasted text. The sample is only the starting value.
  const [text, setText] = useState(sampleDocument)
  // Empty until the first answer, then kept through closing and reopening, like the text. Choosing
  // another year doesn't clear it.
  const [report, setReport] = useState<TaxCalendarImportReport>()
  // Both lists are read whichever tab is open, because each tab's label shows its count. Until an
  // answer comes the count reads 0.
  const [periods, events] = [useAdminTaxCalendarPeriods(year), useAdminTaxCalendarEvents(year)]
  // Days gets these through mutateAsync, whose promise it hands on to the confirmation dialog.
  const [removePeriod, removeEvent] = [useDeleteTaxCalendarPeriod(), useDeleteTaxCalendarEvent()]
  // Kept on the page, not in the dialog, so the toolbar button stays disabled while the work runs,
  // even once the question is closed.
  const regeneration = useRegenerateAllTaxCalendarTasks()
  // The right to save a period stands for the whole page: adding, editing, deleting, importing and
  // recalculating, for events as well.
  const mayChange = may(taxCalendarAdminApi.savePeriod)
  const close = () => setOpen(null)
  // From last year to two years ahead: in 2027 the choices are 2026, 2027, 2028 and 2029. The
  // values are strings for FilterChoice, and its onChange turns the chosen one back into a number.
  const years = [-1, 0, 1, 2].map((later) => ({ value: String(thisYear + later), label: `${thisYear + later} 年` }))

  return (
    <PageContainer className="grid grid-cols-1 gap-3">
      <FilterBar
        actions={
          mayChange && (
            <>
              <PageAction
                icon={ArrowsClockwiseIcon}
                label="重算待办"
                variant="outline"
                disabled={regeneration.isPending}
                onClick={() => setOpen('regenerate')}
              />
              <PageAction icon={UploadSimpleIcon} label="批量导入 JSON" onClick={() => setOpen('import')} />
            </>
          )
        }
      >
        <FilterChoice
          label="年度"
          value={String(year)}
          options={years}
          onChange={(chosen) => setYear(Number(chosen))}
        />
      </FilterBar>
      <Tabs defaultValue="periods">
        <TabsList aria-label="税务日历">
          <TabsTrigger value="periods">月度税期 ({periods.data?.length ?? 0})</TabsTrigger>
          <TabsTrigger value="events">特殊事项 ({events.data?.length ?? 0})</TabsTrigger>
        </TabsList>
        <TabsContent value="periods">
          <Days
            title={`${year} 年月度税期`}
            what="月度税期"
            list={periods}
            most={months.length}
            columns={periodColumns}
            nameOf={({ month }) => `${month} 月`}
            empty={{ title: '该年度尚未配置月度税期', description: '点击「批量导入 JSON」一次性导入全年税期' }}
            mayChange={mayChange}
            form={(record, onClose) => (
              <TaxCalendarPeriodDialog year={year} record={record} known={periods.data ?? []} onClose={onClose} />
            )}
            remove={({ id }) => removePeriod.mutateAsync({ params: { id } })}
            factsOf={({ month, due_date: day }) => `${year} 年 ${month} 月，截止日 ${day}`}
          />
        </TabsContent>
        <TabsContent value="events">
          <Days
            title={`${year} 年特殊事项`}
            what="特殊事项"
            list={events}
            most={eventTypes.length}
            columns={eventColumns}
            nameOf={({ display_name: name }) => name}
            empty="该年度尚未配置特殊事项"
            mayChange={mayChange}
            form={(record, onClose) => (
              <TaxCalendarEventDialog year={year} record={record} known={events.data ?? []} onClose={onClose} />
            )}
            remove={({ id }) => removeEvent.mutateAsync({ params: { id } })}
            factsOf={({ display_name: name, start_date: first, end_date: last }) => `${name}，${first} 至 ${last}`}
          />
        </TabsContent>
      </Tabs>
      {open === 'import' && (
        <TaxCalendarImportDialog
          year={year}
          text={text}
          onType={setText}
          report={report}
          onReport={setReport}
          onClose={close}
        />
      )}
      {open === 'regenerate' && (
        <ConfirmDialog
          title="重算待办"
          action="重算"
          variant="default"
          onConfirm={() => regeneration.mutate(year)}
          onClose={close}
        >
          重新计算 {year} 年所有工作区的待办任务？已完成的任务不会被影响。
        </ConfirmDialog>
      )}
    </PageContainer>
  )
}
