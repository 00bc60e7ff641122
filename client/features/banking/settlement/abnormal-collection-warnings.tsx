import { WarningIcon } from '@phosphor-icons/react/Warning'
import { useNavigate } from 'react-router'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardDescription, CardTitle } from '#client/ui/card.tsx'
import type { AbnormalCollectionWarning } from '#domain/banking/settlement/api.ts'
import { formatAmount } from '#domain/money.ts'
import { formatRate } from './collection-rate.tsx'

interface AbnormalCollectionWarningsProps {
  warnings: readonly AbnormalCollectionWarning[]
  /** Takes a warning off this result. */
  onHandled: (customer: string) => void
}

export function AbnormalCollectionWarnings({ warnings, onHandled }: AbnormalCollectionWarningsProps) {
  const navigate = useNavigate()
  if (warnings.length === 0) return null
  return (
    <Card className="border-warning/40 shadow-none">
      <div className="grid gap-0.5 border-b bg-warning/10 px-4 py-2.5">
        <CardTitle className="flex items-center gap-1.5 text-warning">
          <WarningIcon aria-hidden className="size-icon" />
          异常回款率预警
        </CardTitle>
        <CardDescription>以下客户回款率异常（30%-70%），可能存在多开发票或业务变更</CardDescription>
      </div>
      <ul className="max-h-72 divide-y overflow-y-auto text-sm">
        {warnings.map(({ customer, net, received, rate, suggestion }) => (
          <li key={customer} className="grid gap-1.5 px-4 py-3">
            <div className="flex flex-wrap items-center justify-between gap-x-3 gap-y-1">
              <span className="min-w-0 break-words font-medium">{customer}</span>
              <ToneBadge tone="warning">回款率: {formatRate(rate)} (异常)</ToneBadge>
            </div>
            <p className="text-muted-foreground tabular-nums">
              应收: {formatAmount(net)} | 已收: {formatAmount(received)}
            </p>
            <p>💡 {suggestion}</p>
            <div className="flex flex-wrap justify-end gap-2">
              <Button
                type="button"
                size="sm"
                variant="outline"
                onClick={() => void navigate(`/invoices?${new URLSearchParams({ search: customer })}`)}
              >
                查看详情
              </Button>
              <Button type="button" size="sm" variant="secondary" onClick={() => onHandled(customer)}>
                标记已处理
              </Button>
            </div>
          </li>
        ))}
      </ul>
    </Card>
  )
}
