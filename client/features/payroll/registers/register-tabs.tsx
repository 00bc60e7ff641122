import type { ComponentType } from 'react'
import type { WithheldKind } from '#domain/payroll/kinds.ts'
import { incomeRegisters } from '#domain/payroll/registers/registers.ts'
import { IncomeRegister } from './income-register.tsx'
import { LaborFeeTab } from './labor-fee-tab.tsx'
import { RoyaltyTab } from './royalty-tab.tsx'

const plain: Partial<Record<WithheldKind, ComponentType>> = Object.fromEntries(
  incomeRegisters.map((register) => [register.kind, () => <IncomeRegister register={register} />]),
)

export const registerTabs = { ...plain, labor_fee: LaborFeeTab, royalty: RoyaltyTab } as Readonly<
  Record<WithheldKind, ComponentType>
>
