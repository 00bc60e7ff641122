import { groupBy } from '../../groups.ts'
import { type Cents, formatFigure, sumOf } from '../../money.ts'
import type { DeductionType } from '../deductions/types.ts'
import type { EmploymentType, WithheldKind } from '../kinds.ts'
import { type Payee, payeeKey } from './check.ts'

/** What somebody was paid, as it is declared. */
export interface DeclaredIncome extends Payee {
  kind: 'wage' | WithheldKind
  employmentType?: EmploymentType | undefined
  isResident?: boolean | undefined
  gross: Cents
  taxable: Cents
  tax: Cents
  insurance?: Cents
  housingFund?: Cents
  otherDeduction?: Cents
  /** What only its register knows. */
  details: Readonly<Record<string, unknown>>
}

/** Added up since January. */
export interface YearSoFar {
  deductions: ReadonlyMap<DeductionType, Cents>
  pension: Cents
  /** Deducted for family and home without a type being known. */
  untyped: Cents
  /** Last year's wages were so low that the year's 60,000 count since January. */
  hasWholeYearAtOnce?: boolean
}

type Value = string | Cents | null
interface Line {
  item: string
  payee: DeclaredIncome
  incomes: readonly DeclaredIncome[]
  year: YearSoFar | undefined
}

const total = (line: Line, pick: (income: DeclaredIncome) => Cents | undefined): Cents =>
  sumOf(line.incomes.map((income) => pick(income) ?? 0n))
const income = (line: Line) => total(line, ({ gross }) => gross)
const deduction = (type: DeductionType) => (line: Line) => line.year?.deductions.get(type) || null

const remarksOn = ({ hasWholeYearAtOnce, untyped }: YearSoFar): string[] => [
  // The authority's own words, by which it grants the allowance.
  ...(hasWholeYearAtOnce ? ['上年各月均有申报且全年收入不超过6万元'] : []),
  ...(untyped > 0n ? [`累计专项附加扣除另有 ${formatFigure(untyped)} 元，请在扣缴端更新`] : []),
]

/** The tax authority's program takes its own headings only. Those that aren't here stay empty. */
const values: Readonly<Record<string, (line: Line) => Value>> = {
  '*姓名': ({ payee }) => payee.name,
  '*证件类型': ({ payee }) => payee.idCardType,
  '*证件号码': ({ payee }) => payee.idCardNo,
  '*所得项目': ({ item }) => item,
  本期收入: income,
  '*全年一次性奖金额': income,
  '*一次性补偿收入': income,
  收入: income,
  免税收入: (line) =>
    line.payee.kind === 'severance' ? total(line, ({ gross, taxable }) => gross - taxable) || null : null,
  // The company knows one sum for all insurances, which the tax doesn't tell apart.
  基本养老保险费: (line) => total(line, ({ insurance }) => insurance) || null,
  住房公积金: (line) => total(line, ({ housingFund }) => housingFund) || null,
  其他: (line) => total(line, ({ otherDeduction }) => otherDeduction) || null,
  累计子女教育: deduction('children_education'),
  累计继续教育: deduction('continuing_education'),
  累计住房贷款利息: deduction('housing_loan'),
  累计住房租金: deduction('housing_rent'),
  累计赡养老人: deduction('elderly_support'),
  累计3岁以下婴幼儿照护: deduction('infant_care'),
  累计个人养老金: ({ year }) => year?.pension || null,
  应纳税所得额: (line) => total(line, ({ taxable }) => taxable),
  代扣税额: (line) => total(line, ({ tax }) => tax),
  备注: ({ year }) => (year && remarksOn(year).join('；')) || null,
}

const payee = '工号|*姓名|*证件类型|*证件号码'
const perPayment =
  '*所得项目|本期收入|本期免税收入|商业健康保险|税延养老保险|其他|允许扣除的税费|减免税额|协定减免|备注'
