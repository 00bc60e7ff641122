/*
 * Defines and checks the shape of a user-defined ledger: its sources, period, metrics, components
 * and layout. The zod schema fills in defaults, and the type of the same name is what comes out of
 * it, so the rest of the code can rely on the defaulted fields being there. Helpers build a first
 * definition for a given day and put its period into words.
 */
import { z } from 'zod'
import type { Day } from '../../dates.ts'
import { Day as ValidDay } from '../../inputs.ts'
import { type Option, valuesOf } from '../../options.ts'
import { Aggregations } from './metrics.ts'

/** Other components are only numbered. */
export const hasOwnName = (id: string): boolean => !/^component_\d+$/.test(id)

/**
 * The values feed both the type below and the schema's enum, so a new kind of component is added
 * here alone.
 */
export const CustomLedgerComponentTypes = [
  { value: 'metric', label: '指标卡' },
  { value: 'table', label: '明细表' },
  { value: 'bar', label: '柱状图' },
  { value: 'line', label: '折线图' },
  { value: 'status', label: '状态卡' },
  { value: 'gap', label: '数据缺口' },
  { value: 'source_trace', label: '来源追踪' },
] as const satisfies readonly Option[]
export type ComponentType = (typeof CustomLedgerComponentTypes)[number]['value']

export const CustomLedgerTemplates = [
  { value: 'strategic_operations', label: '经营分析' },
  { value: 'cashflow_stability', label: '现金流稳定性' },
] as const satisfies readonly Option[]
export type TemplateId = (typeof CustomLedgerTemplates)[number]['value']

/**
 * One ceiling for sources, metrics, components, the metrics within a component and the order for
 * phones; toggleMetric keeps to it too.
 */
export const mostParts = 20
/**
 * An empty id fails, as the pattern wants at least one character. Capitals fail as well, which is
 * why the editor passes names through plainId.
 */
const Id = (what: string) =>
  z
    .string()
    .max(64, `${what}最多 64 个字符`)
    .regex(/^[a-z0-9_]+$/, `${what}只能用小写字母、数字和下划线`)
const Ids = z.array(Id('标识')).max(mostParts, `一个组件最多 ${mostParts} 个指标`)

/**
 * Either both days or neither: { from: '2026-01-01' } alone is refused. Days compare as text,
 * which works because the year comes first, and a range of a single day passes.
 */
const DateRange = z
  .object({ from: ValidDay.optional(), to: ValidDay.optional() })
  .refine(({ from, to }) => !from === !to, '请同时填写开始日期和结束日期，或都留空')
  .refine(({ from, to }) => !(from && to && from > to), '开始日期不能晚于结束日期，请重新选择')

/** One reading of the books, as its user put it together. */
export const CustomLedgerDefinition = z.object({
  schemaVersion: z.literal(1).default(1),
  template: Id('模板').default('strategic_operations').describe('strategic_operations 或 cashflow_stability'),
  dataSource: z.array(Id('数据来源')).min(1, '请至少保留一个数据来源').max(mostParts).default(['general_ledger']),
  dataScope: z
    .object({
      workspace: z.literal('current').default('current'),
      dateRange: DateRange.optional(),
      periodRange: z.undefined('请用开始日期和结束日期给出数据期间').optional().describe('不填'),
    })
    .default({ workspace: 'current' }),
  dimensions: z.array(z.unknown()).max(0, '暂不支持按维度拆分，请留空').default([]),
  metrics: z
    .array(z.object({ id: Id('指标名称'), aggregation: z.enum(Aggregations).default('sum') }))
    .min(1, '请至少保留一个指标')
    .max(mostParts, `最多 ${mostParts} 个指标`),
  components: z
    .array(
      z.object({
        id: Id('组件 ID'),
        type: z.enum(valuesOf(CustomLedgerComponentTypes)),
        metricIds: Ids.default([]),
      }),
    )
    .min(1, '请至少保留一个组件')
    .max(mostParts, `最多 ${mostParts} 个组件`),
  presentation: z
    .object({
      columns: z.number().int().min(1).max(4),
      gap: z.number().int().min(0).max(64),
      refreshMinutes: z.number().int().min(1).max(1440),
    })
    .default({ columns: 2, gap: 16, refreshMinutes: 60 }),
  mobileFallback: z
    .object({ mode: z.literal('stack'), componentOrder: z.array(Id('组件 ID')).max(mostParts) })
    .default({ mode: 'stack', componentOrder: [] }),
})
/**
 * The output type, after defaults: template or presentation may be missing from the input but not
 * from this.
 */
export type CustomLedgerDefinition = z.output<typeof CustomLedgerDefinition>

/**
 * For '2026-12-23' this gives 2026-01-01 to 2026-12-31.
 */
export const wholeYearOf = (day: Day) => ({ from: `${day.slice(0, 4)}-01-01`, to: `${day.slice(0, 4)}-12-31` })

/**
 * Repeats the schema's defaults by hand, so the two have to be changed together. It adds what the
 * schema has no default for: a period, a metric and a component, whose id also stands in the order
 * for phones.
 */
export const defaultCustomLedgerDefinition = (
  today: Day,
  template: string = 'strategic_operations',
): CustomLedgerDefinition => ({
  schemaVersion: 1,
  template,
  dataSource: ['general_ledger'],
  dataScope: { workspace: 'current', dateRange: wholeYearOf(today) },
  dimensions: [],
  metrics: [{ id: 'debit', aggregation: 'sum' }],
  components: [{ id: 'component_1', type: 'metric', metricIds: ['debit'] }],
  presentation: { columns: 2, gap: 16, refreshMinutes: 60 },
  mobileFallback: { mode: 'stack', componentOrder: ['component_1'] },
})

/** "2026-01-01 至 2026-12-31", or that it covers everything. */
export function rangeText({ dataScope }: Pick<CustomLedgerDefinition, 'dataScope'>): string {
  // With one day missing, as after withDay has cleared it, the text falls back to the whole
  // period.
  const { from, to } = dataScope.dateRange ?? {}
  return from && to ? `${from} 至 ${to}` : '当前工作区全部期间'
}
