import { type Day, isDay } from './dates.ts'

/* The number on identity cards of the mainland, which residence permits share: region, birth date, serial, check digit. */

const weights = [7, 9, 10, 5, 8, 4, 2, 1, 6, 3, 7, 9, 10, 5, 8, 4, 2]
const checkDigits = '10X98765432'

/** As numbers are kept and compared, whatever keyboard they were typed on. */
export const plainNumber = (number: string): string => number.normalize('NFKC').replace(/\s/g, '').toUpperCase()

const digitOf = (number: string): string | undefined =>
  checkDigits[weights.reduce((sum, weight, place) => sum + weight * Number(number[place]), 0) % 11]

export const birthDateIn = (number: string): Day | undefined => {
  const [, year, month, day] = /^\d{6}(\d{4})(\d{2})(\d{2})\d{3}[\dX]$/.exec(plainNumber(number)) ?? []
  const birth = `${year}-${month}-${day}`
  return isDay(birth) ? birth : undefined
}

export const genderIn = (number: string): '男' | '女' | undefined => {
  if (!birthDateIn(number)) return undefined
  return Number(plainNumber(number)[16]) % 2 === 1 ? '男' : '女'
}

export function isIdNumber(number: string, today: Day): boolean {
  const birth = birthDateIn(number)
  return birth !== undefined && birth <= today && digitOf(plainNumber(number)) === plainNumber(number)[17]
}

export const lastFour = (number: string): string => plainNumber(number).slice(-4)

/** All that people learn who may look but needn't know: "****002X". */
export const endOfNumber = (number: string): string => `****${lastFour(number)}`

/** What lists and files show of a number; the file tells who is meant when it comes back. */
export const shownNumber = (number: string): string => `${'*'.repeat(14)}${lastFour(number)}`

/** "110105****002X"; of a short number, such as a passport's, only the end is shown. */
export function maskIdCardNo(number: string | null | undefined): string {
  if (!number) return '—'
  const text = plainNumber(number)
  return `${text.length < 15 ? '' : text.slice(0, 6)}${endOfNumber(text)}`
}

/** What comes out of our own exports helps to find somebody, but is no number to keep. */
export const isMasked = (number: string): boolean => /[*＊•●]/.test(number)

/** A spreadsheet that takes a number for an amount keeps only its beginning: 1.10105E+17. */
export const isRounded = (number: string): boolean => /^\d(\.\d+)?E\+\d+$/i.test(number)
export const roundedNumber = '证件号码已被表格软件改写，请把该列设为文本格式，再填写完整号码'
