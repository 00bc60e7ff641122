/*
 * Prepares the quarterly income tax return from figures that run from January to the end of the
 * quarter. Reading gathers profit, deductions, losses, assets and tax already owed; assessing
 * picks the rate by them and fills in the lines.
 */
import { sumsIn } from '#domain/ledgers/books.ts'
import { incomeFigures } from '#domain/ledgers/statements/sheets.ts'
import { isForSmallOnes } from '#domain/tax/income-terms.ts'
import { citQuarterly as kind, taxableIncomeOf } from '#domain/tax/returns/cit-quarterly.ts'
import { fillReturn } from '#domain/tax/returns/lines.ts'
import { readBooks } from '../../ledgers/index.ts'
import { incomeTaxPaidBefore } from '../confirmed-returns.ts'
import { openLossesFor, superDeductionUntil } from '../deductions/index.ts'
import { incomeTaxFacts } from '../facts.ts'
import { averageAssets, quartersOf } from '../quarters.ts'
import { rateOf, taxRuleFor } from '../rules.ts'
import type { ReturnPreparation } from './preparation.ts'

/** Everything since January, less what the quarters before have owed. */
export const citQuarterly: ReturnPreparation = {
  async read(db, _, { year, number, end }) {
    const sinceJanuary = { start: `${year}-01-01`, end }
    const quarters = quartersOf(year, number)
    // One read covers both uses: the span since January for the profit, the single quarters for
    // the average assets.
    const books = await readBooks(db, [sinceJanuary, ...quarters])
    const { revenue, costOfSales, totalProfit } = incomeFigures(sumsIn(books, sinceJanuary))
    const period = { form_type: 'cit_quarterly', fiscal_year: year, period_number: number } as const
    // Other profit is whatever makes revenue less cost come to the total profit. With revenue
    // 1000, cost 600 and total profit 300 it is -100, since 1000 - 600 - 100 = 300.
    return {
      operating_revenue: revenue,
      operating_cost: costOfSales,
      other_profit: totalProfit - revenue + costOfSales,
      tax_exempt_income: await superDeductionUntil(db, year, number),
      open_losses: await openLossesFor(db, year),
      average_assets: averageAssets(books, quarters),
      tax_prepaid_prior_quarters: await incomeTaxPaidBefore(db, period),
    }
  },
  async assess(db, company, { end }, figures) {
    // The rule depends on the taxable income, so this comes before the lines are filled. An
    // unknown number of employees or missing assets count as zero.
    const facts = await incomeTaxFacts(db, company, {
      income: taxableIncomeOf(figures),
      employees: company.employeeCount ?? 0,
      totalAssets: figures.average_assets ?? 0n,
    })
    const rule = await taxRuleFor(db, 'income_tax', { facts, day: end })
    const taxRate = rateOf(rule)
    const rates = { income_tax: String(taxRate) }
    return {
      lines: fillReturn(kind.form.lines, { figures, rates }),
      rates,
      rule,
      taxRate,
      isSmallMicro: isForSmallOnes(rule),
    }
  },
}
