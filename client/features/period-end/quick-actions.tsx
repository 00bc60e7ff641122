import { useNavigate } from 'react-router'
import { bookFamilies } from '#client/core/books.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import type { AccountingPeriod } from '#domain/period/api.ts'
import { periodEndApi } from '#domain/period-end/api.ts'
import { addressIn } from './addresses.ts'

interface QuickActionsProps {
  workspaceId: string
  period: AccountingPeriod | null
}

export function QuickActions({ workspaceId, period }: QuickActionsProps) {
  const navigate = useNavigate()
  const { may, canView } = usePermissions()
  const transfer = useWrite(periodEndApi.transferProfit, {
    action: '损益结转',
    done: ({ entry_number = '' }) => `损益结转成功，凭证号: ${entry_number}`,
    more: ({ entry_number }) => (entry_number ? undefined : '本年没有需要结转的损益'),
    refreshes: bookFamilies,
    isStep: true,
  })
  const open = (route: string) => void navigate(period ? addressIn(route, period) : route)
  return (
    <Card role="region" aria-label="快捷操作" className="@container">
      <CardBar title="快捷操作" />
      <div className="grid gap-2 p-3 @min-md:grid-cols-3">
        <Button type="button" variant="outline" disabled={!canView} onClick={() => open('/trial-balance')}>
          试算平衡检查
        </Button>
        <Button
          type="button"
          variant="outline"
          disabled={transfer.isPending || !may(periodEndApi.transferProfit)}
          onClick={() =>
            transfer.mutate({ body: { p_workspace_id: workspaceId, ...(period && { p_period_id: period.id }) } })
          }
        >
          {transfer.isPending && <LoadingIndicator label="正在结转" />}
          损益结转
        </Button>
        <Button type="button" variant="outline" disabled={!canView} onClick={() => open('/reports')}>
          生成财务报表
        </Button>
      </div>
    </Card>
  )
}
