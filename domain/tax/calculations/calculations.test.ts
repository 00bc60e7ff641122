/*
 * Checks the request built from the income tax form and the summary made of a VAT answer. A helper
 * fills in a complete form, so a test varies just the company facts or the non-operating income.
 * The tables of cases sit on the limits, where a changed comparison or rounding would show first.
 */
import { expect, it } from 'vitest'
import { incomeTaxRequest } from './income-tax-request.ts'
import { calculatedRateText, vatSummary } from './summaries.ts'

const requestWith = (enterprise_info: { employee_count?: number; total_assets?: number }, income = '30') =>
  incomeTaxRequest({
    workspace_id: 'w1',
    calculation_period: 'annual',
    period_end_date: '2026-12-31',
    financial_data: {
      total_revenue: '1000',
      total_cost: '400',
      operating_expenses: '100.10',
      non_operating_income: income,
      non_operating_expenses: '5',
      tax_adjustments: ['100', '-40', '0'],
    },
    enterprise_info,
  })

// Both limits still count as small, facts that are missing don't speak against it, and one that is
// exceeded is enough for general.
it.each([
  [{}, 'small_micro'],
  [{ employee_count: 300 }, 'small_micro'],
  [{ employee_count: 301 }, 'general'],
  [{ total_assets: 50_000_000 }, 'small_micro'],
  [{ employee_count: 1, total_assets: 999_999_999 }, 'general'],
])('with %j a company is %s', (facts, type) => expect(requestWith(facts).enterprise_type).toBe(type))

it('sends expenses and adjustments as one figure each, and facts only when they are known', () => {
  const { employees, ...request } = requestWith({ employee_count: 1 })
  expect(employees).toBe(1)
  // toEqual treats a key set to undefined like a missing one, so the absence has to be asked for
  // with in.
  expect('total_assets' in request).toBe(false)
  // 400 + 100.10 + 5 - 30 = 475.10, and 100 - 40 + 0 = 60.
  expect(request.financial_data).toEqual({
    total_revenue: '1000',
    total_expenses: '475.10',
    tax_adjustments: '60.00',
  })
  // Income above the costs turns the expenses negative: 505.10 - 600 = -94.90.
  expect(requestWith({}, '600').financial_data.total_expenses).toBe('-94.90')
})

// The rate is the tax divided by the taxable amount, 1300 / 10000 = 0.13; on nothing taxable it is
// 0, without a division.
it.each([
  ['10000.00', '1300.00', 0.13],
  ['0.00', '5.00', 0],
])('on %s a tax of %s is a rate of %s', (taxable_amount, output_vat, rate) => {
  const answer = { taxable_amount, output_vat, input_vat: '0.00', vat_payable: output_vat }
  expect(vatSummary({ export_sales: 7 }, answer)).toMatchObject({
    vat_rate: rate,
    breakdown: { taxable_sales: taxable_amount, vat_exempt_sales: '0.00', export_sales: '7.00' },
  })
})

// 0.0099998 is 0.99998%, which rounds to 1%, as a rate worked out from rounded cents can need.
it.each([
  [0.025, '2.5%'],
  [0.0099998, '1%'],
])('tells a calculated rate of %s as %s', (rate, text) => expect(calculatedRateText(rate)).toBe(text))
