/*
 * Reads days, counts and amounts of money from contract text, in figures or in Chinese numerals.
 */
import { addDays, addMonths, type Day, isDay } from '#domain/dates.ts'
import { type Cents, parseAmount } from '#domain/money.ts'
import { countOf, inFigures } from '#domain/numerals.ts'

const numeral = '[〇零一二三四五六七八九十]'
/**
 * The caller passes how each group opens, and the pattern closes it. Without 日 no digit may
 * follow, so 2026-01-123 isn't taken for a day.
 */
const partsOfDay = (group: string): string =>
  `${group}\\d{4}|${numeral}{4}) ?[年/.-] ?${group}\\d{1,2}|${numeral}{1,3}) ?[月/.-] ?${group}\\d{1,2}|${numeral}{1,3})(?: ?日|(?!\\d))`
const written = new RegExp(partsOfDay('('))
/** For longer patterns, whose groups it doesn't count among. */
export const dayPattern = partsOfDay('(?:')

/**
 * Sign by sign, as years are read: 二〇二六 becomes 2026.
 */
const yearIn = (text: string): string =>
  text.replace(/\D/g, (sign) => String('零一二三四五六七八九'.indexOf(sign === '〇' ? '零' : sign)))
const two = (text: string): string => String(/\d/.test(text) ? Number(text) : countOf(text)).padStart(2, '0')

/** The first one: "2026年1月5日", "2026-01-05", "二〇二六年一月五日". */
export function dayIn(text: string): Day | undefined {
  const [, year, month = '', date = ''] = written.exec(text) ?? []
  const day = year && `${yearIn(year)}-${two(month)}-${two(date)}`
  // A date that doesn't exist gives undefined, even if a sound one follows later in the text.
  return day && isDay(day) ? day : undefined
}

export const numberIn = (text: string): number => (/\d/.test(text) ? Number(text) : countOf(text))

/** The last day of a term: it belongs to it. */
export const endOfTerm = (start: Day, count: number, unit: string): Day =>
  addDays(addMonths(start, unit === '年' ? count * 12 : count), -1)

/**
 * start and end count in the text that sumsIn returns, not in the one it was given, since turning
 * words into figures can move everything after them.
 */
interface Sum {
  cents: Cents
  start: number
  end: number
}

const money =
  /(?:人民币|RMB|CNY|USD|HKD|EUR|MOP|US\$|HK\$|[¥￥$€])?\s?(\d{1,3}(?:,\d{3})+(?:\.\d+)?|\d+(?:\.\d+)?)(\s?(?:元|圆|美元|港元|港币|欧元|USD|HKD|RMB|CNY))?/g

/** Amounts of money, in figures or in words, in their order. */
export function sumsIn(text: string): { text: string; sums: Sum[] } {
  const figures = inFigures(text)
  const sums = [...figures.matchAll(money)].flatMap(({ 0: whole, 1: figure = '', 2: unit, index }) => {
    // A bare number isn't money: it needs a unit behind it or a currency before it, so 120 in "120
    // 张" is passed over.
    const isMoney = unit !== undefined || /^\D*(?:人民币|[A-Z]{3}|[¥￥$€])/.test(whole)
    const cents = isMoney ? parseAmount(figure) : undefined
    return cents ? [{ cents, start: index, end: index + whole.length }] : []
  })
  return { text: figures, sums }
}
