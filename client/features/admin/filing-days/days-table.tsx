/*
 * Draws one kind of announced day as a card with a table, and runs the adding, editing and
 * deleting around it. The caller supplies the columns, the form and the removal call, so periods
 * and events share the same flow. A row action or the add button only sets local state; that state
 * then opens the form or the confirmation, and closing either one sets it back to null.
 */
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { type ReactNode, useState } from 'react'
import { newestOf } from '#client/shell/newest-of.ts'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { type Column, DataTable, type EmptyRows } from '#client/ui/data-table.tsx'
import type { Asked } from '#client/ui/list-state.tsx'
import { RowActs } from '#client/ui/row-acts.tsx'
import type { TaxCalendarEvent, TaxCalendarPeriod } from '#domain/tax/calendar/admin-api.ts'

/**
 * Needs nothing of a row but its source, which lets both column lists below use it.
 */
const sourceColumn: Column<{ source: string }> = {
  title: '来源',
  value: ({ source }) => source,
  show: ({ source }) => <ToneBadge>{source}</ToneBadge>,
  width: 'w-24',
}

/**
 * In these columns value gives the plain text and show the styled cell for the same field.
 */
export const periodColumns: Column<TaxCalendarPeriod>[] = [
  { title: '月份', value: ({ month }) => `${month} 月`, width: 'w-20' },
  {
    title: '截止日',
    value: ({ due_date: day }) => day,
    show: ({ due_date: day }) => <span className="font-medium tabular-nums">{day}</span>,
    width: 'w-32',
  },
  {
    title: '季度申报',
    // Keeps the same words as the badge and the dash drawn by show; change them together.
    value: ({ is_quarterly: isQuarterly }) => (isQuarterly ? '是' : '-'),
    show: ({ is_quarterly: isQuarterly }) =>
      isQuarterly ? <ToneBadge tone="info">是</ToneBadge> : <span className="text-muted-foreground">-</span>,
    width: 'w-24',
  },
  { title: '备注', value: ({ note }) => note || '-' },
  sourceColumn,
]

export const eventColumns: Column<TaxCalendarEvent>[] = [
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

/**
 * Days uses some of these itself and passes the rest on to DataTable, list included.
 */
interface DaysProps<Row> {
  title: string
  /**
   * The kind of record in words, put into the title of the deletion question.
   */
  what: string
  list: Asked<readonly Row[]>
  /** There can be one of each kind. */
  most: number
  columns: Column<Row>[]
  /**
   * Tells the action buttons of one row from those of another, as in "编辑 1 月".
   */
  nameOf: (row: Row) => string
  empty: string | EmptyRows
  /**
   * When false, both the add button and the row actions are left out.
   */
  mayChange: boolean
  /** The dialog in which one is written; without a row, a new one. */
  form: (row: Row | undefined, onClose: () => void) => ReactNode
  remove: (row: Row) => Promise<unknown>
  /** What the question before a deletion tells of the row. */
  factsOf: (row: Row) => string
}

/** The announced days of one kind in a year. */
export function Days<Row extends { id: string }>({
  title,
  most,
  nameOf,
  mayChange,
  form,
  remove,
  factsOf,
  ...table
}: DaysProps<Row>) {
  // Undefined until the list has been answered. The add button waits for it, since the number of
  // rows, and so the free months or types, isn't known before.
  const { data } = table.list
  // The string 'new' stands for a record without a row, and null for a closed form. An edited row
  // is held as it was when clicked, so newestOf looks it up in the current data at each render; a
  // colleague's change thus reaches a form that is already open.
  const [written, setWritten] = useState<Row | 'new' | null>(null)
  // The row awaiting confirmation. Nothing is removed until the dialog's onConfirm calls remove
  // with it.
  const [removed, setRemoved] = useState<Row | null>(null)
  const actions = (row: Row) => (
    <RowActs
      of={nameOf(row)}
      next={{ label: '编辑', run: () => setWritten(row) }}
      others={[{ label: '删除', run: () => setRemoved(row), isRemoval: true }]}
    />
  )
  return (
    <Card>
      <CardBar title={title}>
        {mayChange && (
          <Button
            type="button"
            size="sm"
            variant="outline"
            disabled={!data || data.length >= most}
            onClick={() => setWritten('new')}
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
        actions={mayChange ? actions : undefined}
        actionsWidth="w-24"
      />
      {written && form(written === 'new' ? undefined : newestOf(data, written), () => setWritten(null))}
      {removed && (
        <ConfirmDialog
          title={`确认删除该${table.what}？`}
          action="删除"
          onConfirm={() => remove(removed)}
          onClose={() => setRemoved(null)}
        >
          {factsOf(removed)}
        </ConfirmDialog>
      )}
    </Card>
  )
}
