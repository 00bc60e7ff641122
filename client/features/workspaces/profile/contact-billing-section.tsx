import { JurisdictionConfig, jurisdictionOf } from '#domain/jurisdictions/index.ts'
import { AddressRegion } from '../fields/address-region.tsx'
import { BankAccount } from '../fields/bank-account.tsx'
import { Fact } from '../fields/fact.tsx'
import type { ProfileSection } from './use-profile-editing.ts'

export function ContactBillingSection({ shown, isEditing }: ProfileSection) {
  const config = JurisdictionConfig[jurisdictionOf(shown)]
  return (
    <div className="grid gap-4 sm:grid-cols-2">
      <Fact name="contact_person" />
      <Fact name="contact_phone" hint={config.contactPhoneHelp} />
      <Fact name="contact_email" />
      <div className="border-t pt-3 sm:col-span-2">
        <h4 className="font-medium text-body">{config.billingSectionTitle}</h4>
        <p className="text-muted-foreground text-sm">{config.billingSectionDescription}</p>
      </div>
      <Fact name="invoice_bank_name" />
      <BankAccount isNameRefilled />
      <Fact name="invoice_address">
        {config.usesMainlandTaxSettings && isEditing && <AddressRegion of="invoice_address" />}
      </Fact>
      <Fact name="invoice_phone" />
    </div>
  )
}
