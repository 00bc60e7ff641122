import type { ReactNode } from 'react'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import { listed } from '#client/ui/list-state.tsx'
import type { SheetPart, SheetRow } from './sheets.ts'

/** By a line's level. */
export const indents = ['', 'pl-4', 'pl-8'] as const

const columnsOf = ({ title, columns }: SheetPart, nameOf?: (row: SheetRow) => ReactNode): Column<SheetRow>[] => [
  { title: '行次', value: ({ no }) => String(no ?? ''), isQuiet: true },
  {
    title,
    value: ({ name }) => name,
    isRowName: true,
    show: (row) => <div className={indents[row.level]}>{row.no === null ? row.name : (nameOf?.(row) ?? row.name)}</div>,
  },
  ...columns.map((title, place) => ({
    title,
    value: ({ amounts }: SheetRow) => amounts[place] ?? '',
    isAmount: true,
  })),
]

interface StatementTableProps {
  label: string
  part: SheetPart
  rows: readonly SheetRow[]
  /** A line's name, where there is more to it. */
  nameOf?: (row: SheetRow) => ReactNode
}

export const StatementTable = ({ label, part, rows, nameOf }: StatementTableProps) => (
  <DataTable
    label={label}
    list={listed(rows)}
    columns={columnsOf(part, nameOf)}
    currency={useBookCurrency()}
    markOf={({ mark }) => mark}
    keyOf={(_, place) => String(place)}
    empty=""
  />
)
