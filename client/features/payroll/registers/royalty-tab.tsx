import { useState } from 'react'
import { FilterTabs } from '#client/ui/filter-tabs.tsx'
import { royaltyRegisters } from '#domain/payroll/registers/royalties.ts'
import { IncomeRegister } from './income-register.tsx'

const types = royaltyRegisters.map(({ type = '', texts }) => ({ value: type, label: texts.title }))

/** Manuscripts and rights, each in a list of its own. */
export function RoyaltyTab() {
  const [type, setType] = useState('manuscript')
  const register = royaltyRegisters.find((one) => one.type === type)
  if (!register) return null
  return (
    <IncomeRegister
      key={type}
      register={register}
      switcher={<FilterTabs label="所得类型" value={type} options={types} onChange={setType} />}
    />
  )
}
