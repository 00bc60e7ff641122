/*
 * Runs the three income tax calculations and the bracket labels on amounts at and around their
 * limits. Texts become cents on the way in and decimals again on the way out, so the tables read
 * in yuan while the sums stay exact.
 */
import { expect, it } from 'vitest'
import { toCents, toDecimal } from '../money.ts'
import {
  bracketRangeLabel,
  businessIncomeTax,
  comprehensiveIncomeTax,
  type IitResult,
  iitBracketTables,
  laborRemunerationTax,
} from './individual-income.ts'

/**
 * Has to be 2019-01-01 or later, as an earlier day finds no law and throws.
 */
const day = '2026-12-23'
const told = ({ taxableIncome, rate, tax }: IitResult) => [toDecimal(taxableIncome), rate, toDecimal(tax)]

// Costs above revenue count as zero income in the first bracket. One cent over 30,000 moves the
// whole amount to 10%: 3,000.00 less 1,500 is 1,500.00.
it.each([
  ['100000', '20000', '80000.00', '0.1', '6500.00'],
  ['20000', '30000', '0.00', '0.05', '0.00'],
  ['30000.01', '0', '30000.01', '0.1', '1500.00'],
  ['600000', '0', '600000.00', '0.35', '144500.00'],
])('business of %s less %s', (revenue, costs, ...expected) =>
  expect(told(businessIncomeTax(toCents(revenue), toCents(costs), day))).toEqual(expected),
)

// The 60,000 that everybody deducts comes off too: 200,000 − 60,000 − 20,000 − 24,000 = 96,000,
// and 9,600 − 2,520 = 7,080.
it.each([
  ['96000', '0', '0', '36000.00', '0.03', '1080.00'],
  ['200000', '20000', '24000', '96000.00', '0.1', '7080.00'],
  ['60000', '0', '0', '0.00', '0.03', '0.00'],
  ['1200000', '0', '0', '1140000.00', '0.45', '331080.00'],
])('comprehensive income of %s less %s and %s', (income, special, additional, ...expected) => {
  const deductions = { special: toCents(special), additional: toCents(additional) }
  expect(told(comprehensiveIncomeTax(toCents(income), deductions, day))).toEqual(expected)
})

// Up to 4,000 a flat 800 is deducted, above it a fifth; both meet at 800, so the tax doesn't jump
// there.
it.each([
  ['800', '0.00', '0.2', '0.00', '800.00'],
  ['4000', '3200.00', '0.2', '640.00', '3360.00'],
  ['4000.01', '3200.01', '0.2', '640.00', '3360.01'],
  ['25000', '20000.00', '0.2', '4000.00', '21000.00'],
  ['100000', '80000.00', '0.4', '25000.00', '75000.00'],
])('a payment of %s', (payment, ...expected) => {
  const result = laborRemunerationTax(toCents(payment), day)
  expect([...told(result), toDecimal(result.netIncome)]).toEqual(expected)
})

it('names the range of each bracket', () => {
  // Each label takes its lower bound from the row before, so the first and the last row have one
  // bound only.
  const table = iitBracketTables(day).business
  expect(table.map((_, row) => bracketRangeLabel(table, row))).toEqual([
    '不超过 30,000.00',
    '30,000.00 ~ 90,000.00',
    '90,000.00 ~ 300,000.00',
    '300,000.00 ~ 500,000.00',
    '超过 500,000.00',
  ])
})
