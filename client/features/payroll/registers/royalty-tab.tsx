import { useState } from 'react'
import { Tabs, TabsList, TabsTrigger } from '#client/ui/tabs.tsx'
import { royaltyRegisters } from '#domain/payroll/registers/royalties.ts'
import { IncomeRegister } from './income-register.tsx'

/** Manuscripts and rights, each in a list of its own. */
export function RoyaltyTab() {
  const [type, setType] = useState('manuscript')
  const register = royaltyRegisters.find((one) => one.type === type)
  if (!register) return null
  return (
    <IncomeRegister
      key={type}
      register={register}
      switcher={
        <Tabs value={type} onValueChange={setType}>
          <TabsList aria-label="所得类型">
            {royaltyRegisters.map(({ type: value = '', texts }) => (
              <TabsTrigger key={value} value={value}>
                {texts.title}
              </TabsTrigger>
            ))}
          </TabsList>
        </Tabs>
      }
    />
  )
}
