import { type Day, monthNumberOf, yearOf } from '../dates.ts'
import { type Cents, formatFigure } from '../money.ts'

/* How papers write what screens show in figures. */

/** What stands on a paper: words, or the place of a value, which may be missing yet. */
export type Piece = string | { name: string; label: string; value: string }

const digits = [...'零壹贰叁肆伍陆柒捌玖']
const places = ['', '拾', '佰', '仟']
const groups = ['', '万', '亿', '万亿']

function wholeInCapitals(whole: string): string {
  let text = ''
  let hasGap = false
  for (const [index, digit] of [...whole].entries()) {
    const place = whole.length - 1 - index
    if (digit === '0') hasGap = true
    else {
      text += `${hasGap && text ? '零' : ''}${digits[Number(digit)]}${places[place % 4]}`
      hasGap = false
    }
    const isGroupEmpty = /^0*$/.test(whole.slice(Math.max(0, index - 3), index + 1))
    if (place % 4 === 0 && !isGroupEmpty) text += groups[place / 4]
  }
  return text
}

/** In figures that nobody can change by a stroke: "壹万贰仟元伍角整". Of nothing it is "零元整". */
export function inCapitals(amount: Cents): string {
  const [whole = '', tenths = 0, hundredths = 0] = [
    (amount / 100n).toString(),
    Number((amount / 10n) % 10n),
    Number(amount % 10n),
  ]
  const yuan = wholeInCapitals(whole)
  const jiao = tenths ? `${digits[tenths]}角` : yuan && hundredths ? '零' : ''
  const fen = hundredths ? `${digits[hundredths]}分` : '整'
  return `${yuan ? `${yuan}元` : ''}${jiao}${fen}`.replace(/^整/, '零元整')
}

/** "12,000.00元（大写：人民币壹万贰仟元整）" */
export const writtenAmount = (amount: Cents): string => `${formatFigure(amount)}元（大写：人民币${inCapitals(amount)}）`

/** "2026年1月5日" */
export const writtenDay = (day: Day): string => `${yearOf(day)}年${monthNumberOf(day)}月${Number(day.slice(8))}日`

const numerals = [...'〇一二三四五六七八九']

/** From 1 to 99, as clauses are counted: "十二". */
export function inNumerals(number: number): string {
  const [tens, ones] = [Math.floor(number / 10), number % 10]
  return `${tens > 1 ? numerals[tens] : ''}${tens > 0 ? '十' : ''}${ones > 0 ? numerals[ones] : ''}`
}

/** Counts the clauses of a contract: "## 付款" becomes "## 第三条　付款". */
export function withClausesCounted(text: string): string {
  let count = 0
  return text.replace(/^## /gm, () => `## 第${inNumerals(++count)}条　`)
}

/** Without the marks of title and headings, for wherever else the text is pasted. */
export const plainText = (text: string): string => text.replace(/^#+ /gm, '')
