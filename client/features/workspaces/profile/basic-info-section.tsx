import { useQuery } from '@tanstack/react-query'
import { useEffect, useEffectEvent, useState } from 'react'
import { CachePolicies } from '#client/core/cache/client.ts'
import { call } from '#client/core/request/call.ts'
import { Button } from '#client/ui/button.tsx'
import {
  entityIdentifierLabel,
  JurisdictionConfig,
  jurisdictionOf,
  requiresRegistrationNumber,
} from '#domain/jurisdictions/index.ts'
import { policyLocationsApi } from '#domain/regions/api.ts'
import { isPlaceIn, regionLabel } from '#domain/regions/index.ts'
import { normalizeUscc } from '#domain/registration/index.ts'
import type { LocationPreview } from '#domain/workspaces/api.ts'
import type { Workspace } from '#domain/workspaces/record.ts'
import { AddressRegion } from '../fields/address-region.tsx'
import { CreditCode, useCodePreview } from '../fields/credit-code.tsx'
import { Fact } from '../fields/fact.tsx'
import { TaxLocationBlock } from './tax-location-block.tsx'
import type { ProfileSection } from './use-profile-editing.ts'
import { useTaxLocationConfirmation } from './use-tax-location-confirmation.ts'

export function BasicInfoSection(section: ProfileSection) {
  const { saved, shown, isEditing } = section
  const isMainland = JurisdictionConfig[jurisdictionOf(shown)].usesMainlandTaxSettings
  const confirmation = useTaxLocationConfirmation(saved)
  return (
    <div className="grid gap-4 sm:grid-cols-2">
      <Fact name="name" isRequired className="sm:col-span-2" />
      {isMainland && saved.tax_location_label && <TaxLocationBlock {...section} confirmation={confirmation} />}
      <Fact name="legal_name" isOptional />
      {isMainland && <CodeSection section={section} confirmation={confirmation} />}
      <Fact name="legal_representative" isOptional />
      <Fact name="registered_address" isOptional className="sm:col-span-2">
        {isMainland && isEditing && (
          <>
            <AddressRegion of="registered_address" />
            <p className="text-muted-foreground text-xs">选择后只会填入「省市区街道」部分，门牌号请继续手工补充。</p>
          </>
        )}
      </Fact>
      {/* Policies are collected for China only. */}
      {jurisdictionOf(shown) !== 'US' && <PolicyLocationField {...section} />}
      <Fact name="registration_authority" isOptional />
      <Fact name="registered_capital" isOptional />
      <Fact name="established_date" isOptional />
      <Fact name="business_status" isOptional />
      <Fact name="holding_type" isOptional />
    </div>
  )
}

interface CodeSectionProps {
  section: ProfileSection
  confirmation: ReturnType<typeof useTaxLocationConfirmation>
}

function CodeSection({ section, confirmation }: CodeSectionProps) {
  const { saved, shown, isLocked } = section
  const { preview, status } = useCodePreview()
  usePolicyFromPreview(section, preview)

  const isTypeConfirmed = saved.city_maintenance_tax_location_type_status === 'confirmed'
  const type = preview?.city_maintenance_tax_location_type
  // A code that may still be cancelled confirms nothing.
  const isSavedCode =
    !saved.unified_social_credit_code ||
    normalizeUscc(shown.unified_social_credit_code) === saved.unified_social_credit_code
  return (
    <CreditCode
      label={`${entityIdentifierLabel(shown.entity_type)}/纳税人识别号`}
      isRequired={requiresRegistrationNumber({ jurisdiction: jurisdictionOf(shown), entityType: shown.entity_type })}
      preview={preview}
      status={status}
      typeNote={isTypeConfirmed ? '（已确认）' : '（待确认）'}
    >
      {type && !isTypeConfirmed && isSavedCode && (
        <Button
          type="button"
          variant="outline"
          size="sm"
          className="justify-self-start"
          disabled={isLocked || confirmation.isConfirmingType}
          onClick={() => confirmation.confirmType(type)}
        >
          {confirmation.isConfirmingType ? '确认中…' : '按此确认城建税所在地类型'}
        </Button>
      )}
      {preview?.policy_source === 'uscc' && (
        <p>
          {shown.policy_location_source === 'manual'
            ? '当前政策所在地为手动选择，不会随统一社会信用代码自动改写。'
            : '保存时将同步更新政策所在地、税务所在地和城建税所在地类型。'}
        </p>
      )}
    </CreditCode>
  )
}

/** A code that was just typed shows at once whose policies will apply; each answer is taken over only once. */
function usePolicyFromPreview({ isEditing, shown, change }: ProfileSection, preview: LocationPreview | null): void {
  const [applied, setApplied] = useState<string | null>(null)
  const apply = useEffectEvent(() => {
    if (!isEditing) return setApplied(null)
    if (!preview?.valid || preview.policy_source !== 'uscc' || shown.policy_location_source === 'manual') return
    const key = [preview.uscc_normalized, preview.policy_jurisdiction_code, preview.administrative_division_code].join()
    if (key === applied) return
    setApplied(key)
    change({ policy_jurisdiction_code: preview.policy_jurisdiction_code, policy_location_source: 'uscc' })
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: the preview and the mode are the reasons to look
  useEffect(() => apply(), [preview, isEditing])
}

const sourceNotes: Readonly<Record<Workspace['policy_location_source'], string>> = {
  manual: '当前为手动选择；注册地址变化时会保留此设置。',
  uscc: '根据统一社会信用代码中的登记机关行政区划自动识别。',
  registered_address: '根据注册地址自动识别；修改地址后会重新计算。',
  jurisdiction_profile: '尚未识别到省市，当前仅匹配全国政策。',
}

function PolicyLocationField({ shown, change }: ProfileSection) {
  const { data } = useQuery({
    queryKey: ['policy-locations'],
    queryFn: ({ signal }) => call(policyLocationsApi.list, { signal }),
    staleTime: 24 * 60 * 60_000,
    gcTime: CachePolicies.IMMUTABLE.gcTime,
  })
  const { policy_jurisdiction_code: code, policy_location_source: source } = shown
  const listed = (data?.locations ?? [])
    .filter((location) => isPlaceIn(location.code, jurisdictionOf(shown)))
    .map((location) => ({ value: location.code, label: location.label }))
  const isAbroad = source === 'jurisdiction_profile' && jurisdictionOf(shown) !== 'CN'
  const isListed = !code || listed.some(({ value }) => value === code)
  return (
    <Fact
      name="policy_jurisdiction_code"
      options={isListed ? listed : [...listed, { value: code, label: regionLabel(code) }]}
      hint={isAbroad ? '与注册地一致。' : (sourceNotes[source] ?? sourceNotes.jurisdiction_profile)}
      onChanged={(chosen) => change({ policy_location_source: chosen ? 'manual' : 'jurisdiction_profile' })}
    />
  )
}
