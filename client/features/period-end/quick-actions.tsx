import { useNavigate } from 'react-router'
import { bookFamilies } from '#client/core/books.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { absolute, formatAmount, toCents } from '#domain/money.ts'
import type { AccountingPeriod } from '#domain/period/api.ts'
import { type ProfitTransferResult, periodEndApi } from '#domain/period-end/api.ts'
import { addressIn } from './addresses.ts'

interface QuickActionsProps {
  workspaceId: string
  period: AccountingPeriod | null
}

function whatWasTransferred(
  { description = '损益结转', amount, unposted = 0 }: ProfitTransferResult,
  currency: string,
): string {
  const profit = toCents(amount ?? '0')
  const told =
    amount === undefined
      ? '本年没有需要结转的损益'
      : `${description}：${profit < 0n ? '净亏损' : '净利润'} ${formatAmount(absolute(profit), currency)}`
  return unposted > 0 ? `${told}。还有 ${unposted} 张凭证未过账，过账后请再次点击“损益结转”` : told
}

export function QuickActions({ workspaceId, period }: QuickActionsProps) {
  const navigate = useNavigate()
  const currency = useBookCurrency()
  const { may, canView } = usePermissions()
  const transfer = useWrite(periodEndApi.transferProfit, {
    action: '损益结转',
    done: ({ entry_number = '' }) => `损益结转成功，凭证号: ${entry_number}`,
    more: (answer) => whatWasTransferred(answer, currency),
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
