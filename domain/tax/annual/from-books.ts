/*
 * Sorts the sums of accounts into cells of the annual sheets. Statement accounts are first grouped
 * by kind, then each gets a line through the patterns for that kind, with a remaining line for
 * names that fit none. Accounts with a line of their own on the main form are taken out
 * beforehand. Staff costs and assets are added at the end, and only when the turnover of the year
 * is known. The order of the patterns matters throughout, because the first that fits wins.
 */
import { plays } from '../../bookkeeping/chart-roles.ts'
import type { AccountSums } from '../../ledgers/books.ts'
import { activityOn } from '../../ledgers/statement-lines.ts'
import { incomeAccounts, incomeFigures } from '../../ledgers/statements/sheets.ts'
import { type Cents, larger, sumOf } from '../../money.ts'
import { assetsFromBooks } from './assets-from-books.ts'
import type { AnnualForm } from './form.ts'
import { type LinesByName, lineOf } from './lines-by-name.ts'
import { cellName } from './sheet.ts'

const mainBusiness: LinesByName = [
  [6, /建造|工程|施工/],
  [7, /使用权|特许/],
  [5, /劳务|服务|咨询|加工/],
  [3, /商品|产品|货物/],
]
/**
 * Packaging and intangible assets stand before 租, so that renting them out is not taken for
 * ordinary rent.
 */
const otherBusiness: LinesByName = [
  [10, /材料/],
  [14, /包装物/],
  [13, /无形资产/],
  [12, /租/],
]
const gains: LinesByName = [
  [20, /补助|补贴/],
  [18, /资产交换/],
  [17, /处置/],
  [19, /债务重组/],
  [21, /盘盈/],
  [22, /捐赠/],
  [23, /罚|没收/],
  [24, /无法支付|无法偿付|无需支付/],
  [25, /汇兑/],
]
const losses: LinesByName = [
  [21, /捐赠/],
  [22, /赞助/],
  [23, /罚|没收|滞纳金/],
  [24, /坏账/],
  [25, /债券投资|股权投资/],
  [18, /资产交换/],
  [17, /处置|报废/],
  [19, /债务重组/],
  [20, /非常|自然灾害|不可抗力/],
]
const staffLine = 1
const running: LinesByName = [
  [19, /研究费|研发费/],
  [staffLine, /工资|薪|奖金|津贴|福利|社保|社会保险|五险|公积金|工会|教育经费|养老保险|医疗保险/],
  [2, /劳务/],
  [3, /咨询|顾问|审计/],
  [4, /招待/],
  [5, /广告|宣传/],
  [6, /佣金|手续费/],
  [7, /折旧|摊销/],
  [8, /损耗|盘亏|毁损/],
  [9, /办公/],
  [10, /董事/],
  [11, /租/],
  [12, /诉讼/],
  [13, /差旅/],
  [14, /保险/],
  [15, /运输|运费|仓储|物流|快递/],
  [16, /修/],
  [17, /包装/],
  [18, /技术转让/],
  [20, /税/],
]
const financing: LinesByName = [
  [22, /汇兑/],
  [21, /利息/],
  [23, /现金折扣/],
  [6, /手续费|佣金/],
]
/** What staff gets beside its wages, in the lines of A105050. */
const staffBenefits: LinesByName = [
  [3, /福利/],
  [5, /教育经费/],
  [7, /工会/],
  [9, /公积金/],
  [10, /补充养老|年金/],
  [11, /补充医疗/],
  [8, /社保|社会保险|五险|养老|医疗|失业|工伤|生育/],
]

/** What companies on the general standard show apart from their business, and the form since 2024 does too. */
const ownLines: Readonly<Record<string, string>> = {
  其他收益: 'other_income',
  净敞口套期损益: 'hedging_gains',
  公允价值变动损益: 'fair_value_gains',
  信用减值损失: 'credit_impairment',
  资产减值损失: 'asset_impairment',
  资产处置损益: 'disposal_gains',
  资产处置收益: 'disposal_gains',
}

interface AnnualBooks {
  form: AnnualForm
  /** Whether the books tell what moved in the whole year, rather than what came of it. */
  isTurnoverKnown: boolean
}

