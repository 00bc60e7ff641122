import type { ComponentType } from 'react'
import type { WithheldKind } from '#domain/payroll/kinds.ts'
import { incomeRegisters } from '#domain/payroll/registers/registers.ts'
import { IncomeRegister } from './income-register.tsx'

export const registerTabs = Object.fromEntries(
  incomeRegisters.map((register) => [register.kind, () => <IncomeRegister register={register} />]),
) as Record<string, ComponentType> as Readonly<Record<WithheldKind, ComponentType>>
