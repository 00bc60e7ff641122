/*
 * Lays out the main form A100000 for either version of it. Rows are written once with the newer
 * numbers; for the older form two are dropped and the rest renumbered, while the earnings at the
 * top have a list for each form. The rows refer to each other by field name, so formulas survive
 * the renumbering. The tax steps of the year are turned into relief formulas, which only the newer
 * form shows on its own lines.
 */
import type { Cents } from '../../money.ts'
import { limited, notBelowZero, type Operand, share, sum } from '../returns/formula.ts'
import type { AnnualForm } from './form.ts'
import type { TaxReliefs } from './reliefs.ts'
import { type AnnualCell, type AnnualLine, type AnnualSheet, cellName, open, unknown } from './sheet.ts'

/** How much income is taxed at which rate; the last step has no end. */
export interface TaxStep {
  /**
   * In cents and inclusive: an income of exactly this amount still belongs to the step.
   */
  upTo: Cents | null
  rate: string
  isForSmallOnes: boolean
}

/**
 * Takes the first step that fits, so steps must be in ascending order. If none is open-ended, a
 * higher income gets undefined.
 */
export const stepFor = <Step extends TaxStep>(steps: readonly Step[], income: Cents): Step | undefined =>
  steps.find(({ upTo }) => upTo === null || income <= upTo)

/** What a rule takes less than the full rate, so that the tax is rounded once. */
export function reliefsBy(steps: readonly TaxStep[]): TaxReliefs {
  // A year without rules gives unknown instead of zero, which would claim that there is no relief.
  if (steps.length === 0) return { small: unknown, other: unknown }
  // Goes over the steps once per kind. A step of the other kind counts as zero but keeps its
  // bound, so that each income meets the right step.
  const reliefOf = (isForSmallOnes: boolean): Operand =>
    steps.reduceRight<Operand>((above, step) => {
      // The rate applies to the whole income, not just to the part within the step: 1,000,000 at
      // 0.05 is 50,000, so the relief from a full tax of 250,000 is 200,000.
      const relief: Operand =
        step.isForSmallOnes === isForSmallOnes ? sum(['full_tax'], [share('taxable_income', step.rate)]) : 0n
      // Working from the last step back puts the lowest bound outermost, and each step hands
      // incomes above its bound to the formula already built for the higher ones.
      return step.upTo === null ? relief : limited('taxable_income', step.upTo, relief, above)
    }, 0n)
  return { small: reliefOf(true), other: reliefOf(false) }
}

/**
 * The field is the name by which formulas and other modules find the figure; a row without a cell
 * is left open.
 */
type Row = [no: string, field: string, name: string, cell?: AnnualCell, look?: AnnualLine['look']]

const expenses = (line: number, column: number) => cellName('A104000', line, column)

const earnedSince2024: Row[] = [
  ['1', 'operating_revenue', '一、营业收入', cellName('A101010', 1)],
  ['2', 'operating_cost', '减：营业成本', cellName('A102010', 1)],
  ['3', 'taxes_and_surcharges', '减：税金及附加'],
  ['4', 'selling_expenses', '减：销售费用', expenses(26, 1)],
  ['5', 'admin_expenses', '减：管理费用', sum([expenses(26, 3)], [expenses(19, 3)])],
  ['6', 'research_expenses', '减：研发费用', expenses(19, 3)],
  ['7', 'financial_expenses', '减：财务费用', expenses(26, 5)],
  ['8', 'other_income', '加：其他收益'],
  ['9', 'investment_income', '加：投资收益（损失以“-”号填列）'],
  ['10', 'hedging_gains', '加：净敞口套期收益（损失以“-”号填列）'],
  ['11', 'fair_value_gains', '加：公允价值变动收益（损失以“-”号填列）'],
  ['12', 'credit_impairment', '加：信用减值损失（损失以“-”号填列）'],
  ['13', 'asset_impairment', '加：资产减值损失（损失以“-”号填列）'],
  ['14', 'disposal_gains', '加：资产处置收益（损失以“-”号填列）'],
]

/**
 * Research stays within administrative expenses here. Impairment is deducted, whereas the newer
 * form adds it as a negative amount.
 */
const earnedUntil2023: Row[] = [
  ['1', 'operating_revenue', '一、营业收入（填写A101010）', cellName('A101010', 1)],
  ['2', 'operating_cost', '减：营业成本（填写A102010）', cellName('A102010', 1)],
  ['3', 'taxes_and_surcharges', '减：税金及附加'],
  ['4', 'selling_expenses', '减：销售费用（填写A104000）', expenses(26, 1)],
  ['5', 'admin_expenses', '减：管理费用（填写A104000）', expenses(26, 3)],
  ['6', 'financial_expenses', '减：财务费用（填写A104000）', expenses(26, 5)],
  ['7', 'asset_impairment', '减：资产减值损失'],
  ['8', 'fair_value_gains', '加：公允价值变动收益'],
  ['9', 'investment_income', '加：投资收益'],
]

/** A line's sign is the first word of its name. */
function operatingProfit(rows: readonly Row[]): Operand {
  // Names starting with 减 are subtracted and the others added, so changing the first character of
  // a name changes the profit.
  const fields = (isDeducted: boolean) =>
    rows.filter(([, , name]) => name.startsWith('减') === isDeducted).map(([, field]) => field)
  return sum(fields(false), fields(true))
}

