import { momentText } from '#client/ui/moment.tsx'
import {
  type BalanceSheetResult,
  type CashFlowStatementResult,
  type EquityChangesResult,
  type EquityLine,
  type IncomeStatementResult,
  isFiledForm,
  type ReportHeader,
  type ReportLine,
} from '#domain/ledgers/statements/api.ts'

export interface SheetRow {
  no: number | null
  name: string
  /** What a phone calls it. */
  short?: string
  amounts: readonly string[]
  level: 0 | 1 | 2
  mark?: 'heading' | 'subtotal' | 'total'
}

export interface SheetGroup {
  /** Stands above the rows, as on the official form. */
  title?: string
  short?: string
  rows: readonly SheetRow[]
  /** What it adds up to together with the groups before it. */
  total?: SheetRow
  /** The side on which it begins, for phones. */
  side?: string
}

export interface SheetPart {
  title: string
  /** Headings of the amounts. */
  columns: readonly string[]
  /** Which of them a phone has room for, if it isn't the first. */
  main?: number
  groups: readonly SheetGroup[]
}

/** A statement as the screen, the workbook and the printed sheet show it. */
export interface Sheet {
  name: string
  header: ReportHeader
  /** The two sides of a balance sheet; other statements have one. */
  parts: readonly SheetPart[]
  /** It tells of a day rather than of a period. */
  isDay?: boolean
}

type Done<Result> = Extract<Result, { success: true }>

const rowWith = (
  line: Omit<ReportLine, 'current_amount' | 'previous_amount'>,
  amounts: readonly string[],
): SheetRow => ({
  no: line.line_no,
  name: line.item_name,
  amounts,
  level: line.indent_level,
  ...(line.is_total ? { mark: 'total' } : line.is_subtotal && { mark: 'subtotal' }),
})

/** An amount that nobody knows stays empty; the header then says why. */
const rowIn =
  ({ gap }: ReportHeader) =>
  (line: ReportLine): SheetRow =>
    rowWith(line, [
      line.current_amount,
      ...(gap && line.previous_amount === null ? [] : [line.previous_amount || '0.00']),
    ])

/** What a part shows from top to bottom. */
export const rowsOf = ({ groups }: Pick<SheetPart, 'groups'>): SheetRow[] =>
  groups.flatMap(({ title, rows, total }) => [
    ...(title ? [{ no: null, name: title, amounts: [], level: 0, mark: 'heading' } as const] : []),
    ...rows,
    ...(total ? [total] : []),
  ])

const blank: SheetRow = { no: null, name: '', amounts: [], level: 0 }

/**
 * Two sides that end on one line, as on the official form: the blank lines stand above the total of the assets, or above
 * the equity.
 */
export function besideEachOther(parts: readonly SheetPart[]): SheetRow[][] {
  const sides = parts.map(rowsOf)
  const height = Math.max(...sides.map(({ length }) => length))
  return sides.map((rows, side) => {
    const end = side === 0 ? 1 : rowsOf({ groups: parts[side]?.groups.slice(-1) ?? [] }).length
    return rows.toSpliced(-end, 0, ...Array<SheetRow>(height - rows.length).fill(blank))
  })
}

export function balanceSheetOf({ header, assets, liabilities, equity }: Done<BalanceSheetResult>): Sheet {
  const columns = ['期末余额', '年初余额']
  const rowOf = rowIn(header)
  const group = (title: string, lines: readonly ReportLine[], last: ReportLine) => ({
    title: `${title}：`,
    short: title,
    rows: [...lines, last].map(rowOf),
  })
  return {
    name: '资产负债表',
    header,
    isDay: true,
    parts: [
      {
        title: '资产',
        columns,
        groups: [
          { ...group('流动资产', assets.current_assets, assets.current_assets_total), side: '资产' },
          {
            ...group('非流动资产', assets.non_current_assets, assets.non_current_assets_total),
            total: rowOf(assets.total_assets),
          },
        ],
      },
      {
        title: '负债和所有者权益',
        columns,
        groups: [
          {
            ...group('流动负债', liabilities.current_liabilities, liabilities.current_liabilities_total),
            side: '负债',
          },
          {
            ...group('非流动负债', liabilities.non_current_liabilities, liabilities.non_current_liabilities_total),
            total: rowOf(liabilities.total_liabilities),
          },
          {
            ...group('所有者权益', equity.equity_items, equity.total_equity),
            title: '所有者权益（或股东权益）：',
            total: rowOf(equity.total_liabilities_and_equity),
            side: '所有者权益',
          },
        ],
      },
    ],
  }
}

const flowColumns = ({ current_since, second_column }: ReportHeader) => [
  current_since ? `本期金额（${momentText(current_since, 'writtenDayOfYear')}起）` : '本期金额',
  second_column === 'prior_year' ? '上年金额' : '本年累计金额',
]

export const incomeStatementOf = ({ header, items }: Done<IncomeStatementResult>): Sheet => ({
  name: '利润表',
  header,
  parts: [{ title: '项目', columns: flowColumns(header), groups: [{ rows: items.map(rowIn(header)) }] }],
})

export function cashFlowOf({ header, ...flow }: Done<CashFlowStatementResult>): Sheet {
  const rowOf = rowIn(header)
  const named = (line: ReportLine, short: string): SheetRow => ({ ...rowOf(line), short })
  const group = (number: string, short: string, lines: readonly ReportLine[], last: ReportLine) => ({
    title: `${number}、${short}产生的现金流量：`,
    short,
    rows: [...lines, last].map(rowOf),
  })
  const groups: SheetGroup[] = [
    group('一', '经营活动', flow.operating_activities, flow.operating_activities_total),
    group('二', '投资活动', flow.investing_activities, flow.investing_activities_total),
    group('三', '筹资活动', flow.financing_activities, flow.financing_activities_total),
    {
      rows: [
        ...(flow.exchange_effect ? [rowOf(flow.exchange_effect)] : []),
        named(flow.net_increase, '现金净增加额'),
        named(flow.beginning_balance, '期初现金余额'),
        named(flow.ending_balance, '期末现金余额'),
      ],
    },
  ]
  return { name: '现金流量表', header, parts: [{ title: '项目', columns: flowColumns(header), groups }] }
}

export function equityChangesOf({ header, columns, items }: Done<EquityChangesResult>): Sheet {
  const group = (title: string, amountsOf: (line: EquityLine) => string[]): SheetGroup => ({
    title: `${title}：`,
    short: title,
    rows: items.map((line) => rowWith(line, amountsOf(line))),
  })
  const groups = [
    group('本年金额', ({ current_amounts }) => current_amounts),
    group('上年金额', ({ previous_amounts }) => previous_amounts),
  ]
  return {
    name: '所有者权益变动表',
    header,
    parts: [{ title: '项目', columns, main: columns.length - 1, groups }],
  }
}

const places: Readonly<Record<string, string>> = { HK: '香港', MO: '澳门', US: '美国' }

/** What the statement is good for, below its title. */
export function basisNote(jurisdiction: string | undefined, { report_code }: ReportHeader): string {
  if (jurisdiction === 'CN' && isFiledForm(report_code)) return '（适用执行小企业会计准则的企业）'
  const place = places[jurisdiction ?? '']
  return place ? `（管理参考报表；不等同于${place}法定报表模板）` : '（管理参考报表）'
}
