/*
 * Fills in whole returns from a few known figures and compares chosen lines with amounts worked
 * out beforehand. Each row of the table gives figures and expected lines in yuan and rates as
 * fractions, all as text. The figures become cents, pass through the lines of the named return and
 * come back as decimals. A last case asks for the taxable income on its own, without any rate.
 */
import { expect, it } from 'vitest'
import { toCents, toDecimal } from '../../money.ts'
import { taxableIncomeOf } from './cit-quarterly.ts'
import { returnKinds, type TaxFilingFormType } from './kinds.ts'
import { fillReturn } from './lines.ts'

type Amounts = Record<string, string>
const cents = (amounts: Amounts) =>
  Object.fromEntries(Object.entries(amounts).map(([name, text]) => [name, toCents(text)]))

/**
 * At 400,000 of sales the standard rate gives 12,000 and the applied one 4,000; the reduction is
 * the difference, 8,000, which leaves 4,000 to pay.
 */
const smallScale = { standard: '0.03', applied: '0.01' }
const small = { income_tax: '0.05' }
const general = { income_tax: '0.25' }

// Two rows show how the small-scale reduction is put together. With 10,000 of 50,000 sold at the
// full rate, 300 + 400 stay payable out of 1,500, so 800 is let off. With sales of -50,000 the
// reduction turns negative as well, -1,000, so that only 500 comes back and not the whole 1,500.
it.each<[string, TaxFilingFormType, figures: Amounts, rates: Amounts, lines: Amounts]>([
  [
    'a quarter above the limit',
    'vat_small_scale',
    { taxable_sales_services: '400000' },
    smallScale,
    { tax_amount: '12000.00', tax_exemption_amount: '8000.00', tax_payable: '4000.00', tax_due: '4000.00' },
  ],
  [
    'special invoices below the limit',
    'vat_small_scale',
    { taxable_sales_goods: '50000', tax_exemption_sales: '230000' },
    smallScale,
    { taxable_sales_total: '50000.00', tax_amount: '1500.00', tax_exemption_amount: '1000.00', tax_payable: '500.00' },
  ],
  [
    'a special invoice at the full rate',
    'vat_small_scale',
    { taxable_sales_goods: '50000', full_rate_sales: '10000' },
    smallScale,
    { tax_amount: '1500.00', tax_exemption_amount: '800.00', tax_payable: '700.00' },
  ],
  [
    'more red invoices than sales',
    'vat_small_scale',
    { taxable_sales_services: '-50000' },
    smallScale,
    { tax_amount: '-1500.00', tax_exemption_amount: '-1000.00', tax_due: '-500.00' },
  ],
  [
    'input tax, a credit and a prepayment',
    'vat_general',
    {
      output_vat_13: '100000',
      output_vat_9: '20000',
      output_vat_6: '10000',
      input_vat_total: '90000',
      prior_period_credit: '10000',
      input_vat_transferred_out: '5000',
      tax_prepaid: '3000',
    },
    {},
    { output_vat_total: '130000.00', vat_payable: '35000.00', current_period_credit: '0.00', tax_due: '32000.00' },
  ],
  [
    'more input than output tax',
    'vat_general',
    {
      output_vat_13: '60000',
      input_vat_total: '90000',
      prior_period_credit: '10000',
      input_vat_transferred_out: '5000',
    },
    {},
    { vat_payable: '0.00', current_period_credit: '35000.00', tax_due: '0.00' },
  ],
  [
    'the second quarter of a small enterprise',
    'cit_quarterly',
    {
      operating_revenue: '1500000',
      operating_cost: '500000',
      other_profit: '-200000',
      tax_prepaid_prior_quarters: '15000',
    },
    small,
    { total_profit: '800000.00', tax_amount: '40000.00', tax_due: '25000.00' },
  ],
  [
    'a company that has grown out of the relief',
    'cit_quarterly',
    { operating_revenue: '3500000', tax_prepaid_prior_quarters: '100000' },
    general,
    { tax_amount: '875000.00', tax_due: '775000.00' },
  ],
  [
    'losses, never more of them than there is profit',
    'cit_quarterly',
    { operating_revenue: '300', tax_exempt_income: '100', open_losses: '500' },
    small,
    { loss_carryforward: '200.00', taxable_income: '0.00', tax_due: '0.00' },
  ],
  [
    'a loss, which takes up no earlier ones and pays nothing back yet',
    'cit_quarterly',
    { operating_cost: '300', open_losses: '500', tax_prepaid_prior_quarters: '10' },
    small,
    { loss_carryforward: '0.00', taxable_income: '-300.00', tax_amount: '0.00', tax_due: '0.00' },
  ],
])('fills in %s', (_, form, figures, rates, lines) => {
  const filled = fillReturn(returnKinds[form].form?.lines ?? [], { figures: cents(figures), rates })
  // Only the lines that a row names are compared, so a row can leave out whatever it isn't about.
  // A line without an amount counts as zero.
  expect(Object.fromEntries(Object.keys(lines).map((name) => [name, toDecimal(filled[name] ?? 0n)]))).toEqual(lines)
})

// No rates are handed over here: 900 less 200 of open losses is 700 yuan, or 70,000 cents.
it('knows the taxable income before there is a rate', () =>
  expect(taxableIncomeOf(cents({ operating_revenue: '900', open_losses: '200' }))).toBe(70_000n))
