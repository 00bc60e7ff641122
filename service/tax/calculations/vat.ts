import { monthNumberOf, monthsIn, yearOf } from '#domain/dates.ts'
import { notBelowZero, toDecimal } from '#domain/money.ts'
import type { taxCalculationsApi, VatCalculationResult } from '#domain/tax/calculations/api.ts'
import { vatSummary } from '#domain/tax/calculations/summaries.ts'
import type { CallOf } from '../../core/http/serve.ts'
import { refuse } from '../../core/refusal.ts'
import { mainlandCompany, taxContextOf } from '../company.ts'
import { vatFacts } from '../facts.ts'
import { appliedRule, type RuledStretch, ruledStretches, taxOn } from '../rules.ts'
import { keepCalculation } from './stored.ts'

/** A sum doesn't tell how much of it was sold before a change. */
function onlyRuleOf(stretches: readonly RuledStretch[]) {
  const [stretch, ...others] = stretches
  if (stretch && others.length === 0) return stretch.rule
  const periods = stretches.map(({ start, end }) => `${start} 至 ${end}`).join('、')
  throw refuse(422, 'TAX_RULE_CHANGES', `该期间内增值税的计算规则有变化，请按以下期间分别计算：${periods}`)
}

export async function calculateVat(call: CallOf<typeof taxCalculationsApi.vat>): Promise<VatCalculationResult> {
  const { db, body } = call
  const { taxpayer_type: taxpayerType, period_start_date: start, period_end_date: end, financial_data } = body
  const { total_sales: sales, vat_exempt_sales: exempt, export_sales: exported } = financial_data
  const taxable = sales - exempt - exported
  if (taxable < 0n)
    throw refuse(422, 'VALIDATION_ERROR', '免税销售额与出口销售额之和超过了销售额。销售额应包含两者，请检查')
  const company = await mainlandCompany(db)
  const tax_context = await taxContextOf(db, company, end)
  const months = monthsIn(start, end)
  const lastMonth = monthNumberOf(end)
  const facts = vatFacts(company, { taxpayerType, sales, months })
  const version = onlyRuleOf(await ruledStretches(db, 'vat', { facts, start, end }))
  const output = taxOn(version, taxable)
  const input = taxpayerType === 'general' ? financial_data.input_vat_deductible : 0n
  const result = {
    taxable_amount: toDecimal(taxable),
    output_vat: toDecimal(output),
    input_vat: toDecimal(input),
    // What input tax exceeds stays for the next period.
    vat_payable: toDecimal(notBelowZero(output - input)),
    tax_context,
    rule: appliedRule(version),
  }
  const sent = { vat_exempt_sales: toDecimal(exempt), export_sales: toDecimal(exported) }
  const kept = {
    workspaceId: company.id,
    taxType: 'vat',
    taxpayerType,
    taxYear: yearOf(end),
    taxMonth: months === 1 ? lastMonth : null,
    taxQuarter: months === 3 && lastMonth % 3 === 0 ? lastMonth / 3 : null,
    inputs: { start, end, total_sales: toDecimal(sales), input_vat: toDecimal(input), ...sent },
    result: vatSummary(sent, result),
    ruleVersionId: version.id,
  } as const
  await keepCalculation(call, kept, { vat_payable: result.vat_payable })
  return result
}
