import { useEffect, useEffectEvent } from 'react'
import { useFormContext, useWatch } from 'react-hook-form'
import { BankCardLine } from './bank-card-line.tsx'
import { useCompanyForm } from './company-form.tsx'
import { Fact } from './fact.tsx'
import { useBankCardPreview } from './use-previews.ts'

interface BankAccountProps {
  label?: string
  placeholder?: string
  inputMode?: 'numeric'
  /** Said while there is nothing to tell about the number. */
  otherwise?: string
  /** An emptied name is filled again while the number stays. */
  isNameRefilled?: boolean
}

/** The company's account, whose number may tell the bank's name. */
export function BankAccount({ otherwise, isNameRefilled = false, ...field }: BankAccountProps) {
  const { isReading } = useCompanyForm()
  const { setValue } = useFormContext()
  const [typed, bankName] = useWatch({ name: ['invoice_bank_account', 'invoice_bank_name'] })
  const account: string = typed ?? ''
  const { preview, status } = useBankCardPreview(account, !isReading && account.trim().length >= 6)
  const detected = preview?.detected ? preview.bank_name : null
  const hasName = Boolean(bankName?.trim())
  const fillName = useEffectEvent(() => {
    if (detected && !hasName) setValue('invoice_bank_name', detected, { shouldDirty: true })
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: another bank is a reason to fill the name, and in places an emptied one
  useEffect(() => fillName(), [detected, isNameRefilled && hasName])
  return (
    <Fact name="invoice_bank_account" {...field}>
      {!isReading && <BankCardLine account={account} preview={preview} status={status} otherwise={otherwise} />}
    </Fact>
  )
}
