/*
 * Works out a mainland company's annual income tax return from its books and records. `readYear`
 * collects the known amounts under the names of fields and cells, and `workOutYear` builds the
 * year's sheets and fills them with these amounts. The two are separate so that figures can also
 * come from elsewhere; `annualReturn` simply joins them. `gapOfYear` looks at the books alone and
 * tells what is absent from them.
 */
import { addDays } from '#domain/dates.ts'
import { fromItsStart, sumsIn } from '#domain/ledgers/books.ts'
import { knowIncomeOf, knowStartOf } from '#domain/ledgers/old-books.ts'
import type { Cents } from '#domain/money.ts'
import type { WorkedOutYear } from '#domain/tax/annual/analysis.ts'
import { formOfYear } from '#domain/tax/annual/form.ts'
import { figuresFromBooks } from '#domain/tax/annual/from-books.ts'
import { lossLine } from '#domain/tax/annual/losses.ts'
import { stepFor } from '#domain/tax/annual/main-form.ts'
import { annualSheets, fillSheets } from '#domain/tax/annual/return.ts'
import { cellName } from '#domain/tax/annual/sheet.ts'
import type { Db } from '../../core/database/database.ts'
import { readBooks, withoutReversals } from '../../ledgers/index.ts'
import type { MainlandCompany } from '../company.ts'
import { incomeTaxPaidBefore } from '../confirmed-returns.ts'
import { lossesBefore, researchOf } from '../deductions/index.ts'
import { incomeTaxFacts } from '../facts.ts'
import { averageAssets, quartersOf } from '../quarters.ts'
import type { TaxRuleVersion } from '../rules.ts'
import { incomeTaxSteps } from './tax-steps.ts'

type Figures = Readonly<Record<string, Cents>>

/** Kept with the figures, though it has no cell: the relief for small enterprises depends on it. */
const assetsName = 'average_assets'

/** Where the cost categories of our records stand; people divide them up among the lines below. */
const researchLines = {
  personnel_cost: 4,
  direct_cost: 8,
  depreciation_cost: 17,
  intangible_asset_cost: 20,
  design_cost: 24,
  other_cost: 29,
} as const

/** What the books, earlier returns and records say of a year. */
export async function readYear(db: Db, year: number): Promise<Figures> {
  const days = { start: `${year}-01-01`, end: `${year}-12-31` }
  const quarters = quartersOf(year)
  // The quarters are read along with the year because the average of the assets needs them.
  const books = await readBooks(db, [days, ...quarters])
  const sums = await withoutReversals(db, fromItsStart(sumsIn(books, days)), days)
  // Amounts from the books come first, so a later entry of the same name would replace them.
  const figures: Record<string, Cents> = {
    ...figuresFromBooks(sums, { form: formOfYear(year), isTurnoverKnown: knowStartOf(books, days) }),
    tax_prepaid: await incomeTaxPaidBefore(db, { form_type: 'cit_annual', fiscal_year: year, period_number: 12 }),
    [assetsName]: averageAssets(books, quarters),
  }
  for (const { lossYear, amount, remaining } of await lossesBefore(db, year)) {
    // Losses stand in the form as negative amounts: one of 300,000.00 is entered as −300,000.00,
    // with what is left of it in the next column.
    figures[cellName('A106000', lossLine(lossYear, year), 8)] = -amount
    figures[cellName('A106000', lossLine(lossYear, year), 9)] = -remaining
  }
  const { costs } = await researchOf(db, year)
  // The keys of `researchLines` must be names of costs that `researchOf` returns; the cast below
  // hides a mismatch from the compiler.
  for (const [cost, line] of Object.entries(researchLines))
    figures[cellName('A107012', line)] = costs[cost as keyof typeof costs]
  return figures
}

/** What a year lacks because its books begin within it; undefined where nothing is missing. */
export async function gapOfYear(db: Db, year: number): Promise<string | undefined> {
  const days = { start: `${year}-01-01`, end: `${year}-12-31` }
  const books = await readBooks(db, [days])
  // The opening day is the last one before the books: with 2026-11-30, they begin on 2026-12-01.
  const begin = books.openingDay && `账簿从 ${addDays(books.openingDay, 1)} 开始`
  const remedy = '请在“期初余额”页面补录各科目的本年累计，或按原账簿填写'
  // Only the first gap is told, and missing income goes before missing wages and depreciation, as
  // it affects all forms.
  if (!knowIncomeOf(books, days)) return `${begin}，此前的收入、成本和费用未录齐，各表只含其后的金额。${remedy}`
  if (!knowStartOf(books, days)) return `${begin}，此前的职工薪酬和折旧、摊销未录入，A105050 和 A105080 留空。${remedy}`
  return undefined
}

export interface AnnualReturn extends WorkedOutYear {
  averageAssets: Cents
  /** None for years of which no rule says what they owe. */
  rule: TaxRuleVersion | undefined
}

/**
 * Expects `figures` to hold the average assets under `assetsName`; without them the company counts
 * as having none.
 */
export async function workOutYear(
  db: Db,
  company: MainlandCompany,
  year: number,
  figures: Figures,
): Promise<AnnualReturn> {
  // The income is still unknown here, as it comes out of the sheets that these facts help to
  // build. Zero stands in until then.
  const facts = await incomeTaxFacts(db, company, {
    income: 0n,
    employees: company.employeeCount ?? 0,
    totalAssets: figures[assetsName] ?? 0n,
  })
  // The rules in force on the last day of the year apply to all of it.
  const steps = await incomeTaxSteps(db, { facts, day: `${year}-12-31` })
  const losses = await lossesBefore(db, year)
  const { rate: researchRate } = await researchOf(db, year)
  const sheets = annualSheets({ year, steps, losses, researchRate })
  const filled = fillSheets(sheets, figures)
  const income = filled.figureOf('taxable_income') ?? 0n
  // The step is chosen by the income that the filled sheets give. A year without steps leaves
  // `rule` undefined.
  const { rule } = stepFor(steps, income) ?? {}
  // `filled` brings `figureOf` along, through which the report and the analysis read single
  // amounts.
  return {
    ...filled,
    year,
    sheets,
    employees: company.employeeCount,
    smallLimit: steps.find(({ isForSmallOnes }) => isForSmallOnes)?.upTo ?? undefined,
    averageAssets: figures[assetsName] ?? 0n,
    rule,
  }
}

/** The one calculation behind the report, the workbook and the return. */
export const annualReturn = async (db: Db, company: MainlandCompany, year: number): Promise<AnnualReturn> =>
  workOutYear(db, company, year, await readYear(db, year))
