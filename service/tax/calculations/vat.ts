/*
 * Works out the VAT of a period from its sales and the rules valid in it. vatOf checks the sales,
 * cuts the period into stretches of one rule each, taxes the sales of each stretch and takes input
 * tax off the sum. It writes nothing itself: calculateVat adds the saving, so that a trial can use
 * vatOf alone. Amounts are bigint cents inside and become decimal text on the way out.
 */
import { monthNumberOf, monthsIn, yearOf } from '#domain/dates.ts'
import { type Cents, notBelowZero, sumOf, toDecimal } from '#domain/money.ts'
import {
  type taxCalculationsApi,
  VAT_RULE_CHANGES,
  type VatCalculationResult,
  type VatPart,
  type VatSales,
} from '#domain/tax/calculations/api.ts'
import { vatSummary } from '#domain/tax/calculations/summaries.ts'
import type { TaxFacts } from '#domain/tax/rules.ts'
import type { Db } from '../../core/database/database.ts'
import type { CallOf } from '../../core/http/serve.ts'
import { refuse } from '../../core/refusal.ts'
import { mainlandCompany, taxContextOf } from '../company.ts'
import { vatFacts } from '../facts.ts'
import { appliedRule, type RuledStretch, ruledStretches, taxingRule, taxOn } from '../rules.ts'
import { type Calculated, keepCalculation } from './stored.ts'

/** Of each part of the period what was sold in it: a sum doesn't tell how much of it came before a change. */
function salesByRule(stretches: readonly RuledStretch[], { financial_data: whole, parts }: Body) {
  // One rule for the whole period needs no split, so parts that were sent anyway are added up.
  if (stretches.length === 1) return stretches.map((stretch) => ({ ...stretch, sales: parts ? added(parts) : whole }))
  // The start day alone ties a part to its stretch, so a caller has to use the start days that the
  // refusal below names.
  const told = stretches.map((stretch) => ({ ...stretch, sales: parts?.find(({ start }) => start === stretch.start) }))
  return told.map(({ sales, ...stretch }) => {
    if (sales) return { ...stretch, sales }
    // Lists all stretches and not just the one without sales, so that the caller can ask for the
    // figures at once. A change on 1 February cuts a first quarter into 1 to 31 January and 1
    // February to 31 March.
    const periods: VatPart[] = stretches.map(({ start, end }) => ({ start, end }))
    const names = periods.map(({ start, end }) => `${start} 至 ${end}`).join('、')
    const message = `该期间内增值税的计算规则有变化，请分别填写以下期间的销售额：${names}`
    throw refuse(422, VAT_RULE_CHANGES, message, { periods })
  })
}

const added = (parts: readonly VatSales[]): VatSales => ({
  total_sales: sumOf(parts.map((part) => part.total_sales)),
  vat_exempt_sales: sumOf(parts.map((part) => part.vat_exempt_sales)),
  export_sales: sumOf(parts.map((part) => part.export_sales)),
  special_invoice_sales: sumOf(parts.map((part) => part.special_invoice_sales)),
})

/**
 * The total includes the other two: 1000.00 with 200.00 exempt and 300.00 exported leaves 500.00,
 * held as 50000n.
 */
const taxableOf = ({ total_sales: total, vat_exempt_sales: exempt, export_sales: exported }: VatSales): Cents =>
  total - exempt - exported

function checkSales(sales: VatSales): void {
  const taxable = taxableOf(sales)
  if (taxable < 0n)
    throw refuse(422, 'VALIDATION_ERROR', '免税销售额与出口销售额之和超过了销售额。销售额应包含两者，请检查')
  // With 500.00 taxable, 500.00 on special invoices passes and 500.01 is refused.
  if (sales.special_invoice_sales > taxable)
    throw refuse(422, 'VALIDATION_ERROR', '已开专用发票的销售额超过了应税销售额，请检查')
}

/** What is taxed of the sales of a part. Below the limit that is what stands on special invoices. */
async function taxedIn(db: Db, { rule, end, sales }: RuledStretch & { sales: VatSales }, facts: TaxFacts) {
  const isExempt = rule.calculation.type === 'percentage' && rule.calculation.rate === 0
  // The taxing rule is looked up only where an exemption meets special invoices. If there is none,
  // the exempt rule stays.
  const taxing = isExempt && sales.special_invoice_sales > 0n && (await taxingRule(db, 'vat', { facts, day: end }))
  // Of exempt sales of 80000.00 with 10000.00 on special invoices, the 10000.00 are taxed.
  return taxing
    ? { rule: taxing, tax: taxOn(taxing, sales.special_invoice_sales) }
    : { rule, tax: taxOn(rule, taxableOf(sales)) }
}

type Call = CallOf<typeof taxCalculationsApi.vat>
type Body = Call['body']

export async function calculateVat(call: Call): Promise<VatCalculationResult> {
  const calculated = await vatOf(call.db, call.body)
  const { result } = calculated
  // Awaited before the answer, so that a failed save fails the call.
  await keepCalculation(call, calculated, { vat_payable: result.vat_payable })
  return result
}

export async function vatOf(db: Db, body: Body): Promise<Calculated<VatCalculationResult>> {
  const { taxpayer_type: taxpayerType, period_start_date: start, period_end_date: end, financial_data } = body
  // Checked one by one, as in a sum the surplus of one part could hide the fault of another.
  for (const one of body.parts ?? [financial_data]) checkSales(one)
  const whole = body.parts ? added(body.parts) : financial_data
  const { total_sales: sales, vat_exempt_sales: exempt, export_sales: exported } = whole
  const company = await mainlandCompany(db)
  const tax_context = await taxContextOf(db, company, end)
  const months = monthsIn(start, end)
  const lastMonth = monthNumberOf(end)
  // Sales and months are those of the whole period, so that cutting it into stretches doesn't
  // change the facts.
  const facts = vatFacts(company, { taxpayerType, sales, months })
  const parts = salesByRule(await ruledStretches(db, 'vat', { facts, start, end }), body)
  const taxed = await Promise.all(parts.map((part) => taxedIn(db, part, facts)))
  // Answer and history name a single rule, that of the last stretch; Promise.all keeps the order.
  const version = taxed.at(-1)?.rule
  if (!version) throw new Error('every period has a rule')
  const output = sumOf(taxed.map(({ tax }) => tax))
  // Only a general taxpayer deducts input tax; for others it counts, and is shown, as zero.
  const input = taxpayerType === 'general' ? financial_data.input_vat_deductible : 0n
  const result = {
    taxable_amount: toDecimal(taxableOf(whole)),
    output_vat: toDecimal(output),
    input_vat: toDecimal(input),
    // What input tax exceeds stays for the next period.
    vat_payable: toDecimal(notBelowZero(output - input)),
    tax_context,
    rule: appliedRule(version),
  }
  const sent = { vat_exempt_sales: toDecimal(exempt), export_sales: toDecimal(exported) }
  // A period ending in June has quarter 6 / 3 = 2 if it is three months long. February to April
  // leaves month and quarter null, since 4 isn't divisible by 3.
  const calculation = {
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
  return { result, calculation }
}