/** What the books tell of the year, by cell. All else is left to formulas and to people. */
export function figuresFromBooks(
  sums: readonly AccountSums[],
  { form, isTurnoverKnown }: AnnualBooks,
): Record<string, Cents> {
  const figures: Record<string, Cents> = {}
  const add = (name: string, amount: Cents) => {
    // Several accounts may share a cell, so amounts are added and never overwrite each other.
    figures[name] = (figures[name] ?? 0n) + amount
  }
  const lineOfItsOwn = ({ head }: AccountSums) => (form === 'since2024' ? ownLines[head] : undefined)
  for (const account of sums) {
    const line = lineOfItsOwn(account)
    // Activity is positive for costs, so the sign is turned: income shows above zero and an
    // impairment loss below, as the main form expects of the lines it adds.
    if (line) add(line, -activityOn(account))
  }
  // Without this filter the accounts just placed would be counted again in the groups below.
  const others = sums.filter((account) => !lineOfItsOwn(account))
  const income = incomeFigures(others)
  const accountsOf = incomeAccounts(others)
  figures.taxes_and_surcharges = income.taxes
  figures.investment_income = income.investmentIncome

  for (const account of accountsOf('revenue')) {
    // Income and costs share these patterns and remaining lines, 15 for other business and 8 for
    // the main one.
    const [places, rest] = plays(account, 'otherRevenue') ? [otherBusiness, 15] : [mainBusiness, 8]
    add(cellName('A101010', lineOf(account, places) ?? rest), -activityOn(account))
  }
  for (const account of accountsOf('costOfSales')) {
    const [places, rest] = plays(account, 'otherCosts') ? [otherBusiness, 15] : [mainBusiness, 8]
    add(cellName('A102010', lineOf(account, places) ?? rest), activityOn(account))
  }
  for (const account of accountsOf('nonOperatingIncome'))
    add(cellName('A101010', lineOf(account, gains) ?? 26), -activityOn(account))
  for (const account of accountsOf('nonOperatingExpenses'))
    add(cellName('A102010', lineOf(account, losses) ?? 26), activityOn(account))

  const expenses = [
    { accounts: accountsOf('sellingExpenses'), column: 1, places: running },
    { accounts: accountsOf('adminExpenses'), column: 3, places: running },
    { accounts: accountsOf('financialExpenses'), column: 5, places: financing },
  ]
  for (const { accounts, column, places } of expenses)
    for (const account of accounts) add(cellName('A104000', lineOf(account, places) ?? 25, column), activityOn(account))

  // Fines and late fees may be booked as running expenses or as non-operating ones, so both are
  // searched.
  const spent = [...expenses.flatMap(({ accounts }) => accounts), ...accountsOf('nonOperatingExpenses')]
  const named = (names: RegExp) =>
    sumOf(spent.filter(({ purposes }) => purposes.some((purpose) => names.test(purpose))).map(activityOn))
  figures[cellName('A105000', 19)] = named(/罚款|罚金|罚没|没收/)
  figures[cellName('A105000', 20)] = named(/滞纳金/)
  // Staff costs and assets read the debits and credits of the year, which say nothing useful when
  // the books hold results alone.
  return isTurnoverKnown ? { ...figures, ...staffCosts(sums, spent), ...assetsFromBooks(sums, form) } : figures
}

/**
 * Some companies name what they pay their staff among the expenses, others where they owe it: the larger of both is all
 * of it, and wages are what no benefit takes.
 */
function staffCosts(sums: readonly AccountSums[], spent: readonly AccountSums[]): Record<string, Cents> {
  // What is owed to staff is the credit of the year, not the balance, since payments have reduced
  // the latter.
  const owed = sums.filter((account) => plays(account, 'wages')).map((account) => ({ account, amount: account.credit }))
  const booked = spent
    .filter((account) => lineOf(account, running) === staffLine)
    .map((account) => ({ account, amount: activityOn(account) }))
  // Without a line it gives the total of staff costs, otherwise the part whose names fit that
  // benefit. The larger source is chosen anew on each call, so two benefits may come from
  // different sources.
  const costIn = (line?: number): Cents => {
    const [amountOwed = 0n, amountBooked = 0n] = [owed, booked].map((costs) =>
      sumOf(
        costs
          .filter(({ account }) => line === undefined || lineOf(account, staffBenefits) === line)
          .map(({ amount }) => amount),
      ),
    )
    return larger(amountOwed, amountBooked)
  }
  const benefits = staffBenefits.map(([line]) => [cellName('A105050', line), costIn(line)] as const)
  // Say 1,000 is owed, 140 of it welfare, and 900 is booked, with 100 for welfare and 200 for
  // social insurance. The benefits are 140 and 200, the total is 1,000, and wages are 660.
  const wages = costIn() - sumOf(benefits.map(([, amount]) => amount))
  // Benefits taken from different sources can exceed the larger total, so wages stop at zero.
  return { ...Object.fromEntries(benefits), [cellName('A105050', 1)]: larger(0n, wages) }
}
