import { eq } from 'drizzle-orm'
import { addDays, type Day } from '#domain/dates.ts'
import { type AccountSums, type Books, type Range, sumsIn } from '#domain/ledgers/books.ts'
import type {
  BalanceSheetResult,
  CashFlowStatementResult,
  FinancialRatiosResult,
  IncomeStatementResult,
  ReportHeader,
} from '#domain/ledgers/statements/api.ts'
import { besides, type ReportPeriod, yearToDate } from '#domain/ledgers/statements/columns.ts'
import {
  balanceSheet,
  cashFlowStatement,
  type Forms,
  financialRatios,
  formsFor,
  incomeStatement,
} from '#domain/ledgers/statements/sheets.ts'
import type { Db } from '../core/database.ts'
import { existingId, notFound } from '../core/refusal.ts'
import { workspaces } from '../core/tables.ts'
import { accountingPeriods } from '../period/tables.ts'
import { readBooks } from './balances.ts'

const units = new Map([
  ['CNY', '元'],
  ['HKD', '港元'],
  ['MOP', '澳门元'],
  ['USD', '美元'],
])

/** Which forms tax authorities take as a workbook. */
export const isFiledForm = (code: string): boolean => /^会小企0[123]表$/.test(code)

/** For whom and when a statement is made, and on which forms. */
export interface Subject {
  period: ReportPeriod
  forms: Forms
  header: Omit<ReportHeader, 'report_code' | 'period_start'>
}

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
      taxpayer_id: company.taxRegistrationNumber || company.unifiedSocialCreditCode || '',
      period_end: period.endDate,
      unit: units.get(currency) ?? currency,
    },
  }
}

export const beforeBooks = ({ openingDay }: Books, { end }: Range) =>
  openingDay && end < openingDay
    ? { success: false as const, error: `账簿从 ${addDays(openingDay, 1)} 开始，请选择之后的会计期间` }
    : undefined

/** In the period in which the books begin, their first day, unless amounts of the time before came along. */
export function firstDayOf({ openingDay }: Books, { start, end }: Range, sums: readonly AccountSums[] = []): Day {
  const isCutShort = !!openingDay && start <= openingDay && openingDay < end
  return isCutShort && !sums.some(({ earnedBefore }) => earnedBefore) ? addDays(openingDay, 1) : start
}

export async function generateBalanceSheet(db: Db, periodId: string): Promise<BalanceSheetResult> {
  const { period, forms, header } = await subjectOf(db, periodId)
  const range = yearToDate(period)
  const books = await readBooks(db, [range])
  return (
    beforeBooks(books, period) ?? {
      success: true,
      header: { ...header, period_start: firstDayOf(books, period), report_code: forms.codeOf(1) },
      ...balanceSheet(forms.balanceSheet, sumsIn(books, range)),
    }
  )
}

const secondColumn = ({ type }: ReportPeriod) => (type === 'year' ? { second_column: 'prior_year' as const } : {})

export async function generateIncomeStatement(db: Db, periodId: string): Promise<IncomeStatementResult> {
  const { period, forms, header } = await subjectOf(db, periodId)
  const ranges = [period, besides(period)] as const
  const books = await readBooks(db, ranges)
  const [current, previous] = [sumsIn(books, ranges[0]), sumsIn(books, ranges[1])]
  return (
    beforeBooks(books, period) ?? {
      success: true,
      header: {
        ...header,
        period_start: firstDayOf(books, period, current),
        report_code: forms.codeOf(2),
        ...secondColumn(period),
      },
      ...incomeStatement(forms.incomeStatement, { current, previous }),
    }
  )
}

export async function generateCashFlowStatement(db: Db, periodId: string): Promise<CashFlowStatementResult> {
  const { period, forms, header } = await subjectOf(db, periodId)
  const ranges = [period, besides(period)] as const
  const books = await readBooks(db, ranges, 'cash')
  const [current, previous] = [sumsIn(books, ranges[0]), sumsIn(books, ranges[1])]
  return (
    beforeBooks(books, period) ?? {
      success: true,
      header: {
        ...header,
        period_start: firstDayOf(books, period),
        report_code: forms.codeOf(3),
        ...secondColumn(period),
      },
      ...cashFlowStatement(forms.cashFlowStatement, { current, previous }),
    }
  )
}

export async function calculateRatios(db: Db, periodId: string): Promise<FinancialRatiosResult> {
  const { period } = await subjectOf(db, periodId)
  const books = await readBooks(db, [period])
  return beforeBooks(books, period) ?? { success: true, ...financialRatios(sumsIn(books, period)) }
}
