/*
 * Builds the workbooks in which withheld tax is declared. For a filing, the month's incomes are
 * read first, then each employee's deductions since January, and declaredSheets joins the two into
 * sheets that tableSheet gives their column widths. A single register goes the same way without
 * the deductions. Nothing is written to the database here.
 */
import { and, between, eq, isNotNull } from 'drizzle-orm'
import { monthOf, monthsBetween, yearOf } from '#domain/dates.ts'
import { groupBy } from '#domain/groups.ts'
import { sumOf } from '#domain/money.ts'
import { DeductionTypes } from '#domain/payroll/deductions/types.ts'
import {
  type DeclaredIncome,
  type DeclaredSheet,
  declaredSheets,
  type FilledSheet,
  type YearSoFar,
} from '#domain/payroll/filings/sheets.ts'
import type { Db } from '../../core/database/database.ts'
import { type TableSheet, tableWorkbook } from '../../core/http/workbooks.ts'
import { mainlandCompany } from '../../tax/index.ts'
import { payrollRecords, withheldIncome } from '../tables.ts'
import { deductedFor, deductionsInForce, havingWholeAllowance, staffOf } from '../tax-year/index.ts'
import { readDeclared } from './declared.ts'

/**
 * Comparing as text is enough for months written as year and month with leading zeros.
 */
const latest = (one: string, other: string): string => (one > other ? one : other)
const earliest = (one: string, other: string): string => (one < other ? one : other)

/** What family, home and a personal pension have deducted from each person's income since January. */
async function yearsSoFar(db: Db, employeeIds: readonly string[], period: string): Promise<Map<string, YearSoFar>> {
  const staff = await staffOf(db, employeeIds)
  const year = yearOf(period)
  const january = `${year}-01`
  const inForce = await deductionsInForce(db, employeeIds, year)
  const wholeAllowance = await havingWholeAllowance(db, employeeIds, year)
  // By tax month, and only wages that belong to a posting: a reversal clears that link, which
  // takes them out of the sum. Neither this query nor the next narrows to the employees asked for;
  // the lookups by id below do that.
  const wages = await db
    .select({ employeeId: payrollRecords.employeeId, special: payrollRecords.specialDeduction })
    .from(payrollRecords)
    .where(and(isNotNull(payrollRecords.postingId), between(payrollRecords.taxMonth, january, period)))
  const pensions = await db
    .select({ employeeId: withheldIncome.employeeId, details: withheldIncome.details })
    .from(withheldIncome)
    .where(
      and(
        eq(withheldIncome.kind, 'pension_deduction'),
        eq(withheldIncome.status, 'posted'),
        between(withheldIncome.period, january, period),
      ),
    )
  const wagesOf = groupBy(wages, ({ employeeId }) => employeeId)
  const pensionsOf = groupBy(pensions, ({ employeeId }) => employeeId)
  return new Map(
    [...staff.values()].map(({ id, hireDate, leaveDate }) => {
      // Only months of employment count. Someone hired in March has nothing for January and
      // February when November is declared, and someone who left in June nothing after June.
      const months = monthsBetween(
        latest(january, monthOf(hireDate)),
        leaveDate ? earliest(period, monthOf(leaveDate)) : period,
      ).map((month) => inForce.get(id)?.typesIn(month))
      // Every type gets an entry, zero where nothing was in force.
      const deductions = new Map(
        DeductionTypes.map((type) => [type, sumOf(months.map((types) => types?.get(type) ?? 0n))]),
      )
      const deducted = sumOf((wagesOf.get(id) ?? []).map(({ special }) => special))
      const pension = deductedFor(pensionsOf.get(id) ?? [])
      // What the wages deducted beyond the types known for these months: with 18,000 deducted and
      // 15,000 explained by types, 3,000 stays untyped. Types and this rest thus add up to what
      // the wages really deducted.
      const untyped = deducted - sumOf(deductions.values())
      return [id, { deductions, pension, untyped, hasWholeYearAtOnce: wholeAllowance.has(id) }]
    }),
  )
}

/** For the tax authority's program, with its headings; all kinds of income, or the sheets asked for. */
export async function filingWorkbook(db: Db, period: string, wanted?: readonly DeclaredSheet[]) {
  const incomes = await readDeclared(db, period)
  // Some incomes have no employee, and one employee may have several incomes; the year is worked
  // out once for each known person.
  const employeeIds = [...new Set(incomes.flatMap(({ employeeId }) => employeeId ?? []))]
  const years = await yearsSoFar(db, employeeIds, period)
  const sheets = declaredSheets(incomes, ({ employeeId }) => years.get(employeeId ?? ''), wanted)
  // The company's sheet goes only into the full report, not where certain sheets were asked for.
  return tableWorkbook([...sheets.map(tableSheet), ...(wanted ? [] : [await agentSheet(db, period)])])
}

/**
 * Identity numbers run to 18 characters and need the wider column.
 */
const tableSheet = ({ sheet, columns, rows }: FilledSheet): TableSheet => ({
  sheet,
  columns: columns.map((title) => ({ title, width: title.includes('证件号码') ? 22 : 14 })),
  rows,
})

/** Of a single register, whose incomes have no deductions of a year beside them. */
export const declaredWorkbook = (incomes: readonly DeclaredIncome[]) =>
  tableWorkbook(declaredSheets(incomes, () => undefined).map(tableSheet))

/** Who withholds the tax. It stands last, since the program reads the first sheets. */
async function agentSheet(db: Db, period: string): Promise<TableSheet> {
  // The registered name goes first; the ordinary one stands in only where none is recorded.
  const { name, legalName, unifiedSocialCreditCode } = await mainlandCompany(db)
  return {
    sheet: '扣缴义务人',
    columns: [
      { title: '项目', width: 24 },
      { title: '内容', width: 40 },
    ],
    rows: [
      ['税款所属期', period],
      ['扣缴义务人名称', legalName ?? name],
      ['统一社会信用代码', unifiedSocialCreditCode],
    ],
  }
}
