import type { Icon } from '@phosphor-icons/react'
import { type ComponentProps, type CSSProperties, createContext, type ReactNode, use, useId } from 'react'
import { ResponsiveContainer } from 'recharts'
import { formatCount } from '#domain/money.ts'
import { cn } from './cn.ts'

type SeriesColour = { color?: string; theme?: never } | { color?: never; theme: { light: string; dark: string } }

export type ChartConfig = Record<string, { label?: ReactNode; icon?: Icon } & SeriesColour>

const ChartContext = createContext<ChartConfig | null>(null)

export function useChart() {
  const config = use(ChartContext)
  if (!config) throw new Error('useChart must be used within a <ChartContainer />')
  return config
}

/** A series' colour for `fill` and `stroke`; works for any key, also one taken from data such as an account's name. */
export const seriesColour = (key: string) => `var(--color-${CSS.escape(key)})`

/** Keys and colours may come from data, so neither reaches the style sheet as raw text. */
export function ChartStyle({ id, config }: { id: string; config: ChartConfig }) {
  const declarations = (theme: 'light' | 'dark') =>
    Object.entries(config).flatMap(([key, { theme: colours, color }]) => {
      const colour = colours?.[theme] ?? color
      return colour && CSS.supports('color', colour) ? [`--color-${CSS.escape(key)}: ${colour};`] : []
    })
  const [light, dark] = [declarations('light'), declarations('dark')]
  if (light.length === 0 && dark.length === 0) return null
  const chart = `[data-chart=${CSS.escape(id)}]`
  return <style>{`${chart} { ${light.join(' ')} }\n.dark ${chart} { ${dark.join(' ')} }`}</style>
}

const libraryParts = [
  // The library writes its own grey into the element's style.
  "[&_.recharts-text[fill='#666']]:fill-muted-foreground!",
  "[&_.recharts-cartesian-grid_line[stroke='#ccc']]:stroke-border [&_.recharts-polar-grid_[stroke='#ccc']]:stroke-border",
  "[&_.recharts-reference-line_[stroke='#ccc']]:stroke-border [&_.recharts-curve.recharts-tooltip-cursor]:stroke-border",
  '[&_.recharts-radial-bar-background-sector]:fill-muted [&_.recharts-rectangle.recharts-tooltip-cursor]:fill-muted',
  '[&_.recharts-rectangle.recharts-tooltip-cursor]:stroke-transparent',
  "[&_.recharts-dot[stroke='#fff']]:stroke-transparent [&_.recharts-sector[stroke='#fff']]:stroke-transparent",
  '[&_.recharts-layer]:outline-none [&_.recharts-sector]:outline-none [&_.recharts-surface]:outline-none',
]

interface ChartContainerProps extends ComponentProps<'div'> {
  config: ChartConfig
  children: ComponentProps<typeof ResponsiveContainer>['children']
}

export function ChartContainer({ id, config, className, children, ...props }: ChartContainerProps) {
  const ownId = useId().replaceAll(':', '')
  const chartId = `chart-${id ?? ownId}`
  return (
    <ChartContext value={config}>
      <div
        data-slot="chart"
        data-chart={chartId}
        className={cn('flex aspect-video justify-center text-xs tabular-nums', libraryParts, className)}
        {...props}
      >
        <ChartStyle id={chartId} config={config} />
        <ResponsiveContainer>{children}</ResponsiveContainer>
      </div>
    </ChartContext>
  )
}
ChartContainer.displayName = 'Chart'

/** What the chart library hands over for each series. */
export interface ChartItem {
  name?: unknown
  dataKey?: unknown
  value?: unknown
  color?: string
  type?: string
  payload?: unknown
}

const textUnder = (record: unknown, key: string) => {
  if (typeof record !== 'object' || record === null) return undefined
  const value: unknown = Reflect.get(record, key)
  return typeof value === 'string' ? value : undefined
}

/** A data row may name its own series under `key`, as the slices of a pie do. */
export function chartConfigEntry(config: ChartConfig, item: ChartItem, key: string) {
  const named = textUnder(item, key) ?? textUnder(item.payload, key) ?? key
  return config[named] ?? config[key]
}

const keyOf = (...candidates: unknown[]) =>
  String(candidates.find((candidate) => typeof candidate === 'string' || typeof candidate === 'number') ?? 'value')

const indicators = {
  dot: 'size-chart-marker bg-(--marker)',
  line: 'w-chart-line-marker bg-(--marker)',
  dashed: 'w-chart-dashed-marker border-[1.5px] border-dashed border-(--marker) bg-transparent',
}

interface ChartTooltipProps extends Omit<ComponentProps<'div'>, 'children'> {
  active?: boolean
  payload?: readonly ChartItem[]
  indicator?: keyof typeof indicators
  hideLabel?: boolean
  hideIndicator?: boolean
  label?: unknown
  labelFormatter?: (label: ReactNode, payload: readonly ChartItem[]) => ReactNode
  labelClassName?: string
  formatter?: (value: unknown, name: unknown, item: ChartItem, index: number, record: unknown) => ReactNode
  color?: string
  nameKey?: string
  labelKey?: string
}

