import { useState } from 'react'

/** Where a list in pages stands. Another search or filter begins at its first page. */
export function useListPage() {
  const [page, setPage] = useState(1)
  const fromStart =
    <Value>(set: (value: Value) => void) =>
    (value: Value) => {
      set(value)
      setPage(1)
    }
  return { page, setPage, fromStart }
}
