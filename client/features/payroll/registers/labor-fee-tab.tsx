import { AddressBookIcon } from '@phosphor-icons/react/AddressBook'
import { useState } from 'react'
import { laborFees } from '#domain/payroll/registers/labor-fees.ts'
import { IncomeRegister } from './income-register.tsx'
import { LaborPersonDirectory } from './labor-persons.tsx'

/** Payments for work, with the directory of those who do it. */
export function LaborFeeTab() {
  const [isOpen, setOpen] = useState(false)
  return (
    <>
      <IncomeRegister
        register={laborFees}
        tools={[{ label: '劳务人员', icon: AddressBookIcon, run: () => setOpen(true) }]}
      />
      {isOpen && <LaborPersonDirectory onClose={() => setOpen(false)} />}
    </>
  )
}