function headingOf(
  config: ChartConfig,
  payload: readonly ChartItem[],
  { label, labelKey, labelFormatter }: Pick<ChartTooltipProps, 'label' | 'labelKey' | 'labelFormatter'>,
): ReactNode {
  const [first] = payload
  if (!first) return null
  const entry = chartConfigEntry(config, first, keyOf(labelKey, first.dataKey, first.name))
  const text = !labelKey && typeof label === 'string' ? (config[label]?.label ?? label) : entry?.label
  return labelFormatter ? labelFormatter(text, payload) : text
}

const amount = (value: unknown) => (typeof value === 'number' ? formatCount(value) : String(value))

const isPresent = (value: unknown) => value !== undefined && value !== null

/** The tooltip's body: `<Tooltip content={<ChartTooltip />} />`. */
export function ChartTooltip({
  active,
  payload,
  indicator = 'dot',
  hideLabel = false,
  hideIndicator = false,
  label,
  labelFormatter,
  labelClassName,
  formatter,
  color,
  nameKey,
  labelKey,
  className,
}: ChartTooltipProps) {
  const config = useChart()
  if (!active || !payload?.length) return null
  const headingText = hideLabel ? null : headingOf(config, payload, { label, labelKey, labelFormatter })
  const heading = headingText && <div className={cn('font-medium', labelClassName)}>{headingText}</div>
  const nested = payload.length === 1 && indicator !== 'dot'

  const row = (item: ChartItem, index: number) => {
    if (formatter && isPresent(item.value) && item.name)
      return formatter(item.value, item.name, item, index, item.payload)
    const entry = chartConfigEntry(config, item, keyOf(nameKey, item.name, item.dataKey))
    const marker = { '--marker': color ?? textUnder(item.payload, 'fill') ?? item.color } as CSSProperties
    return (
      <>
        {entry?.icon ? (
          <entry.icon aria-hidden className="size-chart-marker shrink-0 text-muted-foreground" />
        ) : (
          !hideIndicator && (
            <span
              style={marker}
              className={cn(
                'shrink-0 rounded-[2px]',
                indicators[indicator],
                indicator !== 'dot' && 'self-stretch',
                nested && indicator === 'dashed' && 'my-chart-nested-marker',
              )}
            />
          )
        )}
        <div className={cn('flex flex-1 justify-between gap-4', nested ? 'items-end' : 'items-center')}>
          <div className="grid gap-1">
            {nested && heading}
            <span className="text-muted-foreground">{entry?.label ?? String(item.name ?? '')}</span>
          </div>
          {isPresent(item.value) && <span className="font-medium tabular-nums">{amount(item.value)}</span>}
        </div>
      </>
    )
  }

  return (
    <div
      data-slot="chart-tooltip-content"
      className={cn(
        'grid min-w-chart-tooltip items-start gap-chart-tooltip-item rounded-popover border bg-background',
        'px-chart-tooltip-x py-chart-tooltip-y text-foreground text-xs shadow-lg',
        className,
      )}
    >
      {!nested && heading}
      {payload.map((item, index) =>
        item.type === 'none' ? null : (
          <div key={keyOf(item.dataKey, item.name, index)} className="flex items-center gap-2">
            {row(item, index)}
          </div>
        ),
      )}
    </div>
  )
}
ChartTooltip.displayName = 'ChartTooltip'

interface ChartLegendProps {
  payload?: readonly ChartItem[]
  hideIcon?: boolean
  verticalAlign?: 'top' | 'bottom' | 'middle'
  nameKey?: string
  className?: string
}

/** The legend's body: `<Legend content={<ChartLegend />} />`. */
export function ChartLegend({
  payload,
  hideIcon = false,
  verticalAlign = 'bottom',
  nameKey,
  className,
}: ChartLegendProps) {
  const config = useChart()
  if (!payload?.length) return null
  return (
    <div
      data-slot="chart-legend-content"
      className={cn(
        'flex flex-wrap items-center justify-center gap-x-4 gap-y-1',
        verticalAlign === 'top' ? 'pb-3' : 'pt-3',
        className,
      )}
    >
      {payload.map((item, index) => {
        if (item.type === 'none') return null
        const key = keyOf(nameKey, item.dataKey)
        const entry = chartConfigEntry(config, item, key)
        return (
          <div key={keyOf(item.dataKey, item.value, index)} className="flex items-center gap-1.5">
            {entry?.icon && !hideIcon ? (
              <entry.icon aria-hidden className="size-3 text-muted-foreground" />
            ) : (
              <span className="size-2 shrink-0 rounded-[2px]" style={{ backgroundColor: item.color }} />
            )}
            {entry?.label}
          </div>
        )
      })}
    </div>
  )
}
