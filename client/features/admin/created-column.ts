/*
 * Defines a table column for rows with a created_at string, written out by momentText at day
 * precision.
 */
import type { Column } from '#client/ui/data-table.tsx'
import { momentText } from '#client/ui/moment.tsx'

export const createdColumn: Column<{ created_at: string }> = {
  title: '创建时间',
  value: ({ created_at: at }) => momentText(at, 'day'),
  isQuiet: true,
  width: 'w-28',
  isWideOnly: true,
}
