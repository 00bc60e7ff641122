import { Button } from '#client/ui/button.tsx'

interface AdminListPaginationProps {
  /** As the service tells it, also where that doesn't add up. */
  pagination: { page: number; total: number; total_pages: number }
  /** What is counted: 条, 个来源. */
  unit: string
  onPageChange: (page: number) => void
}

/** The foot of a list that comes in pages. */
export function AdminListPagination({ pagination, unit, onPageChange }: AdminListPaginationProps) {
  const { page, total } = pagination
  const pages = Math.max(1, pagination.total_pages)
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
  list: { page: number; total: number; limit: number } | undefined
  onPageChange: (page: number) => void
}

/** The same for lists that tell their limit; one that fits on a page needs none. */
export const ListFoot = ({ list, onPageChange }: ListFootProps) =>
  list &&
  list.total > list.limit && (
    <AdminListPagination
      pagination={{ page: list.page, total: list.total, total_pages: Math.ceil(list.total / list.limit) }}
      unit="条"
      onPageChange={onPageChange}
    />
  )
