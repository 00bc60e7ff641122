import type { Cents } from '../money.ts'
import { basicDeductionOn, type IitTable, iitBracketTables } from '../tax/individual-income.ts'

/* What the law says of wages, and of all that is taxed like them, in a month such as "2026-03". */

export const yearlyTable = (month: string): IitTable => iitBracketTables(`${month}-01`).comprehensive

export const monthlyTable = (month: string): IitTable =>
  yearlyTable(month).map(({ limit, rate, quickDeduction }) => ({
    ...(limit && { limit: limit / 12n }),
    rate,
    quickDeduction: quickDeduction / 12n,
  }))

/** 60,000 a year, whatever family and home deduct beside it. */
export const yearlyAllowance = (month: string): Cents => basicDeductionOn(`${month}-01`)
export const monthlyAllowance = (month: string): Cents => yearlyAllowance(month) / 12n
