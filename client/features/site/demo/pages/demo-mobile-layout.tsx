/*
 * Draws a demo page for the phone. The layout kind of the module picks a component, first from the
 * site's own mobilePages and otherwise from the two views here, and all of them receive the same
 * props.
 */
import { cn } from '#client/ui/cn.ts'
import type { DemoMobileProps } from '../records.ts'
import { MobileList, MobileTiles } from './mobile-pieces.tsx'
import { DemoActionGrid, DemoBadge, DemoCard, DemoHeaderCard, DemoLine, DemoMetricGrid } from './pieces.tsx'

/**
 * The badge shows the status of the first capability, so the order of that list matters; for
 * us-company it reads US.
 */
const RegionalPage = ({ module, config, onAction }: DemoMobileProps) => (
  <>
    <DemoCard>
      <DemoHeaderCard title={module.workspaceTitle} subtitle={module.workspaceMeta}>
        <DemoBadge tone="success">{module.capabilities[0]?.status}</DemoBadge>
      </DemoHeaderCard>
      <DemoMetricGrid metrics={module.metrics} />
    </DemoCard>
    <MobileList title={config.recommendationTitle}>
      <DemoActionGrid actions={module.actions} onAction={onAction} />
    </MobileList>
  </>
)

/**
 * The summary takes the second to fourth metrics, and the tiles below repeat them after the first.
 * Values longer than nine characters get smaller type to fit a third of the width.
 */
const Overview = ({ module }: DemoMobileProps) => (
  <>
    <DemoCard className="border-primary/40">
      <div className="flex items-center justify-between px-3 pt-2.5 text-sm">
        <span className="font-semibold">本月收支概览</span>
        <span className="text-muted-foreground">7 月</span>
      </div>
      <dl className="grid grid-cols-3 gap-2 px-3 pt-1.5 pb-2.5">
        {module.metrics.slice(1, 4).map(({ label, value }) => (
          <div key={label} className="min-w-0">
            <dt className="truncate text-muted-foreground text-xs">{label}</dt>
            <dd className={cn('font-semibold tabular-nums wrap-anywhere', value.length > 9 ? 'text-xs' : 'text-sm')}>
              {value}
            </dd>
          </div>
        ))}
      </dl>
    </DemoCard>
    <MobileTiles metrics={module.metrics} />
    <MobileList title="待处理事项">
      {module.todos.map((todo) => (
        <DemoLine key={todo}>{todo}</DemoLine>
      ))}
    </MobileList>
  </>
)

export function DemoMobileLayout(props: DemoMobileProps) {
  const { module, config } = props
  // A site's own component wins even for the regional layout.
  const Page = config.mobilePages[module.layout] ?? (module.layout === 'regional-workspace' ? RegionalPage : Overview)
  return (
    <div className="grid gap-3">
      <Page {...props} />
    </div>
  )
}
