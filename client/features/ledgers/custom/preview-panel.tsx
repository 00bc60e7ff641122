import type { ReactNode } from 'react'
import { Alert, AlertDescription, AlertTitle } from '#client/ui/alert.tsx'
import { amountLook } from '#client/ui/amount-cell.tsx'
import { Card } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { ErrorState } from '#client/ui/error-state.tsx'
import { describeFailure } from '#domain/failures.ts'
import type {
  CustomLedgerMetricValue,
  CustomLedgerPreviewResult,
  CustomLedgerRow,
  CustomLedgerSource,
} from '#domain/ledgers/custom/api.ts'
import type { CustomLedgerDefinition } from '#domain/ledgers/custom/definition.ts'
import { CustomLedgerMetrics } from '#domain/ledgers/custom/metrics.ts'
import { CustomLedgerSourceLabels } from '#domain/ledgers/custom/sources.ts'
import { useCustomLedgerPreview } from './custom-ledgers.ts'

/** Draws a custom ledger over the books as they are now, wherever it stands. */
export function CustomLedger({ definition }: { definition: CustomLedgerDefinition }) {
  const { data, error, isPending, refetch } = useCustomLedgerPreview(definition)
  return (
    <CustomLedgerPreviewPanel
      data={data}
      error={data ? null : error}
      isLoading={isPending}
      onRetry={() => void refetch()}
    />
  )
}

interface PanelProps {
  data?: CustomLedgerPreviewResult | undefined
  isLoading?: boolean
  error?: Error | null
  onRetry?: () => void
}

const quiet = 'py-6 text-center text-muted-foreground text-sm'

export function CustomLedgerPreviewPanel({ data, isLoading = false, error, onRetry }: PanelProps) {
  if (isLoading)
    return (
      <p role="status" className={quiet}>
        正在加载账本预览
      </p>
    )
  if (error)
    return (
      <ErrorState
        variant="bare"
        title="无法加载账本预览"
        message={describeFailure(error).text}
        {...(onRetry && { onRetry })}
      />
    )
  const isEmpty = [data?.components, data?.rows, data?.gaps, data?.sourceCoverage].every((part) => !part?.length)
  if (!data || isEmpty) return <p className={quiet}>暂无可预览的数据</p>
  return <Preview data={data} />
}

function Preview({ data }: { data: CustomLedgerPreviewResult }) {
  const { view, components, rows, gaps = [], sourceCoverage = [] } = data
  const hasTable = components.some(({ type }) => type === 'table')
  return (
    <section aria-label="自定义账本预览" className="@container grid min-w-0 grid-cols-1 gap-3">
      <h3 className="font-semibold text-base">{view?.name || '自定义账本预览'}</h3>
      {keyed(gaps, ({ code }) => code).map(([key, { code, message }]) => (
        <Alert key={key}>
          <AlertTitle>数据缺口</AlertTitle>
          <AlertDescription>{message || code}</AlertDescription>
        </Alert>
      ))}
      <div className="grid grid-cols-1 items-start gap-3 @xl:grid-cols-2">
        {keyed(components, ({ id }) => id).map(([key, component]) => (
          <Part
            key={key}
            title={component.title || component.id}
            // Beside a long table there is room for two others.
            className={component.type === 'table' ? '@xl:row-span-2' : undefined}
          >
            {bodyOf(component, data)}
          </Part>
        ))}
        {rows.length > 0 && !hasTable && (
          <Part title="明细">
            <Rows rows={rows} />
          </Part>
        )}
      </div>
      {sourceCoverage.length > 0 && (
        <p className="text-muted-foreground text-xs">来源覆盖：{sourceCoverage.map(coverageText).join('、')}</p>
      )}
    </section>
  )
}

/** Ids come from users and can repeat. */
const keyed = <Item,>(items: readonly Item[], idOf: (item: Item) => string): [string, Item][] =>
  items.map((item, place) => [`${place} ${idOf(item)}`, item])

interface PartProps {
  title: string
  className?: string | undefined
  children: ReactNode
}

