import { type Day, firstOfYear } from '#domain/dates.ts'
import { sumsIn } from '#domain/ledgers/books.ts'
import { incomeFigures } from '#domain/ledgers/statements/sheets.ts'
import { toCents } from '#domain/money.ts'
import type { Db } from '../core/database/database.ts'
import { readBooks } from '../ledgers/index.ts'
import { mainlandCompany } from './company.ts'
import { incomeTaxFacts } from './facts.ts'
import { findTaxRule, rateOf } from './rules.ts'

const statutoryRate = 0.25

/**
 * What the company's income tax takes, as a fraction, by what it has earned in the year so far. What nobody has said of
 * the company doesn't speak against a relief.
 */
export async function incomeTaxRate(db: Db, day: Day): Promise<string> {
  const company = await mainlandCompany(db)
  const year = { start: firstOfYear(day), end: day }
  const { totalProfit } = incomeFigures(sumsIn(await readBooks(db, [year]), year))
  const facts = await incomeTaxFacts(db, company, {
    income: totalProfit,
    employees: company.employeeCount ?? 0,
    totalAssets: toCents((company.totalAssets ?? 0).toFixed(2)),
  })
  const rule = await findTaxRule(db, 'income_tax', { facts, day })
  return String(rule ? rateOf(rule) : statutoryRate)
}
