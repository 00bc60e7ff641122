import { useEffect } from 'react'
import { Button } from '#client/ui/button.tsx'
import type { LimitedPage, Pagination } from '#domain/pagination.ts'

interface AdminListPaginationProps {
  /** As the service tells it, also where that doesn't add up. */
  pagination: Omit<Pagination, 'page_size'>
  /** What is counted: 条, 个来源. */
  unit: string
  onPageChange: (page: number) => void
}

/** The foot of a list that comes in pages. A list that has shrunk goes back, or its end would look like none at all. */
export function AdminListPagination({ pagination, unit, onPageChange }: AdminListPaginationProps) {
  const { page, total } = pagination
  const pages = Math.max(1, pagination.total_pages)
  const isBeyond = page > pages
  useEffect(() => {
    if (isBeyond) onPageChange(pages)
  }, [isBeyond, pages, onPageChange])
  return (
    <nav
      aria-label="分页"
      className="flex flex-wrap items-center gap-2 border-t py-1.5 pr-2 pl-table-cell-x text-muted-foreground text-xs tabular-nums"
    >
      <p className="flex-1 whitespace-nowrap">
        共 {total} {unit}，第 {page} / {pages} 页
      </p>
      <Button type="button" variant="outline" size="sm" disabled={page <= 1} onClick={() => onPageChange(page - 1)}>
        上一页
      </Button>
      <Button type="button" variant="outline" size="sm" disabled={page >= pages} onClick={() => onPageChange(page + 1)}>
        下一页
      </Button>
    </nav>
  )
}

interface ListFootProps {
  list: LimitedPage | undefined
  unit?: string
  onPageChange: (page: number) => void
}

/** The same for lists that tell their limit. One that fits on a page needs none. */
export function ListFoot({ list, unit = '条', onPageChange }: ListFootProps) {
  const { page, total, limit } = list ?? { page: 1, total: 0, limit: 1 }
  if (page === 1 && total <= limit) return null
  const pagination = { page, total, total_pages: Math.ceil(total / limit) }
  return <AdminListPagination pagination={pagination} unit={unit} onPageChange={onPageChange} />
}
