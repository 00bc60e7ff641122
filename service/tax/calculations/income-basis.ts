/*
 * Reads the books of one period and returns the figures of its income statement as decimal text
 * for the tax calculator. Revenue and cost also take in the result of investments, so that the
 * profit stays that of the statement.
 */
import { sumsIn } from '#domain/ledgers/books.ts'
import { incomeFigures } from '#domain/ledgers/statements/sheets.ts'
import { toDecimal } from '#domain/money.ts'
import type { IncomeStatementBasis } from '#domain/tax/calculations/api.ts'
import type { Db } from '../../core/database/database.ts'
import { refuse } from '../../core/refusal.ts'
import { readBooks } from '../../ledgers/index.ts'
import { findPeriod } from '../../period/index.ts'
import { mainlandCompany } from '../company.ts'

/** The income statement of a period, so that the calculator's profit is the one of the books. */
export async function incomeBasis(db: Db, periodId: string): Promise<IncomeStatementBasis> {
  await mainlandCompany(db)
  const { startDate: start, endDate: end } = await findPeriod(db, periodId)
  const sums = sumsIn(await readBooks(db, [{ start, end }]), { start, end })
  // Refused when no account has lines or earlier earnings, and also when there are no accounts,
  // since every holds for an empty list.
  if (sums.every(({ lines, earnedBefore }) => lines === 0 && earnedBefore === 0n))
    throw refuse(422, 'NO_POSTED_VOUCHERS', '该期间没有已过账的凭证，请先过账凭证或选择其他期间')
  const figures = incomeFigures(sums)
  const { investmentIncome } = figures
  // The result has no field for investments, so a gain is added to revenue and a loss, with its
  // sign turned, to cost: -500.00 raises cost by 500.00.
  const [gain, loss] = investmentIncome > 0n ? [investmentIncome, 0n] : [0n, -investmentIncome]
  return {
    income: {
      revenue: toDecimal(figures.revenue + gain),
      cost: toDecimal(figures.costOfSales + loss),
      taxesAndSurcharges: toDecimal(figures.taxes),
      sellingExpenses: toDecimal(figures.sellingExpenses),
      adminExpenses: toDecimal(figures.adminExpenses),
      financialExpenses: toDecimal(figures.financialExpenses),
      nonOperatingIncome: toDecimal(figures.nonOperatingIncome),
      nonOperatingExpenses: toDecimal(figures.nonOperatingExpenses),
    },
    period: { start_date: start, end_date: end },
  }
}
