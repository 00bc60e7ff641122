/*
 * Shows one custom ledger as a read-only card on the home page. The view is looked up by id in the
 * list the dashboard query returns, and its latest definition is drawn by CustomLedger in a
 * scrolling area of fixed height.
 */
import { Link } from 'react-router'
import { CustomLedger, useCustomLedgerDashboardViews } from '#client/features/ledgers/index.ts'
import { Alert } from '#client/ui/alert.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { Skeleton } from '#client/ui/skeleton.tsx'

/** One of the company's own ledgers over the books as they are now. */
export function CustomLedgerTile({ viewId }: { viewId: string }) {
  const { data: views, isPending } = useCustomLedgerDashboardViews()
  const view = views?.find(({ id }) => id === viewId)
  // Has to come before the check for a missing view: while the list is loading no view is found
  // either, and the error would flash up.
  if (isPending)
    return (
      <Card className="h-74 p-card">
        <Skeleton className="h-full" />
      </Card>
    )
  // Covers both a list that could not be loaded and an id that is no longer in it.
  if (!view) return <Alert variant="destructive">无法加载自定义账本</Alert>
  const { name, latest_status, latest_definition: definition } = view
  // A view may exist without a saved definition; there is nothing to draw then, which is a plain
  // notice and not an error.
  if (!definition) return <Alert>该账本暂无可查看的已保存版本</Alert>
  return (
    <Card role="region" aria-label={`自定义账本：${name}`} className="flex h-74 flex-col">
      <CardBar title={name} note={latest_status === 'draft' ? '已保存草稿 · 只读预览' : '只读预览'}>
        <Button asChild variant="outline" size="sm">
          <Link to={`/custom-ledgers/${encodeURIComponent(viewId)}`}>打开完整账本</Link>
        </Button>
      </CardBar>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: what scrolls must do so by keyboard too */}
      <div tabIndex={0} className="focus-ring -outline-offset-2 min-h-0 flex-1 overflow-y-auto p-table-cell-x">
        <CustomLedger definition={definition} />
      </div>
    </Card>
  )
}
