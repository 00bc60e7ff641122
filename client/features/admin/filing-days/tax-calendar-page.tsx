import { ArrowsClockwiseIcon } from '@phosphor-icons/react/ArrowsClockwise'
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { UploadSimpleIcon } from '@phosphor-icons/react/UploadSimple'
import { useState } from 'react'
import { useToday } from '#client/core/today.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { type Column, DataTable, type EmptyRows } from '#client/ui/data-table.tsx'
import { FilterBar, FilterChoice } from '#client/ui/filter-bar.tsx'
import type { Asked } from '#client/ui/list-state.tsx'
import { PageAction } from '#client/ui/page-action.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { RowActs } from '#client/ui/row-acts.tsx'
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#client/ui/tabs.tsx'
import { yearOf } from '#domain/dates.ts'
import {
  type TaxCalendarEvent,
  type TaxCalendarImportReport,
  type TaxCalendarPeriod,
  taxCalendarAdminApi,
} from '#domain/tax/calendar/admin-api.ts'
import { eventTypes, months, TaxCalendarEventDialog, TaxCalendarPeriodDialog } from './day-dialogs.tsx'
import { sampleDocument, TaxCalendarImportDialog } from './import-dialog.tsx'
import {
  useAdminTaxCalendarEvents,
  useAdminTaxCalendarPeriods,
  useDeleteTaxCalendarEvent,
  useDeleteTaxCalendarPeriod,
  useRegenerateAllTaxCalendarTasks,
} from './use-admin-tax-calendar.ts'

const sourceColumn: Column<{ source: string }> = {
  title: '来源',
  value: ({ source }) => source,
  show: ({ source }) => <ToneBadge>{source}</ToneBadge>,
  width: 'w-24',
}

const periodColumns: Column<TaxCalendarPeriod>[] = [
  { title: '月份', value: ({ month }) => `${month} 月`, width: 'w-20' },
  {
    title: '截止日',
    value: ({ due_date: day }) => day,
    show: ({ due_date: day }) => <span className="font-medium tabular-nums">{day}</span>,
    width: 'w-32',
  },
  {
    title: '季度申报',
    value: ({ is_quarterly: isQuarterly }) => (isQuarterly ? '是' : '-'),
    show: ({ is_quarterly: isQuarterly }) =>
      isQuarterly ? <ToneBadge tone="info">是</ToneBadge> : <span className="text-muted-foreground">-</span>,
    width: 'w-24',
  },
  { title: '备注', value: ({ note }) => note || '-' },
  sourceColumn,
]

const eventColumns: Column<TaxCalendarEvent>[] = [
  {
    title: '事项',
    value: ({ display_name: name }) => name,
    show: ({ display_name: name }) => <span className="font-medium">{name}</span>,
  },
  { title: '开始', value: ({ start_date: day }) => day, width: 'w-32' },
  { title: '结束', value: ({ end_date: day }) => day, width: 'w-32' },
  { title: '备注', value: ({ note }) => note || '-' },
  sourceColumn,
]

type Open =
  | { kind: 'period'; record?: TaxCalendarPeriod }
  | { kind: 'event'; record?: TaxCalendarEvent }
  | { kind: 'remove-period'; record: TaxCalendarPeriod }
  | { kind: 'remove-event'; record: TaxCalendarEvent }
  | { kind: 'import' | 'regenerate' }
  | null

interface DaysProps<Row> {
  title: string
  what: string
  list: Asked<readonly Row[]>
  /** There can be one of each kind. */
  most: number
  columns: Column<Row>[]
  nameOf: (row: Row) => string
  empty: string | EmptyRows
  /** Without a row, of a new one; nothing for whoever may only read. */
  onEdit: false | ((row?: Row) => void)
  onRemove: (row: Row) => void
}

function Days<Row extends { id: string }>({ title, most, nameOf, onEdit, onRemove, ...table }: DaysProps<Row>) {
  const { data } = table.list
  return (
    <Card>
      <CardBar title={title}>
        {onEdit && (
          <Button
            type="button"
            size="sm"
            variant="outline"
            disabled={!data || data.length >= most}
            onClick={() => onEdit()}
          >
            <PlusIcon aria-hidden />
            新增
          </Button>
        )}
      </CardBar>
      <DataTable
        {...table}
        label={title}
        keyOf={({ id }) => id}
        actions={
          onEdit
            ? (row) => (
                <RowActs
                  of={nameOf(row)}
                  next={{ label: '编辑', run: () => onEdit(row) }}
                  others={[{ label: '删除', run: () => onRemove(row), isRemoval: true }]}
                />
              )
            : undefined
        }
        actionsWidth="w-24"
      />
    </Card>
  )
}

export default function TaxCalendarAdmin() {
  const { may } = usePermissions()
  const thisYear = yearOf(useToday())
  const [year, setYear] = useState(thisYear)
  const [open, setOpen] = useState<Open>(null)
  const [text, setText] = useState(sampleDocument)
  const [report, setReport] = useState<TaxCalendarImportReport>()
  const [periods, events] = [useAdminTaxCalendarPeriods(year), useAdminTaxCalendarEvents(year)]
  const [removePeriod, removeEvent] = [useDeleteTaxCalendarPeriod(), useDeleteTaxCalendarEvent()]
  const regeneration = useRegenerateAllTaxCalendarTasks()
  const mayChange = may(taxCalendarAdminApi.savePeriod)
  const close = () => setOpen(null)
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
                onClick={() => setOpen({ kind: 'regenerate' })}
              />
              <PageAction icon={UploadSimpleIcon} label="批量导入 JSON" onClick={() => setOpen({ kind: 'import' })} />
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
            onEdit={mayChange && ((record) => setOpen({ kind: 'period', ...(record && { record }) }))}
            onRemove={(record) => setOpen({ kind: 'remove-period', record })}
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
            onEdit={mayChange && ((record) => setOpen({ kind: 'event', ...(record && { record }) }))}
            onRemove={(record) => setOpen({ kind: 'remove-event', record })}
          />
        </TabsContent>
      </Tabs>
      {open?.kind === 'period' && (
        <TaxCalendarPeriodDialog year={year} record={open.record} known={periods.data ?? []} onClose={close} />
      )}
      {open?.kind === 'event' && (
        <TaxCalendarEventDialog year={year} record={open.record} known={events.data ?? []} onClose={close} />
      )}
      {open?.kind === 'import' && (
        <TaxCalendarImportDialog
          year={year}
          text={text}
          onType={setText}
          report={report}
          onReport={setReport}
          onClose={close}
        />
      )}
      {open?.kind === 'remove-period' && (
        <ConfirmDialog
          title="确认删除该月度税期？"
          action="删除"
          onConfirm={() => removePeriod.mutateAsync({ params: { id: open.record.id } })}
          onClose={close}
        >
          {year} 年 {open.record.month} 月，截止日 {open.record.due_date}
        </ConfirmDialog>
      )}
      {open?.kind === 'remove-event' && (
        <ConfirmDialog
          title="确认删除该特殊事项？"
          action="删除"
          onConfirm={() => removeEvent.mutateAsync({ params: { id: open.record.id } })}
          onClose={close}
        >
          {open.record.display_name}，{open.record.start_date} 至 {open.record.end_date}
        </ConfirmDialog>
      )}
      {open?.kind === 'regenerate' && (
        <ConfirmDialog
          title="重算待办"
          action="重算"
          variant="default"
          onConfirm={() => regeneration.mutate(year)}
          onClose={close}
        >
          重新计算 {year} 年所有工作空间的待办任务？已完成的任务不会被影响。
        </ConfirmDialog>
      )}
    </PageContainer>
  )
}
