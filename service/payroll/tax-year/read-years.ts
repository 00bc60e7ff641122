import { and, eq, gte, inArray, min, ne, or, sql } from 'drizzle-orm'
import { monthOf, yearOf } from '#domain/dates.ts'
import { groupBy } from '#domain/groups.ts'
import type { DeductionsOfYear } from '#domain/payroll/deductions/in-force.ts'
import type { Payment, PayYear, WithholdingMethod } from '#domain/payroll/withholding.ts'
import { type Db, together } from '../../core/database/database.ts'
import { employees, payrollRecords, withheldIncome } from '../tables.ts'
import { deductionsInForce } from './in-force.ts'
import { deductedFor } from './pension.ts'
import { havingWholeAllowance } from './whole-allowance.ts'

type Employee = typeof employees.$inferSelect
type Wage = typeof payrollRecords.$inferSelect
type Other = typeof withheldIncome.$inferSelect

/** Everything about one person on which the tax of a year can rest. */
interface Paid {
  employee: Employee
  /** Of all that stands in the books, also in earlier years. */
  firstWageMonth: string | undefined
  hasWholeYearAtOnce: boolean
  wages: readonly Wage[]
  bonuses: readonly Other[]
  /** Contributions to a personal pension. */
  pensions: readonly Other[]
}

const isCombined = ({ details }: Other): boolean => details.tax_method === 'combined'

const wagePayment = (wage: Wage): Payment => ({
  id: wage.id,
  month: wage.period,
  pay: wage.grossSalary,
  deducted: wage.socialInsurance + wage.housingFund + wage.otherDeduction,
  special: wage.isSpecialTyped ? wage.specialDeduction : undefined,
  posted:
    wage.status === 'posted'
      ? { special: wage.specialDeduction, taxable: wage.taxableIncome, tax: wage.incomeTax }
      : undefined,
})

const bonusPayment = (bonus: Other): Payment => ({
  id: bonus.id,
  month: bonus.period,
  pay: bonus.grossAmount,
  deducted: 0n,
  isBonus: true,
  posted: bonus.status === 'posted' ? { special: 0n, taxable: bonus.taxableIncome, tax: bonus.incomeTax } : undefined,
})

const methodOf = ({ employmentType, isCumulative }: Employee): WithholdingMethod => {
  if (employmentType === 'insurance_agent' || employmentType === 'securities_broker') return 'commission'
  return isCumulative ? 'cumulative' : 'monthly'
}

function payYear(
  paid: Paid,
  year: number,
  companysFirst: string | undefined,
  deductions: DeductionsOfYear | undefined,
): PayYear {
  const { employee, firstWageMonth } = paid
  const isOfYear = ({ period }: { period: string }) => yearOf(period) === year
  const payments = [
    ...paid.wages.filter(isOfYear).map(wagePayment),
    ...paid.bonuses.filter((bonus) => isOfYear(bonus) && isCombined(bonus)).map(bonusPayment),
  ]
  const january = `${year}-01`
  const [employedSince = january] = [january, monthOf(employee.hireDate), companysFirst ?? january].sort().reverse()
  // A wage from before the day of hire shows that the person worked here already.
  const [firstMonth = january] = [employedSince, ...payments.map(({ month }) => month)].sort()
  // Whoever came in from elsewhere in January has nothing of this year to bring along.
  const hasOpening =
    firstWageMonth !== undefined && isOfYear({ period: firstWageMonth }) && !firstWageMonth.endsWith('-01')
  const pensions = groupBy(paid.pensions, ({ period }) => period)
  return {
    year,
    method: methodOf(employee),
    firstMonth,
    leaveMonth: employee.leaveDate ? monthOf(employee.leaveDate) : undefined,
    hasWholeYearAtOnce: paid.hasWholeYearAtOnce,
    ...(hasOpening && {
      opening: { taxable: employee.openingCumulativeTaxable, tax: employee.openingCumulativeTax },
    }),
    specialIn: deductions?.specialIn ?? (() => 0n),
    isSpecialDated: deductions?.isDated === true,
    pensionIn: (month) => deductedFor(pensions.get(month) ?? []),
    payments,
  }
}

const counts = ne(payrollRecords.status, 'void')

const firstWage = (db: Db) =>
  db.select({ month: payrollRecords.period }).from(payrollRecords).where(counts).orderBy(payrollRecords.period).limit(1)

/** Since which month the company's wages stand in the books. */
export async function companysFirstMonth(db: Db): Promise<string | undefined> {
  const [first] = await firstWage(db)
  return first?.month
}

const isDraft = ({ status }: { status: string }): boolean => status === 'draft'

/** What these people were paid, read once their rows are locked, so that whoever changes the same year waits. */
function readPaid(db: Db, employeeIds: readonly string[], since: number) {
  const ids = sql`any(${sql.param([...employeeIds])}::uuid[])`
  const from = `${since}-01`
  return together(
    db.select().from(employees).where(sql`${employees.id} = ${ids}`).orderBy(employees.id).for('update'),
    db
      .select()
      .from(payrollRecords)
      .where(and(sql`${payrollRecords.employeeId} = ${ids}`, counts, gte(payrollRecords.period, from))),
    db
      .select()
      .from(withheldIncome)
      .where(
        and(
          sql`${withheldIncome.employeeId} = ${ids}`,
          gte(withheldIncome.period, from),
          or(
            and(eq(withheldIncome.kind, 'annual_bonus'), inArray(withheldIncome.status, ['draft', 'posted'])),
            and(eq(withheldIncome.kind, 'pension_deduction'), eq(withheldIncome.status, 'posted')),
          ),
        ),
      ),
    db
      .select({ id: payrollRecords.employeeId, month: min(payrollRecords.period) })
      .from(payrollRecords)
      .where(and(sql`${payrollRecords.employeeId} = ${ids}`, counts))
      .groupBy(payrollRecords.employeeId),
    firstWage(db),
  )
}

/**
 * What the tax of these people rests on, for this year and every later one that has drafts: those may count on last
 * year's wages.
 */
export async function readPayYears(db: Db, employeeIds: readonly string[], since: number): Promise<PayYear[]> {
  const [people, wages, others, firsts, [companysFirst]] = await readPaid(db, employeeIds, since)
  const wagesOf = groupBy(wages, ({ employeeId }) => employeeId)
  const othersOf = groupBy(others, ({ employeeId }) => employeeId)
  const firstMonths = new Map(firsts.map(({ id, month }) => [id, month ?? undefined]))
  const drafts = [...wages, ...others].filter(isDraft).map(({ period }) => yearOf(period))
  const years = [...new Set(drafts)].filter((year) => year >= since)
  const found = years.map(async (year) => {
    const deductions = await deductionsInForce(db, employeeIds, year)
    const wholeAllowance = await havingWholeAllowance(db, employeeIds, year)
    return people.map((employee) => {
      const ofPerson = othersOf.get(employee.id) ?? []
      const paid: Paid = {
        employee,
        firstWageMonth: firstMonths.get(employee.id),
        hasWholeYearAtOnce: wholeAllowance.has(employee.id),
        wages: wagesOf.get(employee.id) ?? [],
        bonuses: ofPerson.filter(({ kind }) => kind === 'annual_bonus'),
        pensions: ofPerson.filter(({ kind }) => kind === 'pension_deduction'),
      }
      return payYear(paid, year, companysFirst?.month, deductions.get(employee.id))
    })
  })
  return (await Promise.all(found)).flat()
}
