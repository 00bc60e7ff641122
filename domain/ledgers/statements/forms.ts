import type { StatementTerm } from '../statement-lines.ts'
import type { AccountLine, FormLine } from './form.ts'

/** Where the answer has lines, a form has theirs. */
export interface BalanceForm {
  assets: {
    current_assets: AccountLine[]
    current_assets_total: AccountLine
    non_current_assets: AccountLine[]
    non_current_assets_total: AccountLine
    total_assets: AccountLine
  }
  liabilities: {
    current_liabilities: AccountLine[]
    current_liabilities_total: AccountLine
    non_current_liabilities: AccountLine[]
    non_current_liabilities_total: AccountLine
    total_liabilities: AccountLine
  }
  equity: { equity_items: AccountLine[]; total_equity: AccountLine; total_liabilities_and_equity: AccountLine }
}

export interface IncomeForm {
  items: AccountLine[]
  /** The lines that are income, and those that are costs: less each other they are net profit. */
  revenue: readonly number[]
  expenses: readonly number[]
}

/** Cash by the account on the other side of the voucher. */
export interface CashFormula {
  flow: 'received' | 'paid' | 'held'
  terms: readonly StatementTerm[]
  /** What no other line names. */
  takesRest?: boolean
}
export type CashLine = FormLine<CashFormula>

export interface CashFlowForm {
  operating_activities: CashLine[]
  operating_activities_total: CashLine
  investing_activities: CashLine[]
  investing_activities_total: CashLine
  financing_activities: CashLine[]
  financing_activities_total: CashLine
  exchange_effect?: CashLine
  net_increase: CashLine
  beginning_balance: CashLine
  ending_balance: CashLine
}

const flowing =
  (flow: 'received' | 'paid') =>
  (...terms: (string | StatementTerm)[]): CashFormula => ({
    flow,
    terms: terms.map((term) => (typeof term === 'string' ? { codes: [term] } : term)),
  })
export const received = flowing('received')
export const paid = flowing('paid')
export const heldBefore: CashFormula = { flow: 'held', terms: [] }
/** Among finance costs, as the names of sub-accounts say. */
export const interest: StatementTerm = { codes: ['5603'], purposes: ['利息'] }
/** What customers pay for, and how they come to owe it. */
export const sales = ['5001', '5051', '1121', '1122', '2203']
export const taxes = ['2221', '5403', '5801']
export const operatingExpenses = ['5601', '5602', '5603', '5711', '1221', '2241', '1801']
export const investments = ['1101', '1501', '1511']
export const longTermAssets = ['1601', '1604', '1605', '1621', '1701', '4301']
/** Goods, and what is owed or paid ahead to those who deliver them. */
export const purchases = ['1401', '1402', '1403', '1404', '1405', '1407', '1408', '1411', '1123', '2201', '2202']
/** With costs that wait for their goods. */
export const inventories = ['1401', '1402', '1403', '1404', '1405', '1407', '1408', '1411', '1421', '4']

type Keyed = Readonly<Record<string, unknown>>
const isKeyed = (value: unknown): value is Keyed => typeof value === 'object' && value !== null

/** All lines of a form, or of an answer that has its shape, in their order. */
export function linesOf<Line>(form: object, number = 'no'): Line[] {
  return Object.values(form).flatMap((value) => {
    if (!isKeyed(value)) return []
    return number in value ? [value as Line] : linesOf<Line>(value, number)
  })
}

type Filled<Form, Row> = {
  [Place in keyof Form]: NonNullable<Form[Place]> extends { no: number }
    ? Row
    : Form[Place] extends { no: number }[]
      ? Row[]
      : Filled<Form[Place], Row>
}

/** The same form with something else in place of each line. */
export function fill<Form extends object, Line extends FormLine<never>, Row>(
  form: Form,
  rowOf: (line: Line) => Row,
): Filled<Form, Row> {
  const fillAny = (value: object): unknown => {
    if ('no' in value) return rowOf(value as Line)
    if (Array.isArray(value)) return value.map(fillAny)
    return Object.fromEntries(Object.entries(value).map(([place, inner]) => [place, fillAny(inner)]))
  }
  return fillAny(form) as Filled<Form, Row>
}
