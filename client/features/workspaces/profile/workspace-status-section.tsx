import type { ReactNode } from 'react'
import { ToneBadge } from '#client/ui/badge.tsx'
import { momentText } from '#client/ui/moment.tsx'
import { JurisdictionConfig } from '#domain/jurisdictions/index.ts'
import type { Workspace } from '#domain/workspaces/record.ts'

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
      <Row label="创建时间">{momentText(created_at, 'time', '未知')}</Row>
      {hasThreshold && threshold && threshold !== 'safe' && (
        <Row label="销售额监控状态">
          <ToneBadge tone={threshold === 'exceeded' ? 'destructive' : 'warning'}>
            {thresholds[threshold] ?? threshold}
          </ToneBadge>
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
