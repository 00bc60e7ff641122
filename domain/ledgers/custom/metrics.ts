export const Aggregations = ['sum', 'average', 'count', 'balance', 'ratio'] as const
export type Aggregation = (typeof Aggregations)[number]

export interface CustomLedgerMetric {
  label: string
  /** What the figure is made of, for whoever chooses it. */
  meaning: string
  /** In which ways it can be told. A sum is the figure of all chosen days, and every metric has it. */
  aggregations: readonly Aggregation[]
}

/** The figures that a custom ledger can show. Areas that bring figures of their own add them here. */
const metrics = {
  debit: { label: '借方合计', meaning: '所选日期内全部借方发生额', aggregations: ['sum', 'average'] },
  credit: { label: '贷方合计', meaning: '所选日期内全部贷方发生额', aggregations: ['sum', 'average'] },
  net: { label: '净额', meaning: '借方合计减贷方合计，账簿平衡时为零', aggregations: ['sum'] },
  count: { label: '分录数量', meaning: '所选日期内已过账的分录条数', aggregations: ['sum', 'count'] },
  balance: { label: '余额', meaning: '期末借方余额合计，与试算平衡表一致', aggregations: ['sum', 'balance'] },
  debit_to_credit: { label: '借贷比', meaning: '借方合计与贷方合计之比', aggregations: ['sum', 'ratio'] },
  ledger_total: { label: '账本合计', meaning: '所选日期内已过账凭证的总金额', aggregations: ['sum', 'average'] },
  cash_balance: {
    label: '现金余额',
    meaning: '期末库存现金、银行存款和其他货币资金',
    aggregations: ['sum', 'balance'],
  },
  revenue: { label: '营业收入', meaning: '与利润表的营业收入一致', aggregations: ['sum', 'average', 'count'] },
  expense: {
    label: '费用支出',
    meaning: '利润表中的全部成本、税金与费用',
    aggregations: ['sum', 'average', 'count'],
  },
  receivable: { label: '应收款项', meaning: '期末应收票据与应收账款', aggregations: ['sum', 'balance'] },
  payable: { label: '应付款项', meaning: '期末应付票据与应付账款', aggregations: ['sum', 'balance'] },
} as const satisfies Record<string, CustomLedgerMetric>

export type MetricId = keyof typeof metrics

/** Ids come from users, so they are looked up here and never in an object, which knows more names than its own. */
export const CustomLedgerMetrics: ReadonlyMap<string, CustomLedgerMetric> = new Map(Object.entries(metrics))

/** The figures that people may mean by a text, a name or an id; the one that is called just so comes first. */
export function figuresNamed(text: string): readonly (readonly [id: string, metric: CustomLedgerMetric])[] {
  const wanted = text.trim().toLowerCase()
  const found = [...CustomLedgerMetrics].filter(([id, { label }]) => id.includes(wanted) || label.includes(wanted))
  const isNamedSo = ([id, { label }]: (typeof found)[number]) => id === wanted || label === wanted
  return [...found.filter(isNamedSo), ...found.filter((one) => !isNamedSo(one))]
}

/** How people call them where they choose. */
export const AggregationLabels: Readonly<Record<Aggregation, string>> = {
  sum: '合计',
  average: '月均',
  count: '分录数',
  balance: '期末余额',
  ratio: '比率',
}

/** What a new ledger offers first, in this order. */
export const CustomLedgerMetricPresets = [
  'debit',
  'credit',
  'net',
  'count',
  'balance',
  'debit_to_credit',
] as const satisfies readonly MetricId[]

const aggregationNotes: Partial<Record<Aggregation, string>> = { average: '（月均）', count: '（分录数）' }

/** "营业收入（月均）": two figures of one metric stand beside each other. */
export function metricLabel(id: string, aggregation: Aggregation): string {
  const metric = CustomLedgerMetrics.get(id)
  if (!metric) return id
  return metric.label + (id === 'count' ? '' : (aggregationNotes[aggregation] ?? ''))
}
