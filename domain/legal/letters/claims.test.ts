/*
 * Pins the fees, time limits, advice and interest for a debt to worked figures. Amounts are
 * converted to cents on the way in and mostly compared as decimal text. Today is passed in as a
 * fixed day, so no result depends on the clock.
 */
import { expect, it } from 'vitest'
import { toCents, toDecimal } from '../../money.ts'
import { courtFee, freezingFee, legalPathFor, limitationAfter, limitationOfDebt } from './claims.ts'
import { interestOn, lawfulRates, shareOfPercent } from './interest.ts'

// For 200000 the slices give 50 + 90,000 × 2.5% + 100,000 × 2% = 4,300.
it.each([
  ['5000', '50.00'],
  ['50000', '1050.00'],
  ['100000', '2300.00'],
  ['200000', '4300.00'],
  ['500000', '8800.00'],
  ['1000000', '13800.00'],
  ['2000000', '22800.00'],
  ['5000000', '46800.00'],
  ['10000000', '81800.00'],
  ['20000000', '141800.00'],
  ['30000000', '191800.00'],
])('going to court for %s costs %s', (claim, fee) => expect(toDecimal(courtFee(toCents(claim)))).toBe(fee))

// 895999 comes to 30 + 990 + 3,979.995, which rounds up to 5,000.00, the cap. 5000000 would cost
// 25,520 without it.
it.each([
  ['1000', '30.00'],
  ['100000', '1020.00'],
  ['895999', '5000.00'],
  ['5000000', '5000.00'],
])('freezing %s costs %s', (claim, fee) => expect(toDecimal(freezingFee(toCents(claim)))).toBe(fee))

// A third of 2,300.00 is 766.67 and half is 1,150.00. 500000 lies exactly on the threshold and
// already counts as large.
it('names what each way to court costs', () => {
  expect(legalPathFor(toCents('100000'), {}, '2026-12-23').recommendation).toMatchObject({
    title: '申请支付令',
    cost: '支付令申请费 ¥766.67；起诉的，案件受理费 ¥2,300.00，适用简易程序的减半为 ¥1,150.00。由败诉方承担',
  })
  expect(legalPathFor(toCents('500000'), {}, '2026-12-23').recommendation.title).toContain('财产保全')
})

it('counts three years, to the last day of a month that is too short', () => {
  expect(limitationAfter('2028-02-29')).toBe('2031-02-28')
  expect(limitationOfDebt({ interest_start_date: '2025-07-01' })).toBe('2028-06-30')
})

// The last day itself is still in time: interest from 2023-12-24 means due on the 23rd, which ends
// today, and one day earlier has lapsed. In the last row equal due days make no instalments, and
// due_date outranks the start of interest.
it.each([
  [{ interest_start_date: '2023-12-24' }, '诉讼时效至 2026-12-23；'],
  [{ interest_start_date: '2023-12-23' }, '已于 2026-12-22 届满，催款函不能使其恢复'],
  [
    { due_date: '2023-01-10', last_due_date: '2025-01-10' },
    '自最后一期到期之日起计算（民法典第一百八十九条），诉讼时效至 2028-01-10',
  ],
  [{ due_date: '2023-01-10', last_due_date: '2023-01-10', interest_start_date: '2026-01-11' }, '已于 2026-01-10 届满'],
])('tells of a debt with %o: %s', (debt, words) =>
  expect(legalPathFor(100n, debt, '2026-12-23').limitation_info.reminder).toContain(words),
)

// 10000 at 3.65 per cent earns 1.00 a day, and 100 days lie between the two dates. A start after
// today earns nothing.
it.each([
  ['10000', '3.65', '2026-09-14', '100.00'],
  ['10000', '3.65', '2026-12-24', '0.00'],
  ['86400', '3.9', '2026-12-15', '73.85'],
  ['0.01', '24', '2020-01-01', '0.02'],
])('%s at %s per cent since %s has earned %s', (principal, percent, start, interest) => {
  const debt = { principal: toCents(principal), interest_rate: shareOfPercent(percent), interest_start_date: start }
  expect(toDecimal(interestOn(debt, '2026-12-23'))).toBe(interest)
})

it('knows which rates the law allows where none was agreed', () => {
  expect(lawfulRates('2026-12-01')).toEqual({ sale: ['3.90', '4.50'], loan: '3.00', loanCeiling: '12.00' })
  expect(lawfulRates('2019-01-01')).toBeUndefined()
})