const Part = ({ title, className, children }: PartProps) => (
  <Card className={cn('shadow-none', className)}>
    <h4 className="border-b px-table-cell-x py-2 font-medium text-sm">{title}</h4>
    {children}
  </Card>
)

type Component = CustomLedgerPreviewResult['components'][number]

const Note = ({ children }: { children: ReactNode }) => (
  <p className="px-table-cell-x py-3 text-muted-foreground text-sm">{children}</p>
)

function bodyOf(component: Component, { rows, gaps = [], sourceCoverage = [], ...data }: CustomLedgerPreviewResult) {
  const metrics = metricsOf(component, data)
  switch (component.type) {
    case 'table':
      return <Rows rows={rows} />
    case 'gap':
      return <Note>{gaps.length > 0 ? `${gaps.length} 个数据缺口` : '暂无数据缺口'}</Note>
    case 'source_trace':
      return <Note>来源覆盖 {sourceCoverage.length} 项</Note>
    case 'bar':
      return <Note>柱状图暂不支持</Note>
    case 'line':
      return <Note>折线图暂不支持</Note>
    case 'status':
      return metrics.length > 0 ? <Metrics metrics={metrics} /> : <Note>暂无状态数据</Note>
    default:
      return <Metrics metrics={metrics} />
  }
}

function metricsOf(
  { metrics: own = [], metricIds = [] }: Component,
  { metrics, components }: Pick<CustomLedgerPreviewResult, 'metrics' | 'components'>,
): CustomLedgerMetricValue[] {
  if (own.length > 0) return own
  const all = metrics ?? components.flatMap((component) => component.metrics ?? [])
  return all.filter(({ id }) => metricIds.includes(id))
}

const textOf = (value: string | number | null | undefined): string => String(value ?? '暂无')

const look = (text: string) => (text === '暂无' ? 'font-normal text-muted-foreground' : amountLook(text))

const Metrics = ({ metrics }: { metrics: readonly CustomLedgerMetricValue[] }) => (
  <dl className="grid gap-2 px-table-cell-x py-3 text-sm">
    {keyed(metrics, ({ id }) => id).map(([key, { id, label, value, formattedValue }]) => {
      const text = formattedValue ?? textOf(value)
      return (
        <div key={key} className="flex flex-wrap items-baseline justify-between gap-x-4">
          <dt className="text-muted-foreground">{label ?? CustomLedgerMetrics.get(id)?.label ?? '指标'}</dt>
          <dd className={cn('ml-auto inline-block font-semibold', look(text))}>{text}</dd>
        </div>
      )
    })}
  </dl>
)

const nameOf = (row: CustomLedgerRow): string =>
  row.account_name ?? row.account_code ?? row.description ?? row.entry_number ?? textOf(row.account)

/** A long list keeps to its card; half a row at its end shows that it goes on. */
const Rows = ({ rows }: { rows: readonly CustomLedgerRow[] }) =>
  rows.length === 0 ? (
    <Note>暂无明细</Note>
  ) : (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: what scrolls must do so by keyboard too
    <div tabIndex={0} className="focus-ring max-h-98 overflow-y-auto">
      <table className="w-full text-sm">
        <tbody>
          {keyed(rows, nameOf).map(([key, row]) => {
            const text = textOf(row.balance ?? row.debit ?? row.credit)
            return (
              <tr key={key} className="border-b last:border-b-0">
                <th scope="row" className="px-table-cell-x py-1.5 text-left font-normal">
                  {nameOf(row)}
                </th>
                <td className="px-table-cell-x py-1.5 text-right">
                  <span className={cn('inline-block', look(text))}>{text}</span>
                </td>
              </tr>
            )
          })}
        </tbody>
      </table>
    </div>
  )

function coverageText({ source, label, supported, matchedRows, rowCount }: CustomLedgerSource): string {
  const count = matchedRows ?? rowCount ?? 0
  const state = supported === false ? '暂不支持' : count > 0 ? `${count} 条` : '无数据'
  return `${label ?? CustomLedgerSourceLabels.get(source) ?? '数据来源'}（${state}）`
}
