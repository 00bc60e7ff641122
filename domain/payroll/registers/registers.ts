/*
 * Gathers the registers of the separate kinds of income into one read-only list, which can be
 * searched by kind.
 */
import { annualBonus } from './annual-bonus.ts'
import { discountHousing } from './discount-housing.ts'
import { dividends } from './dividends.ts'
import { equityIncentives } from './equity-incentives.ts'
import { incidentalIncome } from './incidental.ts'
import { laborFees } from './labor-fees.ts'
import { pensionDeductions } from './pension-deductions.ts'
import { pensionPayments } from './pension-payments.ts'
import { propertyTransfers } from './property-transfers.ts'
import type { IncomeRegister } from './register.ts'
import { royalties } from './royalties.ts'
import { severancePayments } from './severance.ts'

/**
 * Royalties stand here once, with both of their types, so a search by their kind finds the
 * register that is not narrowed to one type.
 */
export const incomeRegisters: readonly IncomeRegister[] = [
  laborFees,
  annualBonus,
  dividends,
  royalties,
  equityIncentives,
  propertyTransfers,
  severancePayments,
  pensionDeductions,
  discountHousing,
  incidentalIncome,
  pensionPayments,
]
