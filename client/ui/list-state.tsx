import type { ReactNode } from 'react'
import { classifyError, describeFailure } from '#domain/failures.ts'
import { ErrorState } from './error-state.tsx'
import { ForbiddenState } from './forbidden-state.tsx'
import { TableSkeleton } from './skeleton.tsx'
import { WithSlowNote } from './slow-note.tsx'

/** What a screen knows of a list that it has asked for; a query's result is one. */
export interface Asked<Data> {
  data: Data | undefined
  error: Error | null
  refetch: () => unknown
}

/** For what came with something else. */
export const listed = <Data,>(data: Data): Asked<Data> => ({
  data,
  error: null,
  refetch: () => undefined,
})

interface ListStateProps<Data> {
  list: Asked<Data>
  /** What the list holds: "凭证". */
  what?: string
  /** Where the list has a title of its own for a failure; the reason stands below it then. */
  failure?: string
  loading?: ReactNode
  /** Draws what has come. */
  children: (data: Data) => ReactNode
}

/**
 * Stands in for a list while it loads, when it failed or may not be seen. Rows that are there already stay when a later
 * try fails.
 */
export function ListState<Data>({ list, what, failure, loading, children }: ListStateProps<Data>) {
  const { data, error, refetch } = list
  if (data !== undefined) return children(data)
  if (!error) return <WithSlowNote>{loading ?? <TableSkeleton rows={8} columns={5} />}</WithSlowNote>
  if (classifyError(error) === 'PERMISSION') return <ForbiddenState what={what} />
  const reason = describeFailure(error).text
  return (
    <ErrorState
      variant="bare"
      title={failure ?? `加载失败：${reason.replace(/。$/, '')}`}
      message={failure ? reason : `已保存的${what ?? '数据'}不受影响。`}
      error={error}
      onRetry={() => void refetch()}
    />
  )
}
