import { type Day, firstOfYear, monthNumberOf } from '#domain/dates.ts'
import { sumsIn } from '#domain/ledgers/books.ts'
import { incomeFigures } from '#domain/ledgers/statements/sheets.ts'
import { type Cents, formatAmount } from '#domain/money.ts'
import { daysOf, periodsBehind, returnAt } from '#domain/tax/returns/periods.ts'
import type { Db } from '../../core/database/database.ts'
import { readBooks, taxOnSales } from '../../ledgers/index.ts'
import { closeCheck } from '../../period/index.ts'
import { amountIn, confirmedReturns, incomeTaxInOldBooks, incomeTaxPaidBy } from '../confirmed-returns.ts'
import { vatReturnAt } from './close-check.ts'

/* Whether the books owe what the confirmed returns say. */

/** Invoices are rounded one by one, a return as a whole. */
const rounding = 100n
const beyondRounding = (left: Cents): Cents => (left > rounding ? left : 0n)

/** What small companies were charged by their own vouchers and needn't pay: it is income, and taxed as such. */
async function unusedTax(db: Db, day: Day): Promise<Cents> {
  const due = await vatReturnAt(db, day)
  if (due?.period.form_type !== 'vat_small_scale' || !due.confirmed) return 0n
  const owed = amountIn(due.confirmed.formData, 'tax_payable')
  return beyondRounding((await taxOnSales(db, daysOf(due.period))) - owed)
}

/** The income tax of the quarters since January that is in no voucher yet. Without it a closed year shows too much profit. */
async function unbookedIncomeTax(db: Db, day: Day): Promise<Cents> {
  if (monthNumberOf(day) % 3 !== 0) return 0n
  const last = returnAt('cit_quarterly', day)
  const returns = await confirmedReturns(db, [...periodsBehind(last), last])
  if (returns.length === 0) return 0n
  const sinceJanuary = { start: firstOfYear(day), end: day }
  const { totalProfit, netProfit } = incomeFigures(sumsIn(await readBooks(db, [sinceJanuary]), sinceJanuary))
  return beyondRounding(incomeTaxPaidBy(returns, await incomeTaxInOldBooks(db, last)) - (totalProfit - netProfit))
}

export const vatRelief = closeCheck({
  key: 'vat_relief',
  severity: 'warning',
  isMainlandOnly: true,
  count: (db, { endDate }) => unusedTax(db, endDate),
  sentence: (left) =>
    left === 0n
      ? '没有待结转的减免增值税'
      : `本期减免的增值税 ${formatAmount(left)} 仍在“应交税费”，请录入凭证转入“营业外收入”（执行企业会计准则的转入“其他收益”）`,
})

export const incomeTaxBooked = closeCheck({
  key: 'income_tax_booked',
  severity: 'warning',
  isMainlandOnly: true,
  count: (db, { endDate }) => unbookedIncomeTax(db, endDate),
  sentence: (left) =>
    left === 0n
      ? '没有待计提的企业所得税'
      : `已确认申报的企业所得税还有 ${formatAmount(left)} 未计提，请录入凭证：借“所得税费用”，贷“应交税费”`,
})
