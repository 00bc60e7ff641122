/*
 * Checks the generated year of vouchers without a database, for several sizes and for days at the
 * start, at the end and in the middle of a month. The balances are added up again here from the
 * voucher lines, so the test doesn't lean on the sums that `Books` keeps.
 */
import { describe, expect, it } from 'vitest'
import { DefaultChart } from '#domain/bookkeeping/default-chart.ts'
import type { Cents } from '#domain/money.ts'
import { yearOfBooks } from './company.ts'

describe.each([
  [500, '2026-12-23'],
  [1000, '2027-01-05'],
  [1000, '2026-12-31'],
  [20_000, '2027-03-01'],
])('a year of %i vouchers up to %s', (count, today) => {
  const vouchers = yearOfBooks(count, today)

  it('has as many as wanted, in the order of their days, and is the same each time', () => {
    expect(vouchers).toHaveLength(count)
    // Before the first voucher there is no day, and the empty string sorts ahead of any date.
    expect(vouchers.every(({ day }, i) => day <= today && day >= (vouchers[i - 1]?.day ?? ''))).toBe(true)
    expect(yearOfBooks(count, today)).toEqual(vouchers)
  })

  it('never spends money or goods that are not there, and touches every type of account', () => {
    const balances = new Map<string, Cents>()
    const overdrawn = vouchers.flatMap(({ day, lines }) => {
      for (const [code, amount] of lines) {
        // A line on `1002.01` counts for itself and for `1002`; the set keeps a line on `1405`
        // from counting twice.
        for (const place of new Set([code, code.slice(0, 4)])) balances.set(place, (balances.get(place) ?? 0n) + amount)
      }
      return ['1001', '1002.01', '1002.02', '1122.01', '1405']
        .filter((code) => (balances.get(code) ?? 0n) < 0n)
        .map((code) => [day, code])
    })
    expect(overdrawn).toEqual([])
    const types = DefaultChart.filter(({ code }) => balances.has(code)).map(({ type }) => type)
    expect(new Set(types).size).toBe(5)
  })

  it('earns what a small trading company earns', () => {
    // Credits are below zero, so subtracting turns revenue positive and costs negative. Closing
    // vouchers are left out because they would cancel the result.
    const moved = (prefix: string) =>
      vouchers
        .filter(({ kind }) => kind !== 'closing')
        .flatMap(({ lines }) => lines)
        .reduce((sum, [code, amount]) => (code.startsWith(prefix) ? sum - Number(amount) : sum), 0)
    // Revenue of 100 with costs of 90 gives 10 / 100, a margin of 0.1.
    const margin = moved('5') / moved('5001')
    expect(margin).toBeGreaterThan(0.02)
    expect(margin).toBeLessThan(0.2)
  })
})
