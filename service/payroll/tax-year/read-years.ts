import { and, eq, gte, or, sql } from 'drizzle-orm'
import { monthOf, yearOf } from '#domain/dates.ts'
import { groupBy } from '#domain/groups.ts'
import type { DeductionsOfYear } from '#domain/payroll/deductions/in-force.ts'
import type { Payment, PayYear, WithholdingMethod } from '#domain/payroll/withholding.ts'
import { type Db, together } from '../../core/database/database.ts'
import { employees, payrollRecords, withheldIncome } from '../tables.ts'
import { deductionsInForce } from './in-force.ts'
import { counts, idIn, monthPaid, type Paying } from './paying.ts'
import { deductedFor } from './pension.ts'
import { havingWholeAllowance } from './whole-allowance.ts'

type Employee = typeof employees.$inferSelect
type Wage = typeof payrollRecords.$inferSelect
type Other = typeof withheldIncome.$inferSelect

/** Everything about one person on which the tax of a year can rest. */
interface Paid {
  employee: Employee
  /** In which the first of all wages that stand in the books was paid, also in earlier years. */
  firstPaid: string | undefined
  hasWholeYearAtOnce: boolean
  wages: readonly Wage[]
  bonuses: readonly Other[]
  /** Contributions to a personal pension. */
  pensions: readonly Other[]
}

const isCombined = ({ details }: Other): boolean => details.tax_method === 'combined'

const wagePayment = (wage: Wage): Payment => ({
  id: wage.id,
  month: wage.taxMonth,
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

const methodOf = ({ employmentType, isCumulative, isResident }: Employee): WithholdingMethod => {
  if (employmentType === 'insurance_agent' || employmentType === 'securities_broker') return 'commission'
  // Only the year of residents is added up.
  return isCumulative && isResident ? 'cumulative' : 'monthly'
}

/**
 * Whoever came before the company's first wages here brings along what was counted until these were paid. Of later ones
 * nothing is missing, though their first month may go by without a payment.
 */
function countedSince({ hireDate }: Employee, first: FirstWages | undefined, january: string): string {
  const hired = monthOf(hireDate)
  const since = first && hired < first.period ? first.taxMonth : hired
  return since > january ? since : january
}

/** A wage from before the day of hire shows that the person worked here already, and may have been away since. */
function workedBefore({ period, taxMonth }: Wage, hired: string, firstMonth: string, year: number): string[] {
  if (yearOf(taxMonth) !== year || (period >= hired && taxMonth >= firstMonth)) return []
  return [period < hired && yearOf(period) === year ? period : taxMonth]
}

function payYear(
  paid: Paid,
  year: number,
  companysFirst: FirstWages | undefined,
  deductions: DeductionsOfYear | undefined,
): PayYear {
  const { employee, firstPaid } = paid
  const payments = [...paid.wages.map(wagePayment), ...paid.bonuses.filter(isCombined).map(bonusPayment)].filter(
    ({ month }) => yearOf(month) === year,
  )
  const january = `${year}-01`
  const firstMonth = countedSince(employee, companysFirst, january)
  // Whoever came in from elsewhere in January has nothing of this year to bring along.
  const hasOpening = firstPaid !== undefined && yearOf(firstPaid) === year && !firstPaid.endsWith('-01')
  const pensions = groupBy(paid.pensions, ({ period }) => period)
  return {
    year,
    method: methodOf(employee),
    firstMonth,
    earlierMonths: paid.wages.flatMap((wage) => workedBefore(wage, monthOf(employee.hireDate), firstMonth, year)),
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

interface FirstWages {
  /** Of which month they are, */
  period: string
  /** and in which they were paid. */
  taxMonth: string
}

const firstWages = (db: Db, paying?: Paying) =>
  db
    .select({ period: payrollRecords.period, taxMonth: monthPaid(paying) })
    .from(payrollRecords)
    .where(counts(paying))
    .orderBy(monthPaid(paying), payrollRecords.period)
    .limit(1)

/** Since when the company's wages stand in the books. */
export async function companysFirstWages(db: Db): Promise<FirstWages | undefined> {
  const [first] = await firstWages(db)
  return first
}

const isDraft = ({ status }: { status: string }): boolean => status === 'draft'

/** What these people were paid. Once their rows are locked, whoever changes the same year waits. */
function readPaid(db: Db, employeeIds: readonly string[], since: number, paying?: Paying) {
  const from = `${since}-01`
  const people = db.select().from(employees).where(idIn(employees.id, employeeIds)).orderBy(employees.id)
  const ofPeople = and(idIn(payrollRecords.employeeId, employeeIds), counts(paying))
  const isBonus = and(
    eq(withheldIncome.kind, 'annual_bonus'),
    or(
      eq(withheldIncome.status, 'posted'),
      and(eq(withheldIncome.status, 'draft'), paying && idIn(withheldIncome.id, paying.ids)),
    ),
  )
  return together(
    people.for('update'),
    db
      .select({ wage: payrollRecords, taxMonth: monthPaid(paying) })
      .from(payrollRecords)
      .where(and(ofPeople, gte(monthPaid(paying), from))),
    db
      .select()
      .from(withheldIncome)
      .where(
        and(
          idIn(withheldIncome.employeeId, employeeIds),
          gte(withheldIncome.period, from),
          or(isBonus, and(eq(withheldIncome.kind, 'pension_deduction'), eq(withheldIncome.status, 'posted'))),
        ),
      ),
    db
      .select({ id: payrollRecords.employeeId, month: sql<string>`min(${monthPaid(paying)})` })
      .from(payrollRecords)
      .where(ofPeople)
      .groupBy(payrollRecords.employeeId),
    firstWages(db, paying),
  )
}

/**
 * What the tax of these people rests on, for this year and every later one that has drafts: those may count on last
 * year's wages.
 */
export async function readPayYears(
  db: Db,
  employeeIds: readonly string[],
  since: number,
  paying?: Paying,
): Promise<PayYear[]> {
  const [people, paid, others, firsts, [companysFirst]] = await readPaid(db, employeeIds, since, paying)
  const wages = paid.map(({ wage, taxMonth }) => ({ ...wage, taxMonth }))
  const wagesOf = groupBy(wages, ({ employeeId }) => employeeId)
  const othersOf = groupBy(others, ({ employeeId }) => employeeId)
  const firstMonths = new Map(firsts.map(({ id, month }) => [id, month]))
  const drafts = [
    ...wages.filter(isDraft).map(({ taxMonth }) => yearOf(taxMonth)),
    ...others.filter(isDraft).map(({ period }) => yearOf(period)),
  ]
  const years = [...new Set(drafts)].filter((year) => year >= since)
  const found = years.map(async (year) => {
    const deductions = await deductionsInForce(db, employeeIds, year)
    const wholeAllowance = await havingWholeAllowance(db, employeeIds, year, paying)
    return people.map((employee) => {
      const ofPerson = othersOf.get(employee.id) ?? []
      const own: Paid = {
        employee,
        firstPaid: firstMonths.get(employee.id),
        hasWholeYearAtOnce: wholeAllowance.has(employee.id),
        wages: wagesOf.get(employee.id) ?? [],
        bonuses: ofPerson.filter(({ kind }) => kind === 'annual_bonus'),
        pensions: ofPerson.filter(({ kind }) => kind === 'pension_deduction'),
      }
      return payYear(own, year, companysFirst, deductions.get(employee.id))
    })
  })
  return (await Promise.all(found)).flat()
}
