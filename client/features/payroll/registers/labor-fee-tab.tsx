import { AddressBookIcon } from '@phosphor-icons/react/AddressBook'
import { useState } from 'react'
import { PageAction } from '#client/ui/page-action.tsx'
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
        tools={<PageAction icon={AddressBookIcon} label="劳务人员" variant="outline" onClick={() => setOpen(true)} />}
      />
      {isOpen && <LaborPersonDirectory onClose={() => setOpen(false)} />}
    </>
  )
}
