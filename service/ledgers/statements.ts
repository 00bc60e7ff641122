/*
 * Makes the balance sheet, income statement, cash flow statement and financial ratios of one
 * accounting period. Each generator asks subjectOf for the period, company and forms, reads the
 * needed sums through readBooks, lets beforeBooks turn down a period the books do not cover, and
 * only then hands the sums to the domain functions that fill the forms. The income and cash flow
 * statements share flowStatement and differ by the Flow they pass. Where earlier amounts are not
 * known the statement is still made, with a gap in its header that says what stays empty.
 */
import { eq } from 'drizzle-orm'
import { addDays } from '#domain/dates.ts'
import { type AccountSums, type Books, firstDayOf, fromItsStart, type Range, sumsIn } from '#domain/ledgers/books.ts'
import { isBeforeBooks, knowIncomeOf, knowStartOf, missingBefore, profitBefore } from '#domain/ledgers/old-books.ts'
import type {
  Answer,
  BalanceSheetResult,
  CashFlowStatementResult,
  FinancialRatiosResult,
  IncomeStatementResult,
  ReportHeader,
} from '#domain/ledgers/statements/api.ts'
import { cashHeldIn } from '#domain/ledgers/statements/cash-flow.ts'
import { besides, type ReportPeriod, yearToDate } from '#domain/ledgers/statements/columns.ts'
import {
  balanceSheet,
  type Columns,
  cashFlowStatement,
  type Forms,
  financialRatios,
  formsFor,
  incomeStatement,
  netProfitOf,
  type ToldColumns,
} from '#domain/ledgers/statements/sheets.ts'
import type { Db } from '../core/database/database.ts'
import { existingId, notFound } from '../core/refusal.ts'
import { workspaces } from '../core/tables.ts'
import { accountingPeriods } from '../period/tables.ts'
import { readBooks } from './balances.ts'
import { toldCashFlows } from './old-cash-flows.ts'

/**
 * A currency without an entry here is printed by its code, through the fallback in subjectOf.
 */
const units = new Map([
  ['CNY', '元'],
  ['HKD', '港元'],
  ['MOP', '澳门元'],
  ['USD', '美元'],
])

/** Only the mainland's numbers have columns of their own. */
function taxNumberOf(company: typeof workspaces.$inferSelect): string {
  const { jurisdiction, tax_identifier, legal_identifier } = company.jurisdictionProfile
  // An empty string counts as missing here, so || moves on to the next number where ?? would stop
  // at it. With no number at all the field is ''.
  return jurisdiction === 'CN'
    ? company.taxRegistrationNumber || company.unifiedSocialCreditCode || ''
    : tax_identifier || legal_identifier || ''
}

/** For whom and when a statement is made, and on which forms. */
export interface Subject {
  period: ReportPeriod
  forms: Forms
  /**
   * The two omitted fields differ by statement: the code follows the form's number, and the start
   * depends on how far back the books go.
   */
  header: Omit<ReportHeader, 'report_code' | 'period_start'>
}

/**
 * Neither the company nor the period is looked up by workspace, so db has to show the rows of one
 * company only. A missing period and a missing company give the same refusal.
 */
export async function subjectOf(db: Db, periodId: string): Promise<Subject> {
  const id = existingId(periodId, '会计期间')
  const [period] = await db.select().from(accountingPeriods).where(eq(accountingPeriods.id, id))
  const [company] = await db.select().from(workspaces)
  if (!period || !company) throw notFound('会计期间')
  const { jurisdiction, functional_currency: currency } = company.jurisdictionProfile
  return {
    period: { type: period.periodType, start: period.startDate, end: period.endDate },
    forms: formsFor(jurisdiction, company.accountingStandard),
    header: {
      taxpayer_name: company.legalName || company.name,
      taxpayer_id: taxNumberOf(company),
      period_end: period.endDate,
      unit: units.get(currency) ?? currency,
    },
  }
}

/**
 * Returns undefined when the period can be served, so callers chain the real answer with ??. With
 * an opening day of 2026-10-31, a period ending 2026-09-30 is refused and told that the books
 * start on 2026-11-01, while one ending on 2026-10-31 passes, because the balances of that day are
 * known. Without an opening day nothing is refused.
 */
export const beforeBooks = ({ openingDay }: Books, { end }: Range) =>
  openingDay && end < openingDay
    ? { success: false as const, error: `账簿从 ${addDays(openingDay, 1)} 开始，请选择之后的会计期间` }
    : undefined

const whereToEnter = '可在“期初余额”页面补录本年累计'

export async function generateBalanceSheet(db: Db, periodId: string): Promise<BalanceSheetResult> {
  const { period, forms, header } = await subjectOf(db, periodId)
  const range = yearToDate(period)
  const books = await readBooks(db, [range])
  // An unknown start does not stop the sheet. The flag goes both to the header, as the gap, and to
  // balanceSheet, so the message and the empty column have to follow the same value.
  const isStartKnown = knowStartOf(books, range)
  return (
    beforeBooks(books, period) ?? {
      success: true,
      header: {
        ...header,
        period_start: firstDayOf(books, period),
        report_code: forms.codeOf(1),
        ...(!isStartKnown && { gap: missingBefore(books, `此前的本年累计未录齐，年初余额留空。${whereToEnter}`) }),
      },
      ...balanceSheet(forms.balanceSheet, fromItsStart(sumsIn(books, range)), isStartKnown),
    }
  )
}