const headings = {
  正常工资薪金收入: `${payee}|本期收入|本期免税收入|基本养老保险费|基本医疗保险费|失业保险费|住房公积金|累计子女教育|累计继续教育|累计住房贷款利息|累计住房租金|累计赡养老人|累计3岁以下婴幼儿照护|累计个人养老金|企业(职业)年金|商业健康保险|税延养老保险|公务交通费用|通讯费用|律师办案费用|住房公积金和年金调整|西藏附加减除费用|其他|准予扣除的捐赠额|减免税额|协定减免|备注`,
  全年一次性奖金收入: `${payee}|*全年一次性奖金额|免税收入|其他|准予扣除的捐赠额|减免税额|协定减免|备注`,
  解除劳动合同一次性补偿金: `${payee}|*一次性补偿收入|免税收入|其他|准予扣除的捐赠额|减免税额|备注`,
  '劳务报酬（不适用累计预扣法）': `${payee}|${perPayment}`,
  '劳务报酬（适用累计预扣法）': `${payee}|${perPayment.replace('本期免税收入', '本期免税收入|累计个人养老金')}`,
  稿酬所得: `${payee}|${perPayment}`,
  特许权使用费所得: `${payee}|${perPayment}`,
  /** For what has no sheet of its own, to be typed into the program. */
  其他所得: `${payee}|*所得项目|收入|应纳税所得额|代扣税额|备注`,
} as const
export type DeclaredSheet = keyof typeof headings
export const wageSheet: DeclaredSheet = '正常工资薪金收入'

const commissions: Partial<Record<EmploymentType, string>> = {
  insurance_agent: '保险营销员佣金收入',
  securities_broker: '证券经纪人佣金收入',
}
const otherItems: Partial<Record<DeclaredIncome['kind'], string>> = {
  dividend: '利息、股息、红利所得',
  equity_incentive: '个人股票期权行权收入',
  property_transfer: '财产转让所得',
  discount_housing: '单位低价向职工售房',
  incidental: '偶然所得',
  pension_payment: '企业年金',
}

/** Taxed by rules of their own, other than a company's annuity. */
const pensions: Readonly<Record<string, string>> = {
  deferred_commercial: '税收递延型商业养老金',
  personal_pension: '个人养老金',
}

/** Under which sheet and item an income is declared. */
function sheetAndItem({
  kind,
  employmentType,
  isResident = true,
  details,
}: DeclaredIncome): [DeclaredSheet, item: string] {
  const commission = employmentType && commissions[employmentType]
  if (kind === 'wage' && commission) return ['劳务报酬（适用累计预扣法）', commission]
  if (!isResident)
    return ['其他所得', kind === 'wage' ? '无住所个人正常工资薪金' : (otherItems[kind] ?? '无住所个人所得')]
  if (kind === 'wage' || (kind === 'annual_bonus' && details.tax_method === 'combined'))
    return [wageSheet, '正常工资薪金']
  if (kind === 'annual_bonus') return ['全年一次性奖金收入', '全年一次性奖金收入']
  if (kind === 'labor_fee')
    return details.use_cumulative_method
      ? ['劳务报酬（适用累计预扣法）', '其他连续劳务报酬']
      : ['劳务报酬（不适用累计预扣法）', '一般劳务报酬所得']
  if (kind === 'royalty')
    return details.income_type === 'royalty' ? ['特许权使用费所得', '特许权使用费所得'] : ['稿酬所得', '稿酬所得']
  if (kind === 'severance') {
    if (details.severance_type === 'early_retirement') return ['其他所得', '提前退休一次性补贴']
    if (details.severance_type === 'internal_retirement') return ['其他所得', '内退一次性补偿金']
    return ['解除劳动合同一次性补偿金', '解除劳动合同一次性补偿金']
  }
  return ['其他所得', pensions[String(details.pension_type)] ?? otherItems[kind] ?? '其他']
}

export interface FilledSheet {
  sheet: DeclaredSheet
  columns: readonly string[]
  rows: readonly (readonly Value[])[]
}

/** A sheet for each kind of income that there is, or for those asked for, with a row per person. */
export function declaredSheets(
  incomes: readonly DeclaredIncome[],
  yearOf: (income: DeclaredIncome) => YearSoFar | undefined,
  wanted?: readonly DeclaredSheet[],
): FilledSheet[] {
  const bySheet = groupBy(incomes, (one) => sheetAndItem(one)[0])
  const found = (Object.keys(headings) as DeclaredSheet[]).filter((name) => bySheet.has(name))
  const names = wanted ?? (found.length > 0 ? found : [wageSheet])
  return names.map((sheet) => {
    const columns = headings[sheet].split('|')
    const people = groupBy(bySheet.get(sheet) ?? [], (one) => `${payeeKey(one)}\n${sheetAndItem(one)[1]}`)
    const rows = [...people.values()].flatMap((own) => {
      const [first] = own
      if (!first) return []
      const line: Line = {
        item: sheetAndItem(first)[1],
        payee: first,
        incomes: own,
        year: sheet === wageSheet ? yearOf(first) : undefined,
      }
      return [columns.map((column) => values[column]?.(line) ?? null)]
    })
    return { sheet, columns, rows }
  })
}
