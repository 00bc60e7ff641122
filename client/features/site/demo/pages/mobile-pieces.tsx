/*
 * Two building blocks of the phone pages: a grid of metric tiles and a titled card around whatever
 * it is given.
 */
import type { ReactNode } from 'react'
import type { DemoMetric } from '../records.ts'
import { DemoCard, DemoHeaderCard } from './pieces.tsx'

/**
 * Shows at most the first four metrics and drops the rest. Labels are the React keys, so they must
 * differ.
 */
export const MobileTiles = ({ metrics, hasNotes = false }: { metrics: readonly DemoMetric[]; hasNotes?: boolean }) => (
  <dl className="grid grid-cols-2 gap-3">
    {metrics.slice(0, 4).map(({ label, value, note }) => (
      <div key={label} className="min-w-0 rounded-card border bg-card px-3 py-2 shadow-sm">
        <dt className="truncate text-muted-foreground text-xs">{label}</dt>
        <dd className="truncate font-semibold text-base tabular-nums">{value}</dd>
        {hasNotes && <dd className="truncate text-muted-foreground text-xs">{note}</dd>}
      </div>
    ))}
  </dl>
)

/**
 * The badge lands at the right end of the header; without one that place stays empty.
 */
export const MobileList = ({ title, badge, children }: { title: string; badge?: ReactNode; children: ReactNode }) => (
  <DemoCard>
    <DemoHeaderCard title={title}>{badge}</DemoHeaderCard>
    {children}
  </DemoCard>
)
