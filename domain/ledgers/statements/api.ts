import { z } from 'zod'
import { endpoint, file, reply } from '../../endpoint.ts'
import { mayReadBooks } from '../../permissions.ts'

export interface ReportLine {
  line_no: number
  item_name: string
  current_amount: string
  /** Of the balance sheet the year's start, of other statements what `second_column` says. Null where nobody knows it. */
  previous_amount: string | null
  is_total: boolean
  is_subtotal: boolean
  indent_level: 0 | 1 | 2
}

export interface ReportHeader {
  taxpayer_name: string
  taxpayer_id: string
  period_start: string
  period_end: string
  unit: string
  /** Its number among the official forms, or one of our own. */
  report_code: string
  /** Of a year; months and quarters have the year to date beside them. */
  second_column?: 'prior_year'
  /** The first day that the first column tells of, where the period has begun in the time of old books. */
  current_since?: string
  /** Why amounts of the second column are missing. */
  gap?: string
}

/** Whether tax authorities take the form as a workbook. */
export const isFiledForm = (code: string): boolean => /^会小企0[123]表$/.test(code)

/** What people can mend by themselves, such as a period before the books begin, is told instead of figures. */
export type Answer<Figures> = ({ success: true } & Figures) | { success: false; error: string }

export type BalanceSheetResult = Answer<{
  header: ReportHeader
  assets: {
    current_assets: ReportLine[]
    current_assets_total: ReportLine
    non_current_assets: ReportLine[]
    non_current_assets_total: ReportLine
    total_assets: ReportLine
  }
  liabilities: {
    current_liabilities: ReportLine[]
    current_liabilities_total: ReportLine
    non_current_liabilities: ReportLine[]
    non_current_liabilities_total: ReportLine
    total_liabilities: ReportLine
  }
  equity: { equity_items: ReportLine[]; total_equity: ReportLine; total_liabilities_and_equity: ReportLine }
  /** Not while the opening balances are off. */
  is_balanced: boolean
  /** Assets less liabilities and equity, at the period's end. */
  validation: { difference: string }
}>

export type IncomeStatementResult = Answer<{
  header: ReportHeader
  items: ReportLine[]
  /** Revenue less expenses is net profit: other income and income tax are in them. */
  summary: {
    total_revenue: string
    total_expenses: string
    net_profit: string
    /** In percent; none without revenue. */
    profit_margin: number | null
  }
}>

export type CashFlowStatementResult = Answer<{
  header: ReportHeader
  operating_activities: ReportLine[]
  operating_activities_total: ReportLine
  investing_activities: ReportLine[]
  investing_activities_total: ReportLine
  financing_activities: ReportLine[]
  financing_activities_total: ReportLine
  /** Stands between financing and the net increase, on the general forms only. */
  exchange_effect?: ReportLine
  net_increase: ReportLine
  beginning_balance: ReportLine
  ending_balance: ReportLine
}>

export interface EquityLine extends Omit<ReportLine, 'current_amount' | 'previous_amount'> {
  /** This year's up to the period's end, one for each of `columns`. */
  current_amounts: string[]
  /** Last year's. */
  previous_amounts: string[]
}

export type EquityChangesResult = Answer<{ header: ReportHeader; columns: string[]; items: EquityLine[] }>

/** A fraction (0.25 is 25 %) or times per period; null where its divisor is zero or less. */
export type Ratio = number | null

export type FinancialRatiosResult = Answer<{
  solvency: Record<'current_ratio' | 'quick_ratio' | 'debt_to_asset_ratio', Ratio>
  profitability: Record<'gross_profit_margin' | 'net_profit_margin' | 'roe' | 'roa', Ratio>
  efficiency: Record<'receivables_turnover' | 'inventory_turnover' | 'total_asset_turnover', Ratio>
  /** The three factors multiply to `roe`, the same as under profitability. */
  dupont: Record<'roe' | 'net_profit_margin' | 'asset_turnover' | 'equity_multiplier', Ratio>
}>

export interface ReportLineTrace {
  lineNo: number
  amounts: { opening: { balance: string }; activity: { net: string }; closing: { balance: string } }
  evidence: {
    formula: string
    /** Null unless the request names a line: counting vouchers takes longer than the rest of the sheet. */
    postedVoucherCount: number | null
    postedLineCount: number
  }
  accounts: { id: string; code: string; name: string; role: 'add' | 'deduct' }[]
  navigation: {
    /** The ledger at the period's days; `&accountId=` opens one of the accounts. */
    ledgerUrl: string
    /** The largest balance first. */
    accountIds: string[]
  }
}

export interface LineTraceResult {
  lines: ReportLineTrace[]
}

const PeriodId = z.uuid('请选择会计期间')
const question = {
  isLogged: false as const,
  body: z.object({ p_workspace_id: z.uuid().optional(), p_period_id: PeriodId }),
}

export const statementsApi = {
  balanceSheet: endpoint('POST /api/rpc/generate_balance_sheet', mayReadBooks, {
    ...question,
    reply: reply<BalanceSheetResult>(),
  }),
  incomeStatement: endpoint('POST /api/rpc/generate_income_statement', mayReadBooks, {
    ...question,
    reply: reply<IncomeStatementResult>(),
  }),
  cashFlowStatement: endpoint('POST /api/rpc/generate_cash_flow_statement', mayReadBooks, {
    ...question,
    reply: reply<CashFlowStatementResult>(),
  }),
  equityChanges: endpoint('POST /api/rpc/generate_equity_changes', mayReadBooks, {
    ...question,
    reply: reply<EquityChangesResult>(),
  }),
  ratios: endpoint('POST /api/rpc/calculate_financial_ratios', mayReadBooks, {
    ...question,
    reply: reply<FinancialRatiosResult>(),
  }),
  /** What each line of the balance sheet is made of. For one line, it also counts the vouchers behind it. */
  lineTrace: endpoint('GET /api/reports/line-trace', mayReadBooks, {
    query: z.object({
      workspace_id: z.uuid().optional(),
      period_id: PeriodId,
      report_type: z.literal('balance_sheet').default('balance_sheet'),
      line_no: z.coerce.number().int().min(1).optional(),
    }),
    reply: reply<LineTraceResult>(),
  }),
  /** The workbook with the three forms of small enterprises, as tax authorities take it. */
  filingTemplate: endpoint('GET /api/report-exports/template', 'reports:export', {
    query: z.object({ period_id: PeriodId }),
    reply: file(),
  }),
}
