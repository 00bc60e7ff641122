/*
 * Draws a demo page for the wide window, using the site's own component for the module's layout or
 * else the two-column overview. The outer element is the container named page, whose width
 * TwoColumns measures to decide whether its columns stand side by side.
 */
import type { DemoPageProps } from '../records.ts'
import {
  DemoActionGrid,
  DemoBadge,
  DemoBars,
  DemoCapabilities,
  DemoCard,
  DemoHeaderCard,
  DemoMetricGrid,
  TwoColumns,
} from './pieces.tsx'
import { DemoTaskCard } from './task-card.tsx'

/** To-dos and next steps at the left, the company's state at the right. */
const Overview = (props: DemoPageProps) => {
  // The metrics are followed by capabilities on a regional page and by a bar chart elsewhere; the
  // chart's heights are fixed and don't come from the module.
  const { module, demoConfig, onAction } = props
  return (
    <TwoColumns>
      <div className="grid gap-3">
        <DemoTaskCard {...props} />
        <DemoCard>
          <DemoHeaderCard title={demoConfig.recommendationTitle} subtitle={demoConfig.recommendationDescription} />
          <DemoActionGrid actions={module.actions} onAction={onAction} />
        </DemoCard>
      </div>
      <DemoCard>
        <DemoHeaderCard title={module.workspaceTitle} subtitle={module.workspaceMeta}>
          <DemoBadge tone="success">{demoConfig.healthLabel}</DemoBadge>
        </DemoHeaderCard>
        <DemoMetricGrid metrics={module.metrics} />
        <div className="border-t">
          {module.layout === 'regional-workspace' ? (
            <DemoCapabilities capabilities={module.capabilities} className="grid-cols-2" />
          ) : (
            <DemoBars title={demoConfig.trendTitle} heights={[10, 8, 14, 12, 16, 14, 20]} />
          )}
        </div>
      </DemoCard>
    </TwoColumns>
  )
}

export function DemoPageLayout(props: DemoPageProps) {
  // Regional sites pass an empty pages object, so they end up at Overview.
  const Page = props.demoConfig.pages[props.module.layout] ?? Overview
  return (
    <div className="@container/page">
      <div className="grid gap-3">
        <Page {...props} />
      </div>
    </div>
  )
}
