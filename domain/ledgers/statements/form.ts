import type { BalanceDirection } from '../../bookkeeping/accounts.ts'
import { DefaultChart } from '../../bookkeeping/default-chart.ts'
import { type Cents, sumOf, toDecimal } from '../../money.ts'
import type { AccountSums } from '../books.ts'
import {
  evaluateFormula,
  fitOfAny,
  type StatementAmounts,
  type StatementFormula,
  type StatementTerm,
} from '../statement-lines.ts'
import type { ReportLine } from './api.ts'

/** Other lines of the same form, by number. */
export interface LineSum {
  plus: readonly number[]
  minus: readonly number[]
}

export interface FormLine<Source> {
  no: number
  name: string
  /** 2 is a part of the line above it, which no total counts again. */
  level: 0 | 1 | 2
  mark?: 'total' | 'subtotal'
  from: Source | LineSum
}

export type AccountLine = FormLine<StatementFormula>

export const isSum = <Source extends object>(from: Source | LineSum): from is LineSum => 'plus' in from

const takes = (side: BalanceDirection, ...terms: (string | StatementTerm)[]): StatementFormula => {
  const codes = terms.filter((term) => typeof term === 'string')
  const others = terms.filter((term) => typeof term !== 'string')
  return { side, terms: [...(codes.length > 0 ? [{ codes }] : []), ...others] }
}
/** Accounts that are added with their debit balances, or those with their credit balances. */
export const debit = (...terms: (string | StatementTerm)[]) => takes('debit', ...terms)
export const credit = (...terms: (string | StatementTerm)[]) => takes('credit', ...terms)
/** Only what stands on that side, account by account: opening balances know no customers or suppliers. */
export const debitors = (...codes: string[]) => takes('debit', { codes, standing: 'debit' })
export const creditors = (...codes: string[]) => takes('credit', { codes, standing: 'credit' })

/** What the chart of small enterprises lacks, and companies on the general standard may bring along. */
export const called = (...heads: string[]): StatementTerm => ({ codes: [], heads })

export const to = (first: number, last: number): number[] =>
  Array.from({ length: last - first + 1 }, (_, index) => first + index)

export const line = <Source>(no: number, name: string, from: Source): FormLine<Source> => ({ no, name, level: 1, from })
export const part = <Source>(no: number, name: string, from: Source): FormLine<Source> => ({ no, name, level: 2, from })

type Summed = Omit<FormLine<never>, 'from'> & { from: LineSum }
const summed =
  (level: 0 | 1, mark?: 'total' | 'subtotal') =>
  (no: number, name: string, plus: readonly number[], minus: readonly number[] = []): Summed => ({
    no,
    name,
    level,
    ...(mark && { mark }),
    from: { plus, minus },
  })
export const total = summed(0, 'total')
export const subtotal = summed(0, 'subtotal')
/** A line that follows from others and is none of the form's totals. */
export const derived = summed(1)

export const noAmounts = (): StatementAmounts => ({ opening: 0n, activity: 0n, closing: 0n, accounts: [] })

const addTo = (sum: StatementAmounts, sign: Cents, amounts: StatementAmounts): StatementAmounts => ({
  opening: sum.opening + sign * amounts.opening,
  activity: sum.activity + sign * amounts.activity,
  closing: sum.closing + sign * amounts.closing,
  accounts: [...sum.accounts, ...amounts.accounts],
})

export type Evaluated = ReadonlyMap<number, StatementAmounts>

/** The lines that follow from others, once those are known. */
export function addSums<Source extends object>(
  lines: readonly FormLine<Source>[],
  amounts: Map<number, StatementAmounts>,
): Evaluated {
  const of = (no: number) => amounts.get(no) ?? noAmounts()
  for (const { no, from } of lines) {
    if (!isSum(from)) continue
    const added = from.plus.reduce((sum, other) => addTo(sum, 1n, of(other)), noAmounts())
    amounts.set(
      no,
      from.minus.reduce((sum, other) => addTo(sum, -1n, of(other)), added),
    )
  }
  return amounts
}

/**
 * Every line of a form. An account belongs to the line that says most of it, so a line that names only "2" takes what no
 * other one wants, and whatever accounts people open, none is lost and none counts twice.
 */
export function evaluateForm(lines: readonly AccountLine[], sums: readonly AccountSums[]): Evaluated {
  const made = lines.flatMap(({ no, level, from }) => (isSum(from) ? [] : [{ no, level, from }]))
  const taken = shareOut(
    made.filter(({ level }) => level < 2),
    sums,
  )
  const amounts = new Map<number, StatementAmounts>()
  let above: readonly AccountSums[] = []
  for (const { no, level, from } of made) {
    // A part is made of accounts of the line above it.
    if (level < 2) above = taken.get(no) ?? []
    amounts.set(no, evaluateFormula(from, above))
  }
  return addSums(lines, amounts)
}

/** Lines that say equally much of an account both have it: receivables and advances take a side each. */
function shareOut(lines: readonly { no: number; from: StatementFormula }[], sums: readonly AccountSums[]) {
  const taken = new Map<number, AccountSums[]>(lines.map(({ no }) => [no, []]))
  for (const sum of sums) {
    const fits = lines.map(({ from }) => fitOfAny(from.terms, sum))
    const best = Math.max(...fits)
    lines.forEach(({ no }, place) => {
      if (best > 0 && fits[place] === best) taken.get(no)?.push(sum)
    })
  }
  return taken
}

export const reportLine = (
  { no, name, level, mark }: Omit<FormLine<unknown>, 'from'>,
  current: Cents,
  previous: Cents | undefined,
): ReportLine => ({
  line_no: no,
  item_name: name,
  current_amount: toDecimal(current),
  previous_amount: previous === undefined ? null : toDecimal(previous),
  is_total: mark === 'total',
  is_subtotal: mark === 'subtotal',
  indent_level: level,
})

export const amountOf = (amounts: Evaluated, which: 'opening' | 'activity' | 'closing', ...lines: number[]): Cents =>
  sumOf(lines.map((no) => amounts.get(no)?.[which] ?? 0n))

const usualSides = new Map(DefaultChart.map(({ code, direction }) => [code, direction]))
const usualSideOf = (code: string): BalanceDirection =>
  usualSides.get(code) ?? (/^[14]/.test(code) ? 'debit' : 'credit')

/** As people read it: "1401 + 1403 − 1407", "1122（借方余额）", and "4xxx" for what no other line takes. */
export function formulaText(from: StatementFormula | LineSum): string {
  const pieces = isSum(from)
    ? [
        ...from.plus.map((no) => ({ sign: '+', text: `第${no}行` })),
        ...from.minus.map((no) => ({ sign: '−', text: `第${no}行` })),
      ]
    : from.terms.flatMap(({ codes, heads = [], standing }) => [
        ...heads.map((text) => ({ sign: '+', text })),
        ...codes.map((code) => ({
          sign: standing || usualSideOf(code) === from.side ? '+' : '−',
          text: code.padEnd(4, 'x') + (standing ? `（${standing === 'debit' ? '借' : '贷'}方余额）` : ''),
        })),
      ])
  return pieces
    .map(({ sign, text }) => `${sign} ${text}`)
    .join(' ')
    .replace(/^\+ /, '')
}
