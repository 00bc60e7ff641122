/*
 * Finds in a sentence the first stretch that names a time ahead and turns it into a first and a
 * last day, counted from `today`. One expression holds the forms, and `spanAhead` tells by the
 * groups that are filled which of them matched. Next periods, next year and single months are
 * whole calendar periods, while a number of days, weeks or months begins today.
 */
import { addDays, addMonths, type Day, firstOfMonth, lastOfMonth, monthNumberOf, yearOf } from '#domain/dates.ts'
import { countOf } from '#domain/numerals.ts'
import { monday, type Span } from './spoken-days.ts'

/* When something will be: of contracts and payments people ask ahead, where books tell of what lies behind. */

const count = String.raw`\d{1,3}|[一二两三四五六七八九十]{1,3}`
const forms = new RegExp(
  [
    '(?<next>下个?)(?<unit>月|季度|周|星期|礼拜)',
    '(?<year>明年)',
    `(?:未来|今后|接下来|近)?(?<![\\d.])(?<count>${count})\\s*(?<step>天|日|周|个月)(?:以内|之内|内|里)?`,
    String.raw`(?<![\d年.])(?<month>\d{1,2}|[一二三四五六七八九十]{1,2})\s*月份?(?!\s*[\d底末])`,
  ].join('|'),
)

/**
 * `months` includes the month of `start`: 3 from 1 April ends on 30 June.
 */
const monthsOf = (start: Day, months: number) => ({ start, end: lastOfMonth(addMonths(start, months - 1)) })

function nextOf(unit: string, today: Day): Pick<Span, 'start' | 'end'> {
  const first = firstOfMonth(today)
  if (unit === '月') return monthsOf(addMonths(first, 1), 1)
  // The remainder is the place of the month in its quarter. In November it is 1, so two months are
  // added and the quarter begins in January of the next year.
  if (unit === '季度') return monthsOf(addMonths(first, 3 - ((monthNumberOf(today) - 1) % 3)), 3)
  const start = addDays(monday(today), 7)
  return { start, end: addDays(start, 6) }
}

function within(steps: number, step: string, today: Day): Pick<Span, 'start' | 'end'> {
  if (step === '个月') return { start: today, end: addMonths(today, steps) }
  // Both ends count: "2周" on 15 January runs until the 29th, which is 15 days.
  return { start: today, end: addDays(today, steps * (step === '周' ? 7 : 1)) }
}

/** The time ahead that a sentence names, if it names one in these words. */
export function spanAhead(text: string, today: Day): Pick<Span, 'start' | 'end' | 'text'> | undefined {
  const { 0: written = '', groups: { unit, year, count: steps, step, month } = {} } = forms.exec(text) ?? {}
  if (unit) return { ...nextOf(unit, today), text: written }
  if (year) return { ...monthsOf(`${yearOf(today) + 1}-01-01`, 12), text: written }
  if (steps && step) return { ...within(countOf(steps), step, today), text: written }
  const named = countOf(month ?? '')
  // Put this way round, the test turns away NaN as well as months out of range.
  if (!(named >= 1 && named <= 12)) return undefined
  // The present month stays in this year, even if part of it is over. In May 2026 "3月" is March
  // 2027, and "5月" is May 2026.
  const inYear = yearOf(today) + Number(named < monthNumberOf(today))
  return { ...monthsOf(`${inYear}-${String(named).padStart(2, '0')}-01`, 1), text: written }
}
