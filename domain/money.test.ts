/*
 * Pins how amounts are read, calculated and written. Input goes from typed text to `bigint` cents,
 * sums and rates work on those, and each format has its own cases for signs, empty text and
 * rounding.
 */
import { describe, expect, it } from 'vitest'
import {
  convertToBook,
  formatAmount,
  formatCompactAmount,
  formatFigure,
  formatKpiAmount,
  formatPercent,
  formatTileAmount,
  formatYuan,
  parseAmount,
  shareOf,
  toDecimal,
} from './money.ts'

describe('money', () => {
  // "100.100" passes because zeros at the end of the fraction are cut before its digits are
  // counted, while "0.005" has three that matter. The full stop of a Chinese keyboard is replaced
  // by hand, as NFKC leaves it.
  it.each([
    ['1,234.50', 123450n],
    ['12.', 1200n],
    ['.5', 50n],
    [' -0.01 ', -1n],
    ['100.100', 10010n],
    ['-¥1,234,567.80', -123456780n],
    ['HK$ 5', 500n],
    ['１，２３４。５', 123450n],
    ['12,50', undefined],
    ['1,2345', undefined],
    [',500', undefined],
    ['1.000,00', undefined],
    ['0.005', undefined],
    ['', undefined],
    ['.', undefined],
    ['1e3', undefined],
    ['十元', undefined],
  ])('reads %j as %s cents', (text, cents) => expect(parseAmount(text)).toBe(cents))

  it('finds at once that a text as long as a book is none', () =>
    expect(parseAmount('.'.repeat(2_000_000))).toBeUndefined())

  // The last case lies beyond what a plain number holds exactly.
  it.each([
    [0n, '0.00'],
    [-5n, '-0.05'],
    [123456789012345678n, '1234567890123456.78'],
  ])('writes %s cents as %s', (cents, text) => expect(toDecimal(cents)).toBe(text))

  // Halves round away from zero: 1 cent at a rate of 2 is 0.5 and gives 1. The first case is
  // 714285.71 before rounding.
  it.each([
    [100000n, '0.14', 714286n],
    [10000n, '0.1373', 72833n],
    [100n, '1.0000', 100n],
    [-100n, '3', -33n],
    [1n, '2', 1n],
  ])('converts %s foreign cents at %s to %s', (foreign, rate, book) => expect(convertToBook(foreign, rate)).toBe(book))

  // 10005 × 13 / 100 is 1300.65.
  it('takes a share without drifting', () => expect(shareOf(10005n, '0.13')).toBe(1301n))

  it.each([
    ['1234567.5', 'CNY', '¥1,234,567.50'],
    ['-0.1', 'HKD', '-HK$0.10'],
    ['', 'CNY', '¥0.00'],
    ['8', 'CHF', 'CHF 8.00'],
  ])('shows %j in %s as %s', (amount, currency, text) => expect(formatAmount(amount, currency)).toBe(text))

  // The unit is chosen before rounding, so 9999.50 stays below 万 and shows as ¥10,000. What rounds
  // to zero loses its minus.
  it.each([
    ['9999.50', '¥10,000'],
    ['10000', '¥1万'],
    ['-123456.00', '-¥12.3万'],
    ['123456789.00', '¥1.2亿'],
    ['-0.40', '¥0'],
    ['', '¥0'],
  ])('shortens %s to %s', (amount, text) => expect(formatCompactAmount(amount)).toBe(text))

  // The fixed decimal belongs to 万 and 亿 only. `formatYuan` drops the minus, the other two keep
  // it.
  it.each([
    ['80000', '¥8.0万', '8.0万', '¥80,000.00'],
    ['-15000', '-¥1.5万', '-1.5万', '¥15,000.00'],
    ['9999.60', '¥10,000', '10,000', '¥9,999.60'],
    ['', '¥0', '0', '¥0.00'],
  ])('writes %j as a key figure, on a tile and whole', (amount, kpi, tile, yuan) =>
    expect([formatKpiAmount(amount), formatTileAmount(amount), formatYuan(amount)]).toEqual([kpi, tile, yuan]),
  )

  it.each([
    [0.07, '7%'],
    [0.0125, '1.25%'],
    [-0.5, '-50%'],
    [0, '0%'],
  ])('shows a rate of %s as %s', (rate, text) => expect(formatPercent(rate)).toBe(text))

  it('shows a figure without a sign', () => expect(formatFigure(-123456n)).toBe('-1,234.56'))
})
