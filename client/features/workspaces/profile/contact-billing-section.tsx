import { useEffect, useEffectEvent } from 'react'
import { JurisdictionConfig, jurisdictionOf } from '#domain/jurisdictions/index.ts'
import { withRegion } from '#domain/regions/index.ts'
import { BankCardLine } from '../fields/bank-card-line.tsx'
import { addressPlaceholder, RegionPicker } from '../fields/region-picker.tsx'
import { useBankCardPreview } from '../fields/use-previews.ts'
import { ProfileText } from './profile-fields.tsx'
import type { ProfileSection } from './use-profile-editing.ts'

export function ContactBillingSection(section: ProfileSection) {
  const { shown, isEditing, isLocked, change } = section
  const config = JurisdictionConfig[jurisdictionOf(shown)]
  const account = shown.invoice_bank_account ?? ''
  const { preview, status } = useBankCardPreview(account, isEditing && account.trim().length >= 6)
  const detected = preview?.detected ? preview.bank_name : null
  const hasBankName = Boolean(shown.invoice_bank_name?.trim())
  const fillBankName = useEffectEvent(() => {
    if (detected && !hasBankName) change({ invoice_bank_name: detected })
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: a recognised bank and an emptied name are the reasons to fill it
  useEffect(() => fillBankName(), [detected, hasBankName])

  return (
    <div className="grid gap-4 sm:grid-cols-2">
      <ProfileText section={section} field="contact_person" label="联系人" />
      <ProfileText
        section={section}
        field="contact_phone"
        label="联系电话"
        placeholder={config.contactPhonePlaceholder}
      >
        <p className="text-muted-foreground text-xs">{config.contactPhoneHelp}</p>
      </ProfileText>
      <ProfileText section={section} field="contact_email" label="联系邮箱" type="email" placeholder="请输入联系邮箱" />
      <div className="border-t pt-3 sm:col-span-2">
        <h4 className="font-medium text-body">{config.billingSectionTitle}</h4>
        <p className="text-muted-foreground text-sm">{config.billingSectionDescription}</p>
      </div>
      <ProfileText
        section={section}
        field="invoice_bank_name"
        label="开户银行"
        placeholder={config.bankNamePlaceholder}
      />
      <ProfileText section={section} field="invoice_bank_account" label="银行账号" placeholder="银行基本户账号">
        {isEditing && <BankCardLine account={account} preview={preview} status={status} />}
      </ProfileText>
      <ProfileText
        section={section}
        field="invoice_address"
        label={config.billingAddressLabel}
        placeholder="与注册地址相同可留空"
      >
        {config.usesMainlandTaxSettings && isEditing && (
          <RegionPicker
            disabled={isLocked}
            placeholder={addressPlaceholder}
            onChange={({ path = '' }) => change({ invoice_address: withRegion(shown.invoice_address, path) })}
          />
        )}
      </ProfileText>
      <ProfileText
        section={section}
        field="invoice_phone"
        label={config.billingPhoneLabel}
        placeholder="与联系电话相同可留空"
      />
    </div>
  )
}
