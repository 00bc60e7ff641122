/*
 * Chooses between two alerts from the status of the business view, or renders nothing without a
 * context. It only informs: the view is neither switched nor enabled here.
 */
import { Link } from 'react-router'
import { Alert, AlertDescription, AlertTitle } from '#client/ui/alert.tsx'
import type { BusinessViewContext } from '#domain/workspaces/business-view.ts'

/** Tells whether the line of business that the address asks for applies to this company. */
export function BusinessViewNotice({ context }: { context: BusinessViewContext | null }) {
  if (!context) return null
  const { key, status, label, functionalCurrency } = context
  if (status === 'active') {
    return (
      <Alert>
        <AlertTitle>{label} · 当前工作区</AlertTitle>
        <AlertDescription>
          继续使用现有页面、权限和审计记录；金额按当前工作区功能本位币 {functionalCurrency} 处理。
        </AlertDescription>
      </Alert>
    )
  }
  // Every status other than 'active' ends here, without telling them apart. Only the
  // 'cross-border' view adds a link to the settings, where a mainland workspace can turn it on by
  // hand.
  return (
    <Alert>
      <AlertTitle>当前工作区不适用此业务视图</AlertTitle>
      <AlertDescription>
        已保留在当前通用页面，不会切换主体或创建另一套数据。
        {key === 'cross-border' && (
          <>
            {' '}
            内地工作区可在{' '}
            <Link to="/settings/workspace/view" className="text-primary underline underline-offset-4">
              视图设置
            </Link>{' '}
            中手动启用。
          </>
        )}
      </AlertDescription>
    </Alert>
  )
}
