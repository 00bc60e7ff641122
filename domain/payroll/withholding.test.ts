/*
 * Runs whole pay years through withholdingOf and compares what each draft withholds, as decimal
 * strings. Small builders make the months, payments and year, and a test overrides only what it is
 * about. Payments with a posted result feed the sums without getting a result of their own, so the
 * expected lists cover drafts alone, in the order they are worked out.
 */
import { expect, it } from 'vitest'
import { type Cents, toCents, toDecimal } from '../money.ts'
import { type Payment, type PayYear, withholdingOf } from './withholding.ts'

/**
 * Two digits are needed because months are compared and sorted as strings: "2026-9" would come
 * after "2026-10".
 */
const month = (number: number) => `2026-${String(number).padStart(2, '0')}`
/**
 * The id is the month's number, so a second payment in the same month needs another id or its
 * result would overwrite the first in the map.
 */
const wage = (number: number, pay: string, deducted = '0', more: Partial<Payment> = {}): Payment => ({
  id: `${number}`,
  month: month(number),
  pay: toCents(pay),
  deducted: toCents(deducted),
  ...more,
})
const wages = (months: number, pay: string, deducted?: string) =>
  Array.from({ length: months }, (_, index) => wage(index + 1, pay, deducted))
const nothing = (): Cents => 0n
const yearOf = (payments: Payment[], more: Partial<PayYear> = {}): PayYear => ({
  year: 2026,
  method: 'cumulative',
  firstMonth: '2026-01',
  specialIn: nothing,
  pensionIn: nothing,
  payments,
  ...more,
})
const taxes = (year: PayYear) => [...withholdingOf(year).values()].map(({ tax }) => toDecimal(tax))
const monthly = (amount: string) => () => toCents(amount)

// Each tax is the difference of two rounded cumulative taxes. With 10000.50 a month, 5000.50 is
// taxed at 3%: 150.015 becomes 150.02, two months give 300.03 and so 150.01 for February.
it.each<[string, PayYear, string[]]>([
  [
    'the official example',
    yearOf(wages(3, '10000', '1500'), { specialIn: monthly('1000') }),
    ['75.00', '75.00', '75.00'],
  ],
  [
    'a bracket further up',
    yearOf(wages(9, '30000', '4500'), { specialIn: monthly('2000') }),
    ['555.00', '625.00', '1850.00', '1850.00', '1850.00', '1850.00', '1850.00', '2250.00', '3700.00'],
  ],
  ['halves of a cent', yearOf(wages(3, '10000.50')), ['150.02', '150.01', '150.02']],
  [
    'a bonus that joins the wages',
    yearOf([
      wage(1, '10000', '1500'),
      wage(2, '10000', '1500'),
      { ...wage(2, '36000'), id: 'bonus', isBonus: true },
      wage(3, '10000', '1500'),
    ]),
    ['105.00', '105.00', '1570.00', '350.00'],
  ],
  [
    'somebody hired in July after another job',
    yearOf([wage(7, '12000', '1500'), wage(8, '12000', '1500')], { firstMonth: '2026-07' }),
    ['165.00', '165.00'],
  ],
  [
    'the first wage of the year in July',
    yearOf(
      [7, 8, 9, 10, 11, 12].map((number) => wage(number, '12000', '1500')),
      {
        firstMonth: '2026-07',
        opening: { taxable: toCents('-30000'), tax: 0n },
      },
    ),
    ['0.00', '0.00', '0.00', '0.00', '0.00', '90.00'],
  ],
  [
    'no more than 60,000 last year',
    yearOf(wages(10, '8000', '1000'), { hasWholeYearAtOnce: true }),
    [...Array(8).fill('0.00'), '90.00', '210.00'],
  ],
  ['an insurance agent', yearOf(wages(2, '20000', '3000'), { method: 'commission' }), ['210.00', '210.00']],
  ['each month by itself', yearOf(wages(2, '17000'), { method: 'monthly' }), ['990.00', '990.00']],
])('withholds on %s', (_, year, expected) => expect(taxes(year)).toEqual(expected))

const posted = (number: number, taxable: string, tax: string) =>
  wage(number, '20000', '3000', { posted: { special: 0n, taxable: toCents(taxable), tax: toCents(tax) } })

it('makes up for a deduction that was told late', () => {
  // March deducts three months of 2000 at once: 60000 - 9000 - 6000 - 15000 = 30000, taxed 900,
  // less the 720 posted. April brings the base to 40000, taxed 1480, less 900.
  const drafts = [wage(3, '20000', '3000'), wage(4, '20000', '3000')]
  const year = yearOf([posted(1, '12000', '360'), posted(2, '12000', '360'), ...drafts], {
    specialIn: monthly('2000'),
  })
  expect(taxes(year)).toEqual(['180.00', '580.00'])
  expect([...withholdingOf(year).values()].map(({ special, taxable }) => [special, taxable].map(toDecimal))).toEqual([
    ['6000.00', '6000.00'],
    ['2000.00', '10000.00'],
  ])
})

// January has posted 3000 of special deductions where two months come to 2000. Only a dated
// deduction is taken back, and only from payments without a typed one: -1000 lifts the base to
// 27000, taxed 810, less 270.
it.each<[string, Partial<PayYear>, Partial<Payment>, special: string, tax: string]>([
  ['takes back what was told wrongly', { isSpecialDated: true }, {}, '-1000.00', '540.00'],
  ['lets stand what was typed with a wage', { isSpecialDated: true }, { special: toCents('3000') }, '0.00', '510.00'],
  ['lets stand what the staff register told of no months', {}, {}, '0.00', '510.00'],
  [
    'lets stand what was deducted before anything was told of its months',
    { isSpecialDated: true, specialIn: (month) => (month === '2026-01' ? 0n : toCents('1000')) },
    {},
    '1000.00',
    '480.00',
  ],
])('%s', (_, more, typed, special, tax) => {
  const deducted = { special: toCents('3000'), taxable: toCents('9000'), tax: toCents('270') }
  const first = wage(1, '20000', '3000', { posted: deducted, ...typed })
  const year = yearOf([first, wage(2, '25000', '3000')], { specialIn: monthly('1000'), ...more })
  const [next] = withholdingOf(year).values()
  // The fallback satisfies the type; no expected tax is zero, so a missing result still fails.
  expect([next?.special, next?.tax].map((cents) => toDecimal(cents ?? 0n))).toEqual([special, tax])
})

it('counts up to the latest month that has been posted', () => {
  expect(taxes(yearOf([wage(2, '20000', '3000')]))).toEqual(['210.00'])
  // January's draft comes after a posted February, so two allowances count: 40000 - 6000 - 10000 =
  // 24000, taxed 720, less 210.
  expect(taxes(yearOf([wage(1, '20000', '3000'), posted(2, '7000', '210')]))).toEqual(['510.00'])
})

it('lets a bonus profit from what family and home deduct, and the next wage show it', () => {
  const year = yearOf(
    [wage(1, '20000', '3000'), { ...wage(2, '10000'), id: 'bonus', isBonus: true }, wage(3, '20000')],
    {
      specialIn: monthly('2000'),
    },
  )
  const results = [...withholdingOf(year).values()]
  // The bonus lowers its base by February's 2000 but reports zero, so March finds 6000 - 2000 =
  // 4000 left.
  expect(results.map(({ special }) => toDecimal(special))).toEqual(['2000.00', '0.00', '4000.00'])
  expect(results.map(({ taxable }) => toDecimal(taxable))).toEqual(['10000.00', '3000.00', '13000.00'])
})
