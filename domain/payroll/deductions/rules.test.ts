/*
 * Tests the rules for a single deduction: which amounts and start months faultIn accepts, and on
 * which day lastDayOf lets a deduction end. Both tables build their records with the same helper,
 * and many rows sit just on either side of a limit.
 */
import { expect, it } from 'vitest'
import type { DeductionDetails } from './details.ts'
import { faultIn, lastDayOf } from './rules.ts'
import type { DeductionType } from './types.ts'

/**
 * The months in both tables are reckoned from this start in January 2026.
 */
const deduction = (type: DeductionType, monthly_amount: string, details: DeductionDetails, start = '2026-01-01') => ({
  deduction_type: type,
  monthly_amount,
  details,
  start_date: start,
  end_date: null,
})

// The fourth item is a piece of the expected message; a row without it must pass. A child born on
// 2023-01-31 is covered up to December 2025 and fails, while one born a day later is covered
// through January 2026 and passes.
it.each<[DeductionType, string, DeductionDetails, string?]>([
  ['elderly_support', '1500.01', { is_only_child: false }, '不超过1500元'],
  ['elderly_support', '0', {}, '不超过1500元'],
  ['elderly_support', '1500', {}],
  ['elderly_support', '3000', { is_only_child: true }],
  ['housing_rent', '1500', { city_tier: 3 }, '800元'],
  ['housing_rent', '1100', { city_tier: 2 }],
  ['housing_rent', '1500', {}, '请选择城市等级'],
  ['housing_rent', '1500', { city_tier: 1, lease_end: '2025-12-31' }, '租赁'],
  ['children_education', '2000', { share_ratio: 50 }, '1000元'],
  ['infant_care', '1000', { share_ratio: 50, birth_date: '2024-06-01' }],
  ['infant_care', '2000', { birth_date: '2023-01-31' }, '满3岁'],
  ['infant_care', '2000', { birth_date: '2023-02-01' }],
  ['infant_care', '2000', { birth_date: '2026-02-01' }, '出生'],
  ['continuing_education', '400', {}, '请选择教育类型'],
  ['continuing_education', '300', { edu_type: 'certificate' }],
  ['housing_loan', '500', {}],
  ['housing_loan', '1000', { first_repayment_date: '2006-01-20' }, '240个月'],
  ['serious_illness', '100', {}, '0元'],
  ['serious_illness', '0', { annual_amount: '80000.01' }, '80000元'],
])('takes %s of %s with %o only as the law grants it', (type, amount, details, reason) => {
  const message = faultIn(deduction(type, amount, details))?.message
  // Without a reason this expects undefined, which is what faultIn gives when it finds nothing.
  expect(message).toEqual(reason && expect.stringContaining(reason))
})

// The 240th instalment after 2020-03-20 falls in February 2040, a leap year, hence the 29th.
it.each<[string, DeductionType, DeductionDetails, string | null]>([
  ['the month before the third birthday', 'infant_care', { birth_date: '2024-05-31' }, '2027-04-30'],
  ['48 months of study', 'continuing_education', { edu_type: 'degree' }, '2029-12-31'],
  ['the year of the certificate', 'continuing_education', { edu_type: 'certificate' }, '2026-12-31'],
  ['240 instalments', 'housing_loan', { first_repayment_date: '2020-03-20' }, '2040-02-29'],
  ['nothing', 'elderly_support', {}, null],
])('ends by itself with %s', (_, type, details, last) => {
  // The amount is irrelevant here, since lastDayOf doesn't read it.
  const open = deduction(type, '0', details)
  expect(lastDayOf(open)).toBe(last)
  // The entered day is earlier than every legal end in the table, so it has to win.
  expect(lastDayOf({ ...open, end_date: '2026-06-30' })).toBe('2026-06-30')
})
