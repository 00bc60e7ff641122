/**
 * Money is a whole number of cents in a `bigint`, so that no sum can drift and no plain number slips in.
 * Payloads carry it as decimal text ("1234.50").
 */
export type Cents = bigint

const decimal = /^([+-]?)(\d*)(?:\.(\d*))?$/

/** A comma parts thousands and nothing else: "12,50" is no 1250. */
const misplacedComma = /,(?!\d{3}(\D|$))|^[^\d]*,|\..*,/

/** Far more signs than any amount has: the patterns take minutes for a text as long as a book. */
const longestAmount = 100

/**
 * Reads what a person typed or pasted ("1,234.50", "12.", "¥5", "１２。５" from a Chinese keyboard); undefined for what is
 * no amount in whole cents.
 */
export function parseAmount(text: string): Cents | undefined {
  const plain = text
    .normalize('NFKC')
    .replace(/\s/g, '')
    .replace('。', '.')
    .replace(/^([+-]?)[A-Z]{0,3}[¥$€£]/, '$1')
  if (plain.length > longestAmount || misplacedComma.test(plain)) return undefined
  const [, sign, whole = '', fraction = ''] = decimal.exec(plain.replaceAll(',', '')) ?? []
  if (sign === undefined || whole + fraction === '') return undefined
  const cents = fraction.replace(/0+$/, '')
  if (cents.length > 2 || whole.length > 15) return undefined
  const value = BigInt(whole + cents.padEnd(2, '0'))
  return sign === '-' ? -value : value
}

/** Cents from payload text that has been checked before; anything else is a fault of ours. */
export function toCents(text: string): Cents {
  const cents = parseAmount(text)
  if (cents === undefined) throw new RangeError(`not an amount: ${text}`)
  return cents
}

export function toDecimal(cents: Cents): string {
  const digits = absolute(cents).toString().padStart(3, '0')
  return `${cents < 0n ? '-' : ''}${digits.slice(0, -2)}.${digits.slice(-2)}`
}

export const sumOf = (amounts: Iterable<Cents>): Cents => {
  let total = 0n
  for (const amount of amounts) total += amount
  return total
}

export const absolute = (amount: Cents): Cents => (amount < 0n ? -amount : amount)

export const smaller = (one: Cents, other: Cents): Cents => (one < other ? one : other)
export const larger = (one: Cents, other: Cents): Cents => (one > other ? one : other)
export const notBelowZero = (amount: Cents): Cents => larger(amount, 0n)

/** A balance, debit above zero, on the side where it stands. */
export const sidesOf = (balance: Cents): { debit: Cents; credit: Cents } => ({
  debit: notBelowZero(balance),
  credit: notBelowZero(-balance),
})

/** An exact decimal such as an exchange rate, as a whole number and the power of ten that it is divided by. */
export function exact(text: string): { digits: bigint; scale: bigint } {
  const [, sign, whole = '', fraction = ''] = decimal.exec(text.trim()) ?? []
  if (sign === undefined || whole + fraction === '') throw new RangeError(`not a decimal: ${text}`)
  const digits = BigInt(whole + fraction)
  return { digits: sign === '-' ? -digits : digits, scale: 10n ** BigInt(fraction.length) }
}

export const divideHalfUp = (dividend: bigint, divisor: bigint): bigint => {
  const negative = dividend < 0n !== divisor < 0n
  const [top, bottom] = [absolute(dividend), absolute(divisor)]
  const quotient = (top * 2n + bottom) / (bottom * 2n)
  return negative ? -quotient : quotient
}

/** A foreign amount in book currency, at the rate that says how much of the foreign currency one unit of it buys. */
export function convertToBook(foreign: Cents, rate: string): Cents {
  const { digits, scale } = exact(rate)
  if (digits <= 0n) throw new RangeError('a rate is above zero')
  return divideHalfUp(foreign * scale, digits)
}

/** A share of an amount, such as a tax rate of "0.13". */
export function shareOf(amount: Cents, share: string): Cents {
  const { digits, scale } = exact(share)
  return divideHalfUp(amount * digits, scale)
}

/** What a quantity is worth at a price per piece, both of them exact decimals. */
export function worthOf(quantity: string, price: string): Cents {
  const [pieces, each] = [exact(quantity), exact(price)]
  return divideHalfUp(pieces.digits * each.digits * 100n, pieces.scale * each.scale)
}

/** The part of an amount that falls to some of all pieces. */
export function portionOf(amount: Cents, part: string, whole: string): Cents {
  const [some, all] = [exact(part), exact(whole)]
  return divideHalfUp(amount * some.digits * all.scale, all.digits * some.scale)
}

const currencySigns: Record<string, string> = {
  CNY: '¥',
  HKD: 'HK$',
  MOP: 'MOP$',
  USD: 'US$',
  EUR: '€',
  GBP: '£',
  JPY: 'JP¥',
  SGD: 'S$',
  AUD: 'A$',
  CAD: 'C$',
}

export const signOf = (currency: string): string => currencySigns[currency] ?? `${currency} `

/** "1,234.50", for columns whose heading names the currency. */
export function formatFigure(amount: Cents | string): string {
  const cents = typeof amount === 'bigint' ? amount : toCents(amount || '0')
  return toDecimal(cents).replace(/\B(?=(\d{3})+\.)/g, ',')
}

/** The one way in which screens and exports write an amount: "¥1,234.50", "-¥0.10". */
export function formatAmount(amount: Cents | string, currency = 'CNY'): string {
  const figure = formatFigure(amount)
  const sign = signOf(currency)
  return figure.startsWith('-') ? `-${sign}${figure.slice(1)}` : sign + figure
}

function shortened(amount: Cents | string, sign: string, leastDigits: 0 | 1): string {
  const cents = typeof amount === 'bigint' ? amount : toCents(amount || '0')
  const yuan = Number(absolute(cents)) / 100
  const [unit, name, digits] = yuan >= 1e8 ? [1e8, '亿', 1] : yuan >= 1e4 ? [1e4, '万', 1] : [1, '', 0]
  const figure = (yuan / unit).toLocaleString('zh-CN', {
    minimumFractionDigits: Math.min(leastDigits, digits),
    maximumFractionDigits: digits,
  })
  return `${cents < 0n && figure !== '0' ? '-' : ''}${sign}${figure}${name}`
}

/** "¥1,234.6万" and "¥1.2亿", where there is no room for a whole amount. */
export const formatCompactAmount = (amount: Cents | string, currency = 'CNY'): string =>
  shortened(amount, signOf(currency), 0)

/** The same with a decimal that always stands, so that key figures beside each other are alike: "¥8.0万". */
export const formatKpiAmount = (amount: Cents | string, currency = 'CNY'): string =>
  shortened(amount, signOf(currency), 1)

/** "8.0万", below a label that leaves no doubt about the currency. */
export const formatTileAmount = (amount: Cents | string): string => shortened(amount, '', 1)

/** How much it is, without a minus: "¥1,234.50", and "¥0.00" for nothing. */
export const formatYuan = (amount: Cents | string | null | undefined, currency = 'CNY'): string =>
  formatAmount(absolute(typeof amount === 'bigint' ? amount : toCents(amount || '0')), currency)

/** "1,234" */
export const formatCount = (count: number | bigint): string => count.toLocaleString('en')

/** A rate as a percentage, without what a binary fraction adds: 0.07 is "7%", not "7.000000000000001%". */
export const formatPercent = (rate: number): string => `${Number((rate * 100).toPrecision(12))}%`

/** For how far something has come, or how sure it is. */
export const wholePercent = (share: number): string => `${Math.round(share * 100)}%`
