import { useState } from 'react'
import { useToday } from '#client/core/today.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { Alert, AlertDescription } from '#client/ui/alert.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '#client/ui/card.tsx'
import { Choice } from '#client/ui/choice.tsx'
import { Label } from '#client/ui/label.tsx'
import { ListState } from '#client/ui/list-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { yearOf } from '#domain/dates.ts'
import { type AccountingPeriod, accountingPeriodsApi } from '#domain/period/api.ts'
import type { Workspace } from '#domain/workspaces/record.ts'
import { PeriodHistory } from './period-history.tsx'
import { useAccountingPeriods, useInitializeYearPeriods } from './periods.ts'

export function AccountingPeriodsPanel() {
  const { currentWorkspace } = useWorkspace()
  const list = useAccountingPeriods(currentWorkspace?.id ?? '')
  const loading = <LoadingIndicator tone="muted" className="py-10" />
  if (!currentWorkspace) return loading
  return (
    <ListState list={list} what="会计期间" failure="无法加载会计期间" loading={loading}>
      {(periods) => (
        <>
          <YearCard workspace={currentWorkspace} periods={periods} />
          <PeriodHistory company={currentWorkspace} />
        </>
      )}
    </ListState>
  )
}

const counts: Readonly<Record<string, string>> = {
  general: '(一般纳税人:12月 + 4季 + 1年 = 17个)',
  small_scale: '(小规模纳税人:4季 + 1年 = 5个)',
  individual: '(个体工商户:4季 + 1年 = 5个)',
}

interface YearCardProps {
  workspace: Workspace
  periods: readonly AccountingPeriod[]
}

/** Suggests the first of this year and the next two that has no periods, until somebody picks a year. */
function YearCard({ workspace, periods }: YearCardProps) {
  const mayCreate = usePermissions().may(accountingPeriodsApi.createYear)
  const thisYear = yearOf(useToday())
  const [picked, setPicked] = useState<number | null>(null)
  const { mutate, isPending } = useInitializeYearPeriods()

  const initialized = new Set(periods.map(({ year }) => year))
  const recommended = [thisYear, thisYear + 1, thisYear + 2].find((year) => !initialized.has(year))
  const chosen = picked ?? recommended ?? thisYear
  const isDone = initialized.has(chosen)
  const around = [-1, 0, 1, 2].map((distance) => thisYear + distance)
  const years = [...new Set([...initialized, ...around])].sort((one, other) => other - one)

  const noteFor = (year: number): string => {
    if (year === recommended) return ' 推荐'
    if (initialized.has(year)) return ' (已初始化)'
    if (year === thisYear) return ' (当年)'
    return year < thisYear ? ' (历史)' : ''
  }
  return (
    <Card>
      <CardHeader>
        <CardTitle>初始化会计期间</CardTitle>
        <CardDescription>为指定年份创建会计期间 {counts[workspace.taxpayer_type ?? '']}</CardDescription>
      </CardHeader>
      <CardContent className="grid gap-3">
        <div className="flex items-center gap-2">
          <Label htmlFor="period-year">选择年份</Label>
          {chosen === recommended && <ToneBadge>智能推荐</ToneBadge>}
          {isDone && <ToneBadge>已初始化</ToneBadge>}
        </div>
        <div className="flex flex-wrap gap-2">
          <div className="w-48">
            <Choice
              id="period-year"
              value={String(chosen)}
              options={years.map((year) => ({ value: String(year), label: `${year}年${noteFor(year)}` }))}
              onChange={(year) => setPicked(Number(year))}
            />
          </div>
          <Button
            type="button"
            disabled={isPending || !mayCreate || isDone}
            onClick={() => mutate({ workspaceId: workspace.id, year: chosen, taxpayerType: workspace.taxpayer_type })}
          >
            {isPending && <LoadingIndicator label="正在创建" />}
            {isDone ? '已初始化' : '初始化期间'}
          </Button>
        </div>
        <p className="text-muted-foreground text-sm">
          初始化会计期间将根据纳税人类型创建相应数量的期间记录。如果该年份的期间已存在,将显示错误提示。
        </p>
        {recommended && recommended !== chosen && (
          <Alert>
            <AlertDescription>建议创建{recommended}年的会计期间</AlertDescription>
          </Alert>
        )}
      </CardContent>
    </Card>
  )
}
