import { annualBonus } from './annual-bonus.ts'
import { dividends } from './dividends.ts'
import type { IncomeRegister } from './register.ts'

export const incomeRegisters: readonly IncomeRegister[] = [dividends, annualBonus]
