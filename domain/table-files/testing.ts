import type { TableFile } from './api.ts'
import { FaultyTable } from './checked-rows.ts'

/** A file of these lines, as the service reads it. */
export const tableOf = (lines: readonly (readonly string[])[]): TableFile => ({
  rows: lines.map((cells, place) => ({ line: place + 1, cells: [...cells] })),
  is_whole: true,
})

/** What an import finds wrong in a file. */
export function faultsOf(read: () => unknown): readonly string[] {
  try {
    read()
  } catch (error) {
    if (error instanceof FaultyTable) return error.faults
    throw error
  }
  return []
}
