/*
 * Draws one workpaper as a card with its year, status, currency, period, amounts and a warning
 * when the sums disagree. Hong Kong and Macau records name their year and rule version
 * differently, and yearAndRules hides that from the rest. The amounts shown are those listed for
 * the kind in WorkpaperKinds, while the buttons come from the page as children.
 */
import type { ReactNode } from 'react'
import { AmountText } from '#client/ui/amount-cell.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Card, CardTitle } from '#client/ui/card.tsx'
import { Moment } from '#client/ui/moment.tsx'
import { formatFigure } from '#domain/money.ts'
import { labelIn } from '#domain/options.ts'
import type { HkProfitsTaxWorkpaper, MoComplementaryTaxWorkpaper } from '#domain/tax/workpapers/api.ts'
import { TwoTierElections, type WorkpaperKind, WorkpaperKinds } from '#domain/tax/workpapers/kinds.ts'
import { sumFault } from '#domain/tax/workpapers/sums.ts'

export type Workpaper = HkProfitsTaxWorkpaper | MoComplementaryTaxWorkpaper

/**
 * The page compares these to find twins. Macau years are numbers such as 2025 and Hong Kong years
 * are text such as '2025-26', so strict equality makes sense within one kind.
 */
export const yearOfWorkpaper = (workpaper: Workpaper) => yearAndRules(workpaper)[0]

/**
 * Testing for income_year narrows the union to the Macau shape. The const assertions keep each
 * result a fixed pair of year and rule version, which lets callers take it apart by position.
 */
const yearAndRules = (workpaper: Workpaper) =>
  'income_year' in workpaper
    ? ([workpaper.income_year, workpaper.annual_rule_version] as const)
    : ([workpaper.year_of_assessment, workpaper.rule_version] as const)

interface WorkpaperCardProps {
  kind: WorkpaperKind
  workpaper: Workpaper
  /** Another one is about the same year. */
  hasTwin: boolean
  /** What can be done with it. */
  children: ReactNode
}

export function WorkpaperCard({ kind, workpaper, hasTwin, children }: WorkpaperCardProps) {
  const { statuses, amounts } = WorkpaperKinds[kind]
  const [year, rules] = yearAndRules(workpaper)
  // A plain record allows lookups by names known only at run time. Each amount listed for the kind
  // must exist on the workpaper, or the text 'undefined' would go to formatFigure.
  const figures: Readonly<Record<string, unknown>> = { ...workpaper }
  // A Hong Kong profit of -1200.50 with the other amounts at 0.00 yields a note that the total of
  // -1,200.50 does not agree.
  const fault = sumFault(kind, figures)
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
          {hasTwin && (
            <>
              {' · '}
              <Moment at={workpaper.created_at} form="time" /> 创建
            </>
          )}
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
        {'two_tier_election' in workpaper && (
          <div className="flex justify-between gap-3">
            <dt className="text-muted-foreground">两级制选举</dt>
            <dd>{labelIn(TwoTierElections, '')(workpaper.two_tier_election)}</dd>
          </div>
        )}
      </dl>
      {fault && <p className="text-warning text-xs">{fault}</p>}
      <div className="mt-auto flex flex-wrap gap-2">{children}</div>
    </Card>
  )
}
