/*
 * Turns a worked-out year into a markdown text without calling a model: a summary, the adjustments
 * of A105000 that are not zero, and a list of risks. The figures are read through figureOf by
 * field or cell name, and the texts are picked by comparing them. An undefined figure mostly
 * counts as zero; where its absence has a meaning of its own, it is tested before any default
 * applies.
 */
import { type Cents, formatFigure } from '../../money.ts'
import type { AnnualFigures } from './return.ts'
import { type AnnualSheet, cellName } from './sheet.ts'

/** What is known of a year, worked out. */
export interface WorkedOutYear extends AnnualFigures {
  year: number
  sheets: readonly AnnualSheet[]
  employees: number | null
  /** Up to which income it is taxed as a small enterprise; undefined for a company that is none, or where no rule says. */
  smallLimit: Cents | undefined
}

interface Adjustment {
  line: string
  name: string
  booked: Cents
  allowed: Cents
  increase: Cents
  decrease: Cents
}

/** The lines that raise or lower the income, without sums and parts of others. */
export function adjustmentsOf({ sheets, figureOf }: Pick<WorkedOutYear, 'sheets' | 'figureOf'>): Adjustment[] {
  const lines = sheets.find(({ code }) => code === 'A105000')?.lines ?? []
  return lines
    .filter(({ name, look }) => look !== 'strong' && !name.startsWith('其中'))
    .map(({ no, name }) => {
      // The map puts zero in place of a missing figure, so the defaults on the left merely satisfy
      // the type checker.
      const [booked = 0n, allowed = 0n, increase = 0n, decrease = 0n] = [1, 2, 3, 4].map(
        (column) => figureOf(cellName('A105000', no, column)) ?? 0n,
      )
      // The lazy match takes off just the first bracket: "（二）职工薪酬" becomes "职工薪酬", while a bracket
      // later in the name stays.
      return { line: no, name: name.replace(/^（.+?）/, ''), booked, allowed, increase, decrease }
    })
    .filter(({ increase, decrease }) => increase !== 0n || decrease !== 0n)
}

const yuan = (amount: Cents) => `${formatFigure(amount)} 元`

function summary({ year, figureOf }: WorkedOutYear): string {
  // Tax and due have no default, because undefined here selects the sentence for a year without
  // rules. A default of zero would report that nothing is owed.
  const [profit = 0n, income = 0n, tax, prepaid = 0n, due] = [
    'total_profit',
    'taxable_income',
    'whole_tax',
    'tax_prepaid',
    'tax_due',
  ].map(figureOf)
  const earned = `${year} 年度利润总额 ${yuan(profit)}，按账簿数据调整后应纳税所得额 ${yuan(income)}。`
  if (tax === undefined || due === undefined)
    return `${earned}系统没有该年度的企业所得税规则，减免税额和应纳税额请按主管税务机关的规定计算。`
  const settled = due < 0n ? `预计应退 ${yuan(-due)}` : `预计应补 ${yuan(due)}`
  return `${earned}实际应纳所得税额 ${yuan(tax)}，已预缴 ${yuan(prepaid)}，${settled}。`
}

function adjustmentList(year: WorkedOutYear): string {
  const adjustments = adjustmentsOf(year)
  if (adjustments.length === 0) return '按科目名称未识别到需要调整的项目。请核对费用明细科目是否完整。'
  return adjustments
    .map(({ line, name, booked, allowed, increase, decrease }) => {
      const amounts = booked === 0n ? '' : `账载 ${yuan(booked)}，可扣除 ${yuan(allowed)}，`
      const change = increase > 0n ? `调增 ${yuan(increase)}` : `调减 ${yuan(decrease)}`
      return `- A105000 第${line}行 ${name}：${amounts}**${change}**`
    })
    .join('\n')
}

function risks({ figureOf, employees, smallLimit, year }: WorkedOutYear): string[] {
  // Unknown counts as zero, so a warning that asks for an amount above zero stays silent when the
  // figure is missing.
  const of = (name: string) => figureOf(name) ?? 0n
  const income = of('taxable_income')
  const hasRule = figureOf('reliefs') !== undefined
  // The texts are built even when their condition is false, hence the fallback for smallLimit. The
  // first condition compares ten times the income with nine times the limit to stay in whole
  // bigints: with a limit of 3,000,000 it holds above 2,700,000 and up to 3,000,000 itself.
  const found: [when: boolean, text: string][] = [
    [
      smallLimit !== undefined && income <= smallLimit && income * 10n > smallLimit * 9n,
      `应纳税所得额接近小型微利企业 ${yuan(smallLimit ?? 0n)}的上限，超过后全额按 25% 计税。请在申报前核实收入与费用的归属期间。`,
    ],
    [
      smallLimit === undefined && hasRule,
      '资产总额或从业人数超过小型微利企业标准，不能享受该项优惠。请核对工作区设置中的从业人数。',
    ],
    [employees === null, '尚未填写从业人数，小型微利企业优惠以此为条件。请在工作区设置中补充。'],
    [of('total_profit') < 0n, `本年度为亏损。请在“亏损弥补结转”中登记 ${year} 年度的亏损，以便在以后年度弥补。`],
    [
      of(cellName('A104000', 19, 3)) > 0n && of(cellName('A107012', 51)) === 0n,
      '账簿中有研发费用，但没有已确认的加计扣除记录。符合条件的，请在“研发费用加计扣除”中登记并确认。',
    ],
    [
      of(cellName('A105000', 19)) + of(cellName('A105000', 20)) > 0n,
      '罚款、滞纳金不得税前扣除，已全额调增。合同违约金可以扣除，请核对科目归类。',
    ],
    [of(cellName('A102010', 21)) > 0n, '捐赠支出按公益性捐赠计算限额。没有公益性捐赠票据的部分，请全额调增。'],
    [of('operating_revenue') === 0n && of('operating_cost') > 0n, '有营业成本而没有营业收入，请核对收入是否已入账。'],
  ]
  const texts = found.filter(([isSo]) => isSo).map(([, text]) => text)
  return texts.length > 0 ? texts : ['按现有账簿数据未发现明显风险。']
}

/** Without a model: limits and names of accounts tell most of it. */
export const analysisByRules = (year: WorkedOutYear): string =>
  [
    summary(year),
    '### 纳税调整建议',
    adjustmentList(year),
    '### 风险提示',
    risks(year)
      .map((risk) => `- ${risk}`)
      .join('\n'),
  ].join('\n\n')
