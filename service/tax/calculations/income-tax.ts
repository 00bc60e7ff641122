/*
 * Works out corporate income tax for a period from revenue, expenses and adjustments, and stores
 * the outcome with the rule that decided it. incomeTaxOf does the sums and prepares the record
 * without storing it. calculateIncomeTax calls it, hands the record to keepCalculation and returns
 * the result once that is done. Amounts stay in whole cents until they are turned into decimal
 * text.
 */
import { monthNumberOf, yearOf } from '#domain/dates.ts'
import { toDecimal } from '#domain/money.ts'
import { quarterOf } from '#domain/period/periods.ts'
import type { IncomeTaxCalculationResult, taxCalculationsApi } from '#domain/tax/calculations/api.ts'
import { incomeTaxSummary } from '#domain/tax/calculations/summaries.ts'
import { isForSmallOnes } from '#domain/tax/income-terms.ts'
import type { Db } from '../../core/database/database.ts'
import type { CallOf } from '../../core/http/serve.ts'
import { mainlandCompany, taxContextOf } from '../company.ts'
import { incomeTaxFacts } from '../facts.ts'
import { appliedRule, taxOn, taxRuleFor } from '../rules.ts'
import { type Calculated, keepCalculation } from './stored.ts'

type Call = CallOf<typeof taxCalculationsApi.incomeTax>

export async function calculateIncomeTax(call: Call): Promise<IncomeTaxCalculationResult> {
  const calculated = await incomeTaxOf(call.db, call.body)
  const { result } = calculated
  await keepCalculation(call, calculated, { tax_payable: result.tax_payable })
  return result
}

export async function incomeTaxOf(db: Db, body: Call['body']): Promise<Calculated<IncomeTaxCalculationResult>> {
  // Questions that were left open don't speak against the relief.
  const { period, period_end_date: day, employees = 0, total_assets: totalAssets } = body
  const { total_revenue: revenue, total_expenses: expenses, tax_adjustments: adjustments } = body.financial_data
  const company = await mainlandCompany(db)
  const tax_context = await taxContextOf(db, company, day)
  // May be negative, when expenses exceed revenue. It is passed on like that to find the rule, and
  // the tax below is held at zero.
  const income = revenue - expenses + adjustments
  const facts = await incomeTaxFacts(db, company, { income, employees, totalAssets })
  const version = await taxRuleFor(db, 'income_tax', { facts, day })
  const payable = income > 0n ? taxOn(version, income) : 0n
  const { type, rate } = version.calculation
  // Without a percentage the rate is the tax divided by the income. An income of zero or less
  // gives 0 and avoids a division by zero.
  const result = {
    total_profit: toDecimal(revenue - expenses),
    profit: toDecimal(income),
    is_small_micro: isForSmallOnes(version),
    // What a fixed amount or a formula comes to.
    tax_rate: type === 'percentage' ? rate : income > 0n ? Number(payable) / Number(income) : 0,
    tax_payable: toDecimal(payable),
    tax_context,
    rule: appliedRule(version),
  }
  // Shared by the stored inputs and the summary, so that both show the same adjustments.
  const sent = { tax_adjustments: toDecimal(adjustments) }
  // The quarter is set for quarterly periods alone: 2026-06-30 gives 2, while an annual
  // calculation has null. The rule's version is stored too, so the record stays tied to it.
  const calculation = {
    workspaceId: company.id,
    taxType: 'income_tax',
    taxpayerType: company.taxpayerType,
    taxYear: yearOf(day),
    taxQuarter: period === 'quarterly' ? quarterOf(monthNumberOf(day)) : null,
    inputs: {
      period,
      day,
      employees,
      total_assets: toDecimal(totalAssets),
      revenue: toDecimal(revenue),
      expenses: toDecimal(expenses),
      ...sent,
    },
    result: incomeTaxSummary(sent, result),
    ruleVersionId: version.id,
  } as const
  return { result, calculation }
}
