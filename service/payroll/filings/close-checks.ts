/*
 * Counts what a closing period still has open in payroll: drafts that were not posted, and months
 * whose withheld tax is not fully paid. Both counts become close checks, and the same two readers
 * then answer whether the period's payroll task is done. Months run from that of the start date to
 * that of the end date, both included.
 */
import { and, between, eq, isNotNull, ne, or, type SQL, sql } from 'drizzle-orm'
import { monthOf } from '#domain/dates.ts'
import type { Db } from '../../core/database/database.ts'
import { type ClosingPeriod, closeCheck, type TaskProof } from '../../period/index.ts'
import { payrollRecords, withheldIncome } from '../tables.ts'
import { readFilings } from './filed-income.ts'

/** They say how much is open and never a sum: whoever closes a period needn't know what people are paid. */
const months = ({ startDate, endDate }: ClosingPeriod) => [monthOf(startDate), monthOf(endDate)] as const

async function draftsIn(db: Db, period: ClosingPeriod): Promise<number> {
  // Without `more` the condition is undefined, which Drizzle's `and` leaves out.
  const countOf = (table: typeof payrollRecords | typeof withheldIncome, more?: SQL) =>
    db.$count(table, and(eq(table.status, 'draft'), between(table.period, ...months(period)), more))
  // Shares wait for years until they are exercised.
  const isDue = or(ne(withheldIncome.kind, 'equity_incentive'), isNotNull(withheldIncome.day))
  return (await countOf(payrollRecords)) + (await countOf(withheldIncome, isDue))
}

async function filingsIn(db: Db, closing: ClosingPeriod) {
  const [first, last] = months(closing)
  const filings = await readFilings(db, sql`filing.period between ${first} and ${last}`)
  // A filing stays behind when its income is reversed; with nobody in it, it is left out of the
  // checks.
  return filings.filter(({ people }) => people > 0)
}

export const incomeDrafts = closeCheck({
  key: 'income_drafts',
  severity: 'warning',
  isMainlandOnly: true,
  count: draftsIn,
  sentence: (count) =>
    count === 0
      ? '工资单和其他个人所得均已过账'
      : `还有 ${count} 条工资单或其他个人所得未过账，请到“薪酬管理”过账或删除`,
})

export const withheldTax = closeCheck({
  key: 'withheld_tax',
  severity: 'info',
  isMainlandOnly: true,
  // Months paid too much stand below zero and are not counted.
  count: async (db, period) => (await filingsIn(db, period)).filter(({ unpaid }) => unpaid > 0n).length,
  sentence: (count) =>
    count === 0 ? '代扣个税均已缴纳' : `还有 ${count} 个月的代扣个税未缴清，请在次月申报期内到“薪酬管理”申报并缴款`,
})

/** Who paid nobody knows that by themselves. */
export const isPayrollDone: TaskProof = async (db, period) => {
  if ((await draftsIn(db, period)) > 0) return false
  const filings = await filingsIn(db, period)
  // An empty list would pass `every`, so it is answered with undefined instead; a filed month
  // counts even while its tax is unpaid.
  return filings.length === 0 ? undefined : filings.every(({ status }) => status !== 'pending')
}
