import { useNavigate } from 'react-router'
import { bookFamilies } from '#client/core/books.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { RowAction } from '#client/ui/row-action.tsx'
import { absolute, formatAmount, toCents } from '#domain/money.ts'
import type { AccountingPeriod } from '#domain/period/api.ts'
import { type ProfitTransferResult, periodEndApi } from '#domain/period-end/api.ts'
import { addressIn } from './addresses.ts'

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

/** Asks nothing first: what is transferred can be added to by a further press. */
export function useProfitTransfer(period: AccountingPeriod) {
  const currency = useBookCurrency()
  const { may } = usePermissions()
  const { mutate, isPending } = useWrite(periodEndApi.transferProfit, {
    action: '损益结转',
    done: ({ entry_number = '' }) => `损益结转成功，凭证号: ${entry_number}`,
    more: (answer) => whatWasTransferred(answer, currency),
    refreshes: bookFamilies,
    isStep: true,
  })
  return {
    isPending,
    isAllowed: may(periodEndApi.transferProfit),
    run: () => mutate({ body: { p_workspace_id: period.workspace_id, p_period_id: period.id } }),
  }
}

export function QuickActions({ period }: { period: AccountingPeriod }) {
  const navigate = useNavigate()
  const { canView } = usePermissions()
  const transfer = useProfitTransfer(period)
  const open = (route: string) => void navigate(addressIn(route, period))
  return (
    <section
      aria-label="快捷操作"
      className="flex min-h-table-head flex-wrap items-center gap-x-2 border-t bg-sidebar px-table-cell-x"
    >
      <h3 className="font-medium text-sm">快捷操作</h3>
      <div className="ml-auto flex flex-wrap">
        <RowAction disabled={!canView} onClick={() => open('/trial-balance')}>
          试算平衡检查
        </RowAction>
        <RowAction disabled={transfer.isPending || !transfer.isAllowed} onClick={transfer.run}>
          {transfer.isPending && <LoadingIndicator label="正在结转" />}
          损益结转
        </RowAction>
        <RowAction disabled={!canView} onClick={() => open('/reports')}>
          生成财务报表
        </RowAction>
      </div>
    </section>
  )
}
