import {
  addMonths,
  type Day,
  firstOfMonth,
  lastOfMonth,
  monthNumberOf,
  monthOf,
  monthsIn,
  yearOf,
} from '#domain/dates.ts'
import type { Cents } from '#domain/money.ts'
import { numberIn, sumsIn } from './figures.ts'
import { tellsPrice } from './price.ts'
import { partsOf, type Statement } from './statements.ts'
import type { Term } from './term.ts'

const number = '(\\d{1,2}|[一二三四五六七八九十]{1,3})'
const eachMonth = new RegExp(`每个?月的? ?${number} ?[日号]`)
const eachQuarter = new RegExp(`每个?季度?的?(?:首月|首个月|第一个月)的? ?${number} ?[日号]`)
/** What is due by another clock, or isn't the price. */
const irregular = /工资|薪|劳务|利息|上[月季]|[次下][月季]|不[低少]于|实际|每日|每天/
/** Then no later payment is like the first. */
const changing = /递增|递减|上浮|上涨|免租|减免/
/** Ten years by the month; more nobody would look through. */
const longest = 120

/** The one amount that a sentence names for each month or quarter. */
function amountIn(plain: string): { cents: Cents; months: 1 | 3 } | undefined {
  const told = partsOf(plain).flatMap((part) =>
    tellsPrice(part) && !part.includes('每') ? [] : sumsIn(part).sums.map(({ cents }) => ({ cents, part })),
  )
  const [first] = told
  if (!first || told.some(({ cents }) => cents !== first.cents)) return undefined
  if (first.part.includes('季')) return { cents: first.cents, months: 3 }
  return first.part.includes('月') ? { cents: first.cents, months: 1 } : undefined
}

export interface Repeated {
  label: string
  cents: Cents
  day: Day
}

type Amount = NonNullable<ReturnType<typeof amountIn>>

/** Many leases tell the rent in one sentence and its day in another. */
function rentIn(statements: readonly Statement[]): Amount | undefined {
  const rents = statements.flatMap(({ plain }) => (/[月季]度?(?:租金|服务费)/.test(plain) && amountIn(plain)) || [])
  const [rent] = rents
  return rents.every(({ cents }) => cents === rent?.cents) ? rent : undefined
}

function repeated({ plain }: Statement, { start, end }: Term, rent: Amount | undefined): Repeated[] {
  const quarterly = eachQuarter.exec(plain)?.[1]
  const date = quarterly ?? eachMonth.exec(plain)?.[1]
  const amount = amountIn(plain) ?? (/租金|服务费/.test(plain) && sumsIn(plain).sums.length === 0 ? rent : undefined)
  if (!start || !end || !date || !amount || irregular.test(plain)) return []
  const step = quarterly ? 3 : 1
  const months = monthsIn(start, end)
  const isEven = start === firstOfMonth(start) && end === lastOfMonth(end) && months % step === 0
  // Where quarters don't begin with those of the year, nobody can say which are meant.
  const isByYear = step === 1 || monthNumberOf(start) % 3 === 1
  if (!isEven || !isByYear || amount.months > step || months > longest) return []
  return Array.from({ length: months / step }, (_, place) => {
    const month = addMonths(start, place * step)
    const last = Number(lastOfMonth(month).slice(-2))
    const number = monthNumberOf(month)
    return {
      label: `${yearOf(month)}年${quarterly ? `第${(number + 2) / 3}季度` : `${number}月`}`,
      cents: (amount.cents * BigInt(step)) / BigInt(amount.months),
      day: `${monthOf(month)}-${String(Math.min(numberIn(date), last)).padStart(2, '0')}`,
    }
  })
}

/** The same payment month after month or quarter after quarter, where one sentence tells amount and day. */
export function seriesIn(
  statements: readonly Statement[],
  term: Term,
): { words: string; payments: Repeated[] } | undefined {
  if (statements.some(({ plain }) => changing.test(plain))) return undefined
  const rent = rentIn(statements)
  const found = statements.flatMap((statement) => {
    const payments = repeated(statement, term, rent)
    return payments.length > 0 ? [{ words: statement.written, payments }] : []
  })
  return found.length === 1 ? found[0] : undefined
}
