import type { ReactNode } from 'react'
import { Badge } from '#client/ui/badge.tsx'
import { JurisdictionConfig } from '#domain/jurisdictions/index.ts'
import type { Workspace } from '#domain/workspaces/record.ts'

const created = new Intl.DateTimeFormat('zh-CN', {
  year: 'numeric',
  month: 'long',
  day: 'numeric',
  hour: '2-digit',
  minute: '2-digit',
})

const formatCurrency = (amount: number, currency = 'CNY'): string =>
  new Intl.NumberFormat('zh-CN', {
    style: 'currency',
    currency,
    minimumFractionDigits: 2,
    maximumFractionDigits: 2,
  }).format(amount)

const thresholds: Readonly<Record<string, string>> = {
  approaching: '接近门槛',
  exceeded: '已超标',
  converted: '已转换',
}

const Row = ({ label, children }: { label: string; children: ReactNode }) => (
  <div className="flex flex-wrap items-center justify-between gap-2">
    <dt className="text-muted-foreground">{label}</dt>
    <dd className="tabular-nums">{children}</dd>
  </div>
)

export function WorkspaceStatusSection({ saved }: { saved: Workspace }) {
  const { created_at, annual_revenue_threshold_status: threshold, annual_revenue_12m: revenue } = saved
  const { jurisdiction = 'CN', functional_currency: currency = 'CNY' } = saved.jurisdiction_profile ?? {}
  const hasThreshold = JurisdictionConfig[jurisdiction].supportsMainlandVatThreshold
  return (
    <dl className="grid gap-2.5 text-sm">
      <Row label="创建时间">{created_at ? created.format(new Date(created_at)) : '未知'}</Row>
      {hasThreshold && threshold && threshold !== 'safe' && (
        <Row label="销售额监控状态">
          <Badge variant={threshold === 'exceeded' ? 'destructive' : 'warning'}>
            {thresholds[threshold] ?? threshold}
          </Badge>
        </Row>
      )}
      {revenue !== null && revenue !== undefined && (
        <Row label="滚动12个月销售额">
          {jurisdiction === 'CN' ? `${(revenue / 10_000).toFixed(1)} 万元` : formatCurrency(revenue, currency)}
        </Row>
      )}
    </dl>
  )
}
