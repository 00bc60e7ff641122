import { addDays, type Day, monthsIn } from '../../dates.ts'
import { formatAmount, toDecimal } from '../../money.ts'
import { labelIn } from '../../options.ts'
import { type AccountSums, type Books, firstDayOf, type Range, sumsIn } from '../books.ts'
import type { CustomLedgerGap, CustomLedgerMetricValue, CustomLedgerPreviewResult, CustomLedgerRow } from './api.ts'
import {
  CustomLedgerComponentTypes,
  type CustomLedgerDefinition,
  CustomLedgerTemplates,
  hasOwnName,
} from './definition.ts'
import { type Figure, figureOf, readSums, written } from './figures.ts'
import { CustomLedgerMetrics, metricLabel } from './metrics.ts'
import { coverageOf, hasLedger, sourceGaps } from './sources.ts'

/** Where and when the figures are read. */
interface Reading {
  books: Books
  range: Range
  today: Day
  currency: string
}

type Metric = CustomLedgerDefinition['metrics'][number]

interface Told {
  value: CustomLedgerMetricValue
  accounts?: Figure['accounts']
  gap?: CustomLedgerGap
}

/** What a definition shows over the books. Whatever can't be told is a gap, never a zero. */
export function previewOf(definition: CustomLedgerDefinition, reading: Reading): CustomLedgerPreviewResult {
  const { metrics, components, dataSource, template } = definition
  const sums = sumsIn(reading.books, reading.range)
  const late = beforeBooks(reading)
  const told = hasLedger(dataSource) && !late ? tellAll(definition, sums, reading) : metrics.map((one) => untold(one))
  // Tables list what the metrics named in them are made of; without a table, everything on show.
  const named = components.flatMap(({ type, metricIds }) => (type === 'table' ? metricIds : []))
  const listed = told.filter(({ value }) => named.length === 0 || named.includes(value.id))
  const accounts = listed.flatMap((one) => one.accounts ?? [])
  const rows = rowsOf(sums, accounts, reading)
  const name = labelIn(CustomLedgerTemplates, '')(template)
  return {
    view: { name },
    components: components.map((component) => ({ ...component, title: titleOf(component) })),
    metrics: told.map(({ value }) => value),
    rows: rows.slice(0, mostRows),
    gaps: [
      ...sourceGaps(dataSource),
      ...(late ?? []),
      ...told.flatMap(({ gap }) => gap ?? []),
      ...strayMetrics(definition),
      ...(rows.length > mostRows ? [cut] : []),
    ],
    sourceCoverage: dataSource.map((source) => coverageOf(source, sums)),
  }
}

/** A numbered id says nothing to its reader; one that somebody chose does. */
function titleOf({ id, type, metricIds }: CustomLedgerDefinition['components'][number]): string {
  if (hasOwnName(id)) return id
  const isOfMetrics = (type === 'metric' || type === 'status') && metricIds.length > 0
  if (!isOfMetrics) return labelIn(CustomLedgerComponentTypes, id)(type)
  const [first = '', ...others] = metricIds.map((metric) => metricLabel(metric, 'sum'))
  return others.length > 1 ? `${first}等 ${metricIds.length} 项` : [first, ...others].join('与')
}

const mostRows = 200
const cut = { code: 'ROWS_LIMITED', message: `明细只列出前 ${mostRows} 个科目，全部科目请查看科目余额表` }

const beforeBooks = ({ books: { openingDay }, range }: Reading): CustomLedgerGap[] | undefined =>
  openingDay && range.end <= openingDay
    ? [{ code: 'BEFORE_BOOKS', message: `账簿从 ${addDays(openingDay, 1)} 开始，请选择之后的日期` }]
    : undefined

const untold = ({ id, aggregation }: Metric, gap?: CustomLedgerGap): Told => ({
  value: { id, label: metricLabel(id, aggregation), value: null },
  ...(gap && { gap }),
})

function tellAll({ metrics, dataScope }: CustomLedgerDefinition, sums: readonly AccountSums[], reading: Reading) {
  const read = readSums(sums)
  const months = dataScope.dateRange?.from ? monthsOf(sums, reading) : undefined
  return metrics.map((metric): Told => {
    const { id, aggregation } = metric
    const { label = id, aggregations = [] } = CustomLedgerMetrics.get(id) ?? {}
    const figure = figureOf(read, id, aggregation, months ?? 1)
    const gap = (code: string, message: string) => untold(metric, { code, message })
    if (!figure) return gap('METRIC_UNKNOWN', `没有指标“${id}”，请从指标列表中选择`)
    if (!aggregations.includes(aggregation))
      return gap('AGGREGATION_UNSUPPORTED', `“${label}”不能按 ${aggregation} 计算，请改用 ${aggregations.join('、')}`)
    if (aggregation === 'average' && !months)
      return gap('AVERAGE_WITHOUT_DAYS', `计算“${label}”的月均值需要开始日期和结束日期`)
    const { value, kind, accounts } = figure
    if (value === undefined) return gap('METRIC_NOT_COMPUTABLE', `所选日期内没有发生额，无法计算“${label}”`)
    return {
      accounts,
      value: {
        id,
        label: metricLabel(id, aggregation),
        value: kind === 'count' ? Number(value) : toDecimal(value),
        formattedValue: written(value, kind, reading.currency),
      },
    }
  })
}

/** Only those that have begun and that the books cover: others would make an average smaller than any month was. */
function monthsOf(sums: readonly AccountSums[], { books, range, today }: Reading): number {
  const start = firstDayOf(books, range, sums)
  const end = range.end < today ? range.end : today
  return Math.max(1, monthsIn(start, end))
}

/** The accounts behind the figures: what those of income brought or took, and what the others hold at the end. */
function rowsOf(
  sums: readonly AccountSums[],
  accounts: Figure['accounts'],
  { books, currency }: Reading,
): CustomLedgerRow[] {
  const ids = new Set(accounts.map(({ id }) => id))
  const names = new Map(books.accounts.map(({ code, name }) => [code, name]))
  return sums.flatMap((sum) => {
    const { id, code, purposes, type, direction, opening, closing, transferred, earnedBefore } = sum
    const isIncome = type === 'profit_loss'
    const amount = isIncome ? closing - opening - transferred + earnedBefore : closing
    if (!ids.has(id) || amount === 0n) return []
    // Alone, a sub-account's name says too little: "银行存款-基本户".
    const fullName = [names.get(code.slice(0, 4)), ...purposes].filter(Boolean).join('-')
    const text = formatAmount(direction === 'debit' ? amount : -amount, currency)
    return [{ account_code: code, account_name: fullName, [isIncome ? direction : 'balance']: text }]
  })
}

/** Components that show a metric which the definition doesn't have. */
function strayMetrics({ metrics, components }: CustomLedgerDefinition): CustomLedgerGap[] {
  const known = new Set(metrics.map(({ id }) => id))
  return components.flatMap(({ id: component, metricIds }) =>
    metricIds
      .filter((id) => !known.has(id))
      .map((id) => ({
        code: 'METRIC_MISSING',
        component,
        message: `组件 ${component} 要显示的指标“${id}”已不在账本中`,
      })),
  )
}
