import type { ReactNode } from 'react'
import { AmountText } from '#client/ui/amount-cell.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Card, CardTitle } from '#client/ui/card.tsx'
import { formatFigure } from '#domain/money.ts'
import { labelIn } from '#domain/options.ts'
import type { HkProfitsTaxWorkpaper, MoComplementaryTaxWorkpaper } from '#domain/tax/workpapers/api.ts'
import { type WorkpaperKind, WorkpaperKinds } from '#domain/tax/workpapers/kinds.ts'

export type Workpaper = HkProfitsTaxWorkpaper | MoComplementaryTaxWorkpaper

const yearAndRules = (workpaper: Workpaper) =>
  'income_year' in workpaper
    ? ([workpaper.income_year, workpaper.annual_rule_version] as const)
    : ([workpaper.year_of_assessment, workpaper.rule_version] as const)

interface WorkpaperCardProps {
  kind: WorkpaperKind
  workpaper: Workpaper
  /** What can be done with it. */
  children: ReactNode
}

export function WorkpaperCard({ kind, workpaper, children }: WorkpaperCardProps) {
  const { statuses, amounts } = WorkpaperKinds[kind]
  const [year, rules] = yearAndRules(workpaper)
  const figures: Readonly<Record<string, unknown>> = { ...workpaper }
  return (
    <Card className="flex flex-col gap-3 p-card">
      <div className="grid gap-1">
        <div className="flex flex-wrap items-center gap-2">
          <CardTitle>{year}</CardTitle>
          <ToneBadge>{labelIn(statuses, '')(workpaper.status)}</ToneBadge>
          <ToneBadge className="ml-auto">{workpaper.workpaper_currency}</ToneBadge>
        </div>
        <p className="text-muted-foreground text-sm">
          {workpaper.accounts_period_end} · {rules}
        </p>
      </div>
      <dl className="grid gap-1 text-sm">
        {amounts.map(({ value, label }) => (
          <div key={value} className="flex justify-between gap-3">
            <dt className="text-muted-foreground">{label}</dt>
            <dd>
              <AmountText amount={formatFigure(String(figures[value]))} />
            </dd>
          </div>
        ))}
      </dl>
      <div className="mt-auto flex flex-wrap gap-2">{children}</div>
    </Card>
  )
}
