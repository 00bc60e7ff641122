/*
 * Pins down the edges of the workpaper rules with tables of cases: dates around a year end,
 * spellings of a year of assessment, unusable amounts, sums that don't add up and pasted hashes.
 * Schemas are tried through `safeParse`, whose `data` is undefined after a refusal, so an expected
 * undefined stands for "refused". The schema cases change one or two fields of an input that
 * otherwise passes, so a refusal points at those fields.
 */
import { expect, it } from 'vitest'
import { NewHkEvidence, NewHkWorkpaper, NewMoWorkpaper } from './inputs.ts'
import { lastYearEnd, retentionDay, yearOfAssessment } from './kinds.ts'
import { sumFault } from './sums.ts'

// Columns: today, then the Hong Kong year end, year of assessment and retention day, then the
// Macau year end and retention day. The second and third rows lie on either side of March 31,
// where only the Hong Kong half changes; the last one crosses a century.
it.each([
  ['2026-12-23', '2026-03-31', '2025-26', '2033-03-31', '2025-12-31', '2033-12-31'],
  ['2027-03-31', '2026-03-31', '2025-26', '2033-03-31', '2026-12-31', '2034-12-31'],
  ['2027-04-01', '2027-03-31', '2026-27', '2034-03-31', '2026-12-31', '2034-12-31'],
  ['2100-04-01', '2100-03-31', '2099-00', '2107-03-31', '2099-12-31', '2107-12-31'],
])('on %s offers the last year that is over', (today, hkEnd, hkYear, hkKept, moEnd, moKept) => {
  const [hk, mo] = [lastYearEnd('hk_profits_tax', today), lastYearEnd('mo_complementary_tax', today)]
  expect([hk, yearOfAssessment(hk), retentionDay('hk_profits_tax', hk)]).toEqual([hkEnd, hkYear, hkKept])
  expect([mo, retentionDay('mo_complementary_tax', mo)]).toEqual([moEnd, moKept])
})

/**
 * A passing input that the cases below vary. Its stated result of 0 doesn't match the profit of
 * -1,200.50, which the schema accepts, because sums are checked by `sumFault` alone.
 */
const hk = {
  year_of_assessment: '2025-26',
  accounts_period_end: '2026-03-31',
  profit_before_tax_hkd: '-1,200.50',
  tax_adjustments_hkd: '0',
  assessable_profits_or_adjusted_loss_hkd: '0',
  loss_brought_forward_hkd: '0',
  two_tier_election: 'not_elected',
  foreign_currency_conversion: { accounts_currency: 'HKD' },
}
// Accounts to 2026-12-31 belong to 2026-27, one year from the typed 2025-26, and pass; accounts to
// 2020-03-31 belong to 2019-20, six years away, and don't. In the last row the years agree, but a
// period end from 2100 on is refused.
it.each([
  ['2025-26', '2026-03-31', '2025-26'],
  [' 2025/26 ', '2026-03-31', '2025-26'],
  ['2099－00', '2099-12-31', '2099-00'],
  ['2025-27', '2026-03-31', undefined],
  ['2025', '2026-03-31', undefined],
  ['2025-26', '2026-12-31', '2025-26'],
  ['2025-26', '2020-03-31', undefined],
  ['9998-99', '9999-03-31', undefined],
])('reads the year of assessment %j for accounts that end on %s as %s', (typed, accounts_period_end, year) => {
  const { data } = NewHkWorkpaper.safeParse({ ...hk, year_of_assessment: typed, accounts_period_end })
  expect(data?.year_of_assessment).toBe(year)
})

it.each(['', ' ', 'x', '1.234'])('takes %j for no amount', (amount) =>
  expect(NewHkWorkpaper.safeParse({ ...hk, tax_adjustments_hkd: amount }).success).toBe(false),
)

// `accounts_period_end` stays the same in both rows, so only the income year decides.
it.each([
  [2026, true],
  [2025, false],
])('for accounts that end in 2026 takes the income year %s: %s', (income_year, isRight) => {
  const workpaper = {
    accounts_period_end: '2026-12-31',
    accounting_profit_mop: '0',
    tax_adjustments_mop: '0',
    taxable_income_mop: '0',
    macau_address_reference: '租约',
    tax_group: 'A',
    group_a_declaration_affirmed: true,
    special_regime: 'not_applicable',
  }
  expect(NewMoWorkpaper.safeParse({ ...workpaper, income_year }).success).toBe(isRight)
})

// In turn: the plain sum of 120; the sum less an earlier loss of 30; a loss of -80, from which no
// earlier loss is taken; a loss wrongly stated as 0; and a result left empty, which is not judged.
it.each([
  [['100', '20', '120', '0'], undefined],
  [['100', '20', '90', '30'], undefined],
  [['-100', '20', '-80', '30'], undefined],
  [['-100', '20', '0', '0'], '除税前利润与税项调整合计为 -80.00，与应评税利润／经调整亏损 0.00 不符，请核对。'],
  [['100', '20', '', '0'], undefined],
])('of the Hong Kong figures %j says %s', ([profit, adjustments, result, loss], fault) => {
  const figures = {
    profit_before_tax_hkd: profit,
    tax_adjustments_hkd: adjustments,
    assessable_profits_or_adjusted_loss_hkd: result,
    loss_brought_forward_hkd: loss,
  }
  expect(sumFault('hk_profits_tax', figures)).toBe(fault)
})

// Thirty-two pairs make 64 digits, with or without white space between them. Thirty-one pairs are
// too short, and the last row has the right length but no hexadecimal digits.
it.each([
  ['AB'.repeat(32), true],
  [`${'AB '.repeat(32)}\n`, true],
  ['AB'.repeat(31), false],
  ['xy'.repeat(32), false],
])('takes %j for a hash: %s', (content_sha256, isHash) => {
  const { data } = NewHkEvidence.safeParse({
    evidence_role: 'tax_computation',
    source_type: 'manual_reference',
    source_reference: '档案柜 3',
    content_sha256,
    retention_until: '2033-03-31',
  })
  // Compares the stored form, which shows that capitals and white space are gone and not merely
  // tolerated.
  expect(data?.content_sha256).toBe(isHash ? 'ab'.repeat(32) : undefined)
})
