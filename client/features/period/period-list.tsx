import { useState } from 'react'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { Badge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '#client/ui/card.tsx'
import { Choice } from '#client/ui/choice.tsx'
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '#client/ui/table.tsx'
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#client/ui/tabs.tsx'
import type { AccountingPeriod, PeriodType } from '#domain/period/api.ts'
import type { Workspace } from '#domain/workspaces/record.ts'
import { usePeriodStep } from './periods.ts'

const filters = [
  { value: 'all', label: '全部期间' },
  { value: 'month', label: '仅月度' },
  { value: 'quarter', label: '仅季度' },
  { value: 'year', label: '仅年度' },
] as const

const typeNames: Readonly<Record<PeriodType, string>> = { month: '月度', quarter: '季度', year: '年度' }

const statuses = {
  open: { label: '开放中', variant: 'success' },
  closed: { label: '已结账', variant: 'secondary' },
  locked: { label: '已锁定', variant: 'outline' },
  future: { label: '未来', variant: 'outline' },
} as const

function nameOf({ period_type: type, year, month, quarter }: AccountingPeriod): string {
  if (type === 'month') return `${year}年${month}月`
  return type === 'quarter' ? `${year}年第${quarter}季度` : `${year}年度`
}

const types: readonly PeriodType[] = ['month', 'quarter', 'year']
const byCalendar = (one: AccountingPeriod, other: AccountingPeriod): number =>
  types.indexOf(one.period_type) - types.indexOf(other.period_type) || one.start_date.localeCompare(other.start_date)

interface PeriodListProps {
  workspace: Workspace
  periods: readonly AccountingPeriod[]
}

export function PeriodList({ workspace, periods }: PeriodListProps) {
  const [type, setType] = useState<(typeof filters)[number]['value']>('all')
  const hasNoMonths = workspace.taxpayer_type === 'small_scale' || workspace.taxpayer_type === 'individual'
  const shown = periods.filter(
    ({ period_type }) => (type === 'all' || period_type === type) && !(hasNoMonths && period_type === 'month'),
  )
  const years = [...new Set(shown.map(({ year }) => year))].sort((one, other) => other - one)
  return (
    <Card>
      <CardHeader className="flex-row flex-wrap items-start justify-between gap-3">
        <div>
          <CardTitle>会计期间列表</CardTitle>
          <CardDescription>查看和管理所有会计期间</CardDescription>
        </div>
        <div className="w-32">
          <Choice label="期间类型" value={type} options={filters} onChange={setType} />
        </div>
      </CardHeader>
      <CardContent>
        {years.length === 0 ? (
          <p className="py-6 text-center text-muted-foreground text-sm">暂无会计期间,请先初始化</p>
        ) : (
          <Tabs key={type} defaultValue={String(years.at(-1))}>
            <TabsList>
              {years.map((year) => (
                <TabsTrigger key={year} value={String(year)}>
                  {year}年
                </TabsTrigger>
              ))}
            </TabsList>
            {years.map((year) => (
              <TabsContent key={year} value={String(year)}>
                <PeriodTable
                  workspaceId={workspace.id}
                  periods={shown.filter((period) => period.year === year).sort(byCalendar)}
                />
              </TabsContent>
            ))}
          </Tabs>
        )}
      </CardContent>
    </Card>
  )
}

const PeriodTable = ({ workspaceId, periods }: { workspaceId: string; periods: readonly AccountingPeriod[] }) => (
  <Table>
    <TableHeader>
      <TableRow>
        {['期间', '类型', '起始日期', '结束日期', '状态', '操作'].map((title) => (
          <TableHead key={title}>{title}</TableHead>
        ))}
      </TableRow>
    </TableHeader>
    <TableBody>
      {periods.map((period) => {
        const { label, variant } = statuses[period.status] ?? { label: period.status, variant: 'outline' }
        return (
          <TableRow key={period.id}>
            <TableCell className="font-medium">{nameOf(period)}</TableCell>
            <TableCell>{typeNames[period.period_type]}</TableCell>
            <TableCell className="tabular-nums">{period.start_date}</TableCell>
            <TableCell className="tabular-nums">{period.end_date}</TableCell>
            <TableCell>
              <Badge variant={variant}>{label}</Badge>
            </TableCell>
            <TableCell>
              <PeriodAction workspaceId={workspaceId} period={period} />
            </TableCell>
          </TableRow>
        )
      })}
    </TableBody>
  </Table>
)

function PeriodAction({ workspaceId, period }: { workspaceId: string; period: AccountingPeriod }) {
  const { canManageSettings } = usePermissions()
  const close = usePeriodStep('close')
  const reopen = usePeriodStep('reopen')
  if (period.status !== 'open' && period.status !== 'closed') return null
  const [step, label] = period.status === 'open' ? ([close, '结账'] as const) : ([reopen, '重开'] as const)
  return (
    <Button
      type="button"
      variant="outline"
      size="sm"
      aria-label={`${label} ${nameOf(period)}`}
      disabled={!canManageSettings || step.isPending}
      onClick={() => step.mutate({ workspaceId, periodId: period.id })}
    >
      {label}
    </Button>
  )
}
