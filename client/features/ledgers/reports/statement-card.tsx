import type { ReactNode } from 'react'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { Card } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { useHasCards } from '#client/ui/page-place.tsx'
import { useElementWidth } from '#client/ui/use-element-width.ts'
import { basisNote, besideEachOther, rowsOf, type Sheet, type SheetRow } from './sheets.ts'
import { StatementPhone } from './statement-phone.tsx'
import { StatementTable } from './statement-table.tsx'

interface StatementCardProps {
  sheet: Sheet
  nameOf?: (row: SheetRow) => ReactNode
  /** What can be done with it. */
  actions?: ReactNode
  /** Below the lines. */
  children?: ReactNode
}

/** Below it two sides don't fit beside each other. */
const bothSides = 1000

export function StatementCard({ sheet, nameOf, actions, children }: StatementCardProps) {
  const isPhone = useHasCards()
  const { element, width } = useElementWidth<HTMLDivElement>()
  const isBeside = sheet.parts.length > 1 && width >= bothSides
  const rows = isBeside ? besideEachOther(sheet.parts) : sheet.parts.map(rowsOf)
  const isNarrow = sheet.parts.length === 1 && sheet.parts[0]?.columns.length === 2
  return (
    <Card ref={element} className={cn(isNarrow && 'mx-auto w-full max-w-5xl')}>
      <StatementHead sheet={sheet} isPhone={isPhone}>
        {actions}
      </StatementHead>
      {sheet.header.gap && (
        <p role="note" className="border-b px-table-cell-x py-2 text-muted-foreground text-xs">
          {sheet.header.gap}
        </p>
      )}
      {isPhone ? (
        <StatementPhone sheet={sheet} nameOf={nameOf}>
          {children}
        </StatementPhone>
      ) : (
        <>
          <div className={cn('grid', isBeside && 'grid-cols-2 divide-x')}>
            {sheet.parts.map((part, side) => (
              <StatementTable
                key={part.title}
                label={`${sheet.name} ${part.title}`}
                part={part}
                rows={rows[side] ?? []}
                nameOf={nameOf}
              />
            ))}
          </div>
          {children}
        </>
      )}
    </Card>
  )
}

interface StatementHeadProps {
  sheet: Sheet
  isPhone: boolean
  children: ReactNode
}

function StatementHead({ sheet: { name, header, isDay }, isPhone, children }: StatementHeadProps) {
  const jurisdiction = useWorkspace().currentWorkspace?.jurisdiction_profile.jurisdiction
  const note = basisNote(jurisdiction, header)
  if (isPhone) {
    const days = isDay ? header.period_end : `${header.period_start} ~ ${header.period_end}`
    return (
      <header className="grid gap-0.5 border-b p-3 text-center">
        <h2 className="font-semibold text-base">{name}</h2>
        <p className="text-muted-foreground text-sm tabular-nums">
          {days} · {header.unit}
        </p>
        <p className="text-muted-foreground text-xs">{note}</p>
      </header>
    )
  }
  const facts = [
    ['纳税人识别号:', header.taxpayer_id || '-'],
    ['纳税人名称:', header.taxpayer_name || '-'],
    ...(isDay
      ? [['期末日期:', header.period_end]]
      : [
          ['所属期起:', header.period_start],
          ['所属期止:', header.period_end],
        ]),
  ]
  return (
    <header className="border-b">
      <div className="grid grid-cols-[1fr_auto_1fr] items-center gap-3 px-table-cell-x py-2">
        <p className="text-muted-foreground text-xs">
          {header.report_code} 单位：{header.unit}
        </p>
        <div className="text-center">
          <h2 className="font-semibold text-base leading-snug">{name}</h2>
          <p className="text-muted-foreground text-xs">{note}</p>
        </div>
        <div className="justify-self-end">{children}</div>
      </div>
      <dl className="flex flex-wrap justify-between gap-x-6 gap-y-1 bg-muted/50 px-table-cell-x py-1.5 text-xs">
        {facts.map(([label, value]) => (
          <div key={label} className="flex gap-1.5">
            <dt className="text-muted-foreground">{label}</dt>
            <dd className="tabular-nums">{value}</dd>
          </div>
        ))}
      </dl>
    </header>
  )
}