interface Flow<Figures> {
  number: 2 | 3
  source: 'accounts' | 'cash'
  /** Whether the books know all of the range beside the period. */
  isKnown: (books: Books, range: Range) => boolean
  /**
   * beside is undefined when the start of the second range is not known; told holds what the old
   * books reported, one entry for each column.
   */
  figures: (forms: Forms, columns: Columns, beside: readonly AccountSums[] | undefined, told: ToldColumns) => Figures
}

/** A period's own amounts, with those of another range beside them. */
async function flowStatement<Figures>(
  db: Db,
  periodId: string,
  { number, source, isKnown, figures }: Flow<Figures>,
): Promise<Answer<{ header: ReportHeader } & Figures>> {
  const { period, forms, header } = await subjectOf(db, periodId)
  const beside = besides(period)
  const books = await readBooks(db, [period, beside], source)
  const [current, sumsBeside] = [sumsIn(books, period), sumsIn(books, beside)]
  // The told amounts are fetched once and then looked up for both ranges. An income statement gets
  // a function that yields undefined, so the code below needs no case of its own.
  const toldIn = source === 'cash' ? await toldCashFlows(db, forms) : () => undefined
  const told = { current: toldIn(books, period), previous: toldIn(books, beside) }
  // The second column counts as complete if the books know its range or the old books told it.
  // Otherwise its sums are withheld below rather than shown as a partial total.
  const isComplete = isKnown(books, beside) || told.previous !== undefined
  // Even when the accounts are incomplete, the earlier profit may be known as one number. Then net
  // profit alone can still be given for the second column, and the gap text changes to match.
  const before = source === 'accounts' ? profitBefore(books, beside) : undefined
  const isYear = period.type === 'year'
  // On their last day the old books still tell balances, though not what moved in a month or quarter of theirs.
  const isTold = current.some(({ earnedBefore }) => earnedBefore)
  // Told amounts cover the period from its first day. Otherwise the start may be later than the
  // period's, and only then does the header carry current_since.
  const firstDay = told.current ? period.start : firstDayOf(books, period, source === 'accounts' ? current : [])
  // Stricter than the balance sheet, since a flow needs movements. With an opening day of
  // 2026-10-31, October's end is moved to 2026-10-30 and refused, unless some account has
  // earnedBefore; November ends well after it and passes.
  return (
    beforeBooks(books, isTold ? period : { ...period, end: addDays(period.end, -1) }) ?? {
      success: true,
      header: {
        ...header,
        period_start: firstDay,
        report_code: forms.codeOf(number),
        ...(firstDay > period.start && { current_since: firstDay }),
        ...(isYear && { second_column: 'prior_year' }),
        ...(!isComplete && {
          gap: missingBefore(books, isYear ? gaps.lastYear : gaps[before === undefined ? source : 'profit']),
        }),
      },
      ...figures(
        forms,
        {
          current,
          previous: isComplete ? sumsBeside : undefined,
          previousProfit: before === undefined ? undefined : netProfitOf(sumsBeside) - before,
        },
        knowStartOf(books, beside) ? sumsBeside : undefined,
        told,
      ),
    }
  )
}

/**
 * A year always takes lastYear. Shorter periods take the text of their source, or profit when the
 * earlier profit is known.
 */
const gaps = {
  lastYear: '此前的发生额未录入，上年金额留空',
  accounts: `此前的本年累计未录齐，本年累计金额留空。${whereToEnter}`,
  profit: `此前各科目的本年累计与本年利润不符，除净利润外留空。${whereToEnter}`,
  cash: `此前的现金收支没有分项，本年累计金额中无法得出的项目留空。${whereToEnter}`,
}

export const generateIncomeStatement = (db: Db, periodId: string): Promise<IncomeStatementResult> =>
  flowStatement(db, periodId, {
    number: 2,
    source: 'accounts',
    isKnown: knowIncomeOf,
    // The other two arguments are left out because they only serve cash.
    figures: (forms, columns) => incomeStatement(forms.incomeStatement, columns),
  })

export const generateCashFlowStatement = (db: Db, periodId: string): Promise<CashFlowStatementResult> =>
  flowStatement(db, periodId, {
    number: 3,
    source: 'cash',
    // Stands in for knowIncomeOf: a range counts as known as long as it does not reach before the
    // books.
    isKnown: (books, range) => !isBeforeBooks(books, range),
    // The && passes an unknown start on as undefined, so that missing cash is not taken for zero.
    figures: (forms, columns, beside, told) =>
      cashFlowStatement(forms.cashFlowStatement, columns, beside && cashHeldIn(beside), told),
  })

/**
 * Has no second column, so the period's own range is enough. The period's end is checked
 * unshifted, as for the balance sheet.
 */
export async function calculateRatios(db: Db, periodId: string): Promise<FinancialRatiosResult> {
  const { period } = await subjectOf(db, periodId)
  const books = await readBooks(db, [period])
  return beforeBooks(books, period) ?? { success: true, ...financialRatios(fromItsStart(sumsIn(books, period))) }
}

/** The three statements that leave the company together, or what keeps them from being made. */
export async function allStatements(db: Db, periodId: string) {
  const balance = await generateBalanceSheet(db, periodId)
  const income = await generateIncomeStatement(db, periodId)
  const cash = await generateCashFlowStatement(db, periodId)
  // Checking all three together also narrows their types, so callers get successful results
  // without testing again.
  if (balance.success && income.success && cash.success) return { balance, income, cash }
  // Successes become '' and are skipped by find, so the first error in the order balance, income,
  // cash is the one reported.
  return { error: [balance, income, cash].map((result) => (result.success ? '' : result.error)).find(Boolean) ?? '' }
}
