/*
 * Gives the agent three tools: trial calculations of VAT and of company income tax, and a look at
 * the rules in force on a day. The calculating tools rearrange the agent's flat input into the
 * request of the API, check it against that schema and take only the result of the calculation, so
 * nothing is saved. The answers have the data for the program and a Chinese text with its sources
 * for the reader.
 */
import { z } from 'zod'
import { accountingDay } from '#domain/dates.ts'
import { Day } from '#domain/inputs.ts'
import { formatAmount } from '#domain/money.ts'
import {
  type CalculationBasis,
  IncomeTaxCalculationRequest,
  taxCalculationsApi,
  VatCalculationRequest,
} from '#domain/tax/calculations/api.ts'
import { calculatedRateText } from '#domain/tax/calculations/summaries.ts'
import { type AgentTool, tool } from '../../agent/index.ts'
import { check } from '../../core/http/input.ts'
import { mainlandCompany } from '../company.ts'
import { policiesInForce, taxNames } from '../rules.ts'
import { incomeTaxOf } from './income-tax.ts'
import { vatOf } from './vat.ts'

const basisOf = ({ rule, tax_context: place }: CalculationBasis): string =>
  `依据：${rule?.name}（[${rule?.authority_title}](${rule?.authority_url})，${rule?.authority_reference}），税务所在地${place?.location_label}。`

/**
 * Amounts come as decimal text and not as numbers, so that no cent is lost to floating point
 * before the request schema reads them.
 */
const amount = (what: string) => z.string().optional().describe(what)
/**
 * Serves the whole period as well as its parts, so that both are asked for the same four figures.
 */
const Sales = z.object({
  total_sales: z.string().describe('不含税销售额合计，含免税和出口，例如 100000.00'),
  vat_exempt_sales: amount('其中免税销售额'),
  export_sales: amount('其中出口销售额'),
  special_invoice_sales: amount('其中已开专用发票的应税销售额'),
})

/**
 * The parts may stay empty at first: if the rules change within the period, vatOf refuses and
 * names the stretches, and a second call can bring the sales of each with its start day.
 */
const calculateVat = tool({
  name: 'tax.calculate_vat',
  title: '计算增值税',
  description: '按系统中的现行规则计算一段期间的增值税。只试算，不保存，也不申报。销售额用用户说的或账簿中的。',
  permission: taxCalculationsApi.vat.access,
  risk: 'read',
  input: Sales.extend({
    start_date: Day,
    end_date: Day,
    taxpayer_type: z.enum(['general', 'small_scale']).optional().describe('不给时为公司自己的'),
    input_vat: amount('可抵扣的进项税额'),
    parts: z
      .array(Sales.extend({ start: Day }))
      .optional()
      .describe('期间内规则有变化时，各段的销售额；先不填，需要时会说明'),
  }),
  read: async ({ db, input: { start_date, end_date, taxpayer_type, input_vat, parts, ...sales } }) => {
    const { taxpayerType: own } = await mainlandCompany(db)
    // The tool's own schema is looser than that of the API. This second check gives vatOf the same
    // kind of body as a request to the route has.
    const body = check(VatCalculationRequest, {
      taxpayer_type: taxpayer_type ?? own,
      period_start_date: start_date,
      period_end_date: end_date,
      financial_data: { ...sales, input_vat_deductible: input_vat },
      parts,
    })
    // The row for the history that comes with the result is dropped here, which keeps the tool to
    // reading.
    const { result } = await vatOf(db, body)
    // Names and list must stay in the same order, as only the position ties them together.
    const [taxable, output, deducted, payable] = [
      result.taxable_amount,
      result.output_vat,
      result.input_vat,
      result.vat_payable,
    ].map((text) => formatAmount(text))
    const text = `${start_date} 至 ${end_date} 应纳增值税 ${payable}：应税销售额 ${taxable}，税额 ${output}，抵扣进项税额 ${deducted}。\n\n${basisOf(result)}`
    return { data: result, text }
  },
})

const calculateIncomeTax = tool({
  name: 'tax.calculate_income_tax',
  title: '计算企业所得税',
  description: '按系统中的现行规则计算一个季度或年度的企业所得税。只试算，不保存，也不申报。',
  permission: taxCalculationsApi.incomeTax.access,
  risk: 'read',
  input: z.object({
    period: z.enum(['quarterly', 'annual']),
    period_end_date: Day,
    total_revenue: z.string().describe('计算期内的收入，例如 800000.00'),
    total_expenses: z.string().describe('计算期内的成本费用'),
    tax_adjustments: amount('纳税调整额，调减为负数'),
    employees: z.number().int().min(0).optional().describe('从业人数'),
    total_assets: amount('资产总额'),
  }),
  read: async ({ db, input }) => {
    // The three amounts move under financial_data; what is left in rest already has its place at
    // the top level of the request.
    const { total_revenue, total_expenses, tax_adjustments, ...rest } = input
    const body = check(IncomeTaxCalculationRequest, {
      ...rest,
      financial_data: { total_revenue, total_expenses, tax_adjustments },
    })
    const { result } = await incomeTaxOf(db, body)
    // The comparison is with undefined, so that 0 employees count as given. With 12 employees and
    // no total_assets the question is open, and the text asks the reader to check the conditions.
    const isOpen = result.is_small_micro && (rest.employees === undefined || rest.total_assets === undefined)
    const text = [
      `应纳企业所得税 ${formatAmount(result.tax_payable)}：应纳税所得额 ${formatAmount(result.profit)}，税负 ${calculatedRateText(result.tax_rate)}。`,
      isOpen && '按小型微利企业计算：未给出从业人数或资产总额，请核对是否符合条件。',
      basisOf(result),
    ]
    // A settled question leaves false in the list, which the filter takes out before the
    // paragraphs are joined.
    return { data: result, text: text.filter(Boolean).join('\n\n') }
  },
})

const queryRules = tool({
  name: 'tax.reference.query',
  title: '查询税收规则',
  description: '查询系统中某一天有效的增值税、企业所得税或附加税费规则、税率、条件和文件依据；不给 day 时为今天',
  permission: 'member',
  risk: 'read',
  input: z.object({ tax: z.enum(['vat', 'income_tax', 'surtax']), day: Day.optional() }),
  read: async ({ db, now, input: { tax, day = accountingDay(now) } }) => {
    const { taxpayerType } = await mainlandCompany(db)
    // A company may have no taxpayer type; its null is then passed on as undefined.
    const policies = await policiesInForce(db, { rateType: tax, taxpayerType: taxpayerType ?? undefined, day })
    const rules = policies.map(
      ({ rate_name, description, policy_reference, policy_url, effective_from, effective_to }) => ({
        name: rate_name,
        description,
        reference: policy_reference,
        url: policy_url,
        effective_from,
        effective_to,
      }),
    )
    const lines = rules.map(
      ({ name, description, reference, url }) =>
        `- ${name}${description ? `：${description}` : ''}（[${reference}](${url})）`,
    )
    // Finding no rule is an answer and not an error: the joined text is empty then, and a sentence
    // with the day and the tax takes its place.
    return { data: { rules }, text: lines.join('\n') || `系统中没有 ${day} 有效的${taxNames[tax]}规则。` }
  },
})

export const calculationTools: AgentTool[] = [calculateVat, calculateIncomeTax, queryRules]
