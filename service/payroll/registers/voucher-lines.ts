import type { WithheldKind } from '#domain/payroll/kinds.ts'
import { type IncomeLine, staffPayLines } from '../filings/index.ts'
import type { IncomeRow } from './entries.ts'

type Lines = (row: IncomeRow, department: string | null | undefined) => IncomeLine[]

const ofStaff: Lines = ({ grossAmount: gross, incomeTax: tax }, department) =>
  staffPayLines([{ gross, tax, department }])

/** Paid from the bank, less the tax. */
const paidFor =
  (account: IncomeLine['account'], about = ''): Lines =>
  ({ grossAmount, incomeTax }) => [
    { account, amount: grossAmount, about },
    { account: 'withheldTax', amount: -incomeTax },
    { account: 'bank', amount: incomeTax - grossAmount },
  ]

/** No money leaves the company, so the person owes it the tax. */
const owed: Lines = ({ incomeTax }) => [
  { account: 'otherReceivables', amount: incomeTax },
  { account: 'withheldTax', amount: -incomeTax },
]

/** What posting an entry books; a contribution to a pension only counts. */
export const voucherLinesOf: Readonly<Record<Exclude<WithheldKind, 'pension_deduction'>, Lines>> = {
  labor_fee: paidFor('administrativeExpenses', '劳务费'),
  annual_bonus: ofStaff,
  dividend: paidFor('undistributedProfit'),
  royalty: paidFor('administrativeExpenses', '特许权使用费'),
  equity_incentive: (row, department) =>
    (row.details.incentive_type === 'stock_appreciation_rights' ? ofStaff : owed)(row, department),
  property_transfer: (row, department) =>
    paidFor(row.details.property_type === 'equity' ? 'equityInvestments' : 'fixedAssets')(row, department),
  severance: ofStaff,
  discount_housing: owed,
  incidental: paidFor('sellingExpenses', '业务宣传费'),
  pension_payment: ofStaff,
}
