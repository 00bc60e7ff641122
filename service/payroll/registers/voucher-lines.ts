import type { WithheldKind } from '#domain/payroll/kinds.ts'
import { type IncomeLine, staffPayLines } from '../filings/index.ts'
import type { IncomeRow } from './entries.ts'

type Lines = (row: IncomeRow, department: string | null | undefined) => IncomeLine[]

const ofStaff: Lines = ({ grossAmount: gross, incomeTax: tax }, department) =>
  staffPayLines([{ gross, tax, department }])

/** Paid from the bank, less the tax. */
const paidFor =
  (account: IncomeLine['account']): Lines =>
  ({ grossAmount, incomeTax }) => [
    { account, amount: grossAmount },
    { account: 'withheldTax', amount: -incomeTax },
    { account: 'bank', amount: incomeTax - grossAmount },
  ]

/** What posting an entry books; none for those that only count. */
export const voucherLinesOf: Partial<Readonly<Record<WithheldKind, Lines>>> = {
  annual_bonus: ofStaff,
  dividend: paidFor('retainedProfit'),
}