const reliefs = (form: AnnualForm, { small, other }: TaxReliefs) =>
  form === 'until2023'
    ? { exempt: [], exemptions: cellName('A107010', 31), reduced: [], reliefs: cellName('A107040', 33) }
    : {
        exempt: [
          ['22.1', 'research_deduction', '研发费用加计扣除（填写A107012）', cellName('A107012', 51), 'part'],
          ['22.2', 'other_exemptions', '其他事项（按《企业所得税申报事项目录》填写）', open, 'part'],
        ] satisfies Row[],
        exemptions: sum(['research_deduction', 'other_exemptions']),
        reduced: [
          ['31.1', 'small_relief', '符合条件的小型微利企业减免企业所得税', small, 'part'],
          ['31.2', 'other_relief', '其他事项（按《企业所得税申报事项目录》填写）', other, 'part'],
        ] satisfies Row[],
        reliefs: sum(['small_relief', 'other_relief']),
      }

/**
 * These fields must go from the rows and from the formula of tax_due alike, or the older form
 * would refer to lines it does not have.
 */
const onlySince2024 = ['inspection_tax', 'special_adjustment_tax']

/** By the numbers of the form since 2024. */
const afterwards = (form: AnnualForm, earned: readonly Row[], reliefsByRule: TaxReliefs): Row[] => {
  const { exempt, exemptions, reduced, reliefs: relief } = reliefs(form, reliefsByRule)
  return [
    ['15', 'operating_profit', '二、营业利润', operatingProfit(earned), 'strong'],
    ['16', 'non_operating_income', '加：营业外收入（填写A101010）', cellName('A101010', 16)],
    ['17', 'non_operating_expenses', '减：营业外支出（填写A102010）', cellName('A102010', 16)],
    [
      '18',
      'total_profit',
      '三、利润总额',
      sum(['operating_profit', 'non_operating_income'], ['non_operating_expenses']),
      'strong',
    ],
    ['19', 'foreign_income', '减：境外所得（填写A108010）'],
    ['20', 'increases', '加：纳税调整增加额（填写A105000）', cellName('A105000', 46, 3)],
    ['21', 'decreases', '减：纳税调整减少额（填写A105000）', cellName('A105000', 46, 4)],
    ['22', 'exemptions', '减：免税、减计收入及加计扣除', exemptions],
    ...exempt,
    ['23', 'foreign_offset', '加：境外应税所得抵减境内亏损（填写A108000）'],
    [
      '24',
      'adjusted_income',
      '四、纳税调整后所得',
      sum(['total_profit', 'increases', 'foreign_offset'], ['foreign_income', 'decreases', 'exemptions']),
      'strong',
    ],
    ['25', 'reduced_income', '减：所得减免（填写A107020）'],
    ['26', 'loss_carryforward', '减：弥补以前年度亏损（填写A106000）', cellName('A106000', 11, 10)],
    ['27', 'venture_deduction', '减：抵扣应纳税所得额（填写A107030）'],
    [
      '28',
      'taxable_income',
      '五、应纳税所得额',
      notBelowZero(sum(['adjusted_income'], ['reduced_income', 'loss_carryforward', 'venture_deduction'])),
      'strong',
    ],
    ['29', 'full_rate', '税率（25%）', { rate: '0.25' }],
    ['30', 'full_tax', '六、应纳所得税额', share('taxable_income', 'full_rate'), 'strong'],
    ['31', 'reliefs', '减：减免所得税额', relief],
    ...reduced,
    ['32', 'credits', '减：抵免所得税额（填写A107050）'],
    ['33', 'tax_amount', '七、应纳税额', sum(['full_tax'], ['reliefs', 'credits']), 'strong'],
    ['34', 'foreign_tax', '加：境外所得应纳所得税额（填写A108000）'],
    ['35', 'foreign_credits', '减：境外所得抵免所得税额（填写A108000）'],
    ['36', 'whole_tax', '八、实际应纳所得税额', sum(['tax_amount', 'foreign_tax'], ['foreign_credits']), 'strong'],
    ['37', 'tax_prepaid', '减：本年累计预缴所得税额'],
    ['38', 'tax_open', '九、本年应补（退）所得税额', sum(['whole_tax'], ['tax_prepaid']), 'strong'],
    ['39', 'head_office_share', '其中：总机构分摊本年应补（退）所得税额（填写A109000）', open, 'part'],
    ['40', 'central_share', '财政集中分配本年应补（退）所得税额（填写A109000）', open, 'part'],
    ['41', 'main_office_share', '总机构主体生产经营部门分摊本年应补（退）所得税额（填写A109000）', open, 'part'],
    ['42', 'autonomy_relief', '减：民族自治地区企业所得税地方分享部分'],
    ['43', 'inspection_tax', '减：稽查查补（退）所得税额'],
    ['44', 'special_adjustment_tax', '减：特别纳税调整补（退）所得税额'],
    [
      '45',
      'tax_due',
      '十、本年实际应补（退）所得税额',
      sum(['tax_open'], ['autonomy_relief', ...(form === 'since2024' ? onlySince2024 : [])]),
      'strong',
    ],
  ]
}

/** The older form lacks five lines above, and two before the last. */
const olderNumber = (no: string): string => (no === '45' ? '38' : String(Number(no) - 5))

export function mainSheet(form: AnnualForm, steps: readonly TaxStep[]): AnnualSheet {
  const isOlder = form === 'until2023'
  const earned = isOlder ? earnedUntil2023 : earnedSince2024
  const rest = afterwards(form, earned, reliefsBy(steps))
  const rows = isOlder
    ? rest.filter(([, field]) => !onlySince2024.includes(field)).map(([no, ...row]): Row => [olderNumber(no), ...row])
    : rest
  return {
    code: 'A100000',
    title: '中华人民共和国企业所得税年度纳税申报主表（A类）',
    columns: ['金额'],
    lines: [...earned, ...rows].map(([no, field, name, cell = open, look]) => ({
      no,
      field,
      name,
      cells: [cell],
      ...(look && { look }),
    })),
  }
}
