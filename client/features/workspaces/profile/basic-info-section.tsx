import { useQuery } from '@tanstack/react-query'
import { useEffect, useEffectEvent, useId, useState } from 'react'
import { CachePolicies } from '#client/core/query/client.ts'
import { call } from '#client/core/request/call.ts'
import { Button } from '#client/ui/button.tsx'
import { OptionalChoice } from '#client/ui/choice.tsx'
import { Field } from '#client/ui/field.tsx'
import {
  entityIdentifierLabel,
  JurisdictionConfig,
  jurisdictionOf,
  requiresRegistrationNumber,
} from '#domain/jurisdictions/index.ts'
import { policyLocationsApi } from '#domain/regions/api.ts'
import { regionLabel, withRegion } from '#domain/regions/index.ts'
import { normalizeUscc, typedUscc } from '#domain/registration/index.ts'
import type { LocationPreview } from '#domain/workspaces/api.ts'
import { entityNameLabel } from '#domain/workspaces/options.ts'
import type { Workspace } from '#domain/workspaces/record.ts'
import { CheckCharacterHint } from '../fields/check-character-hint.tsx'
import { FieldHelp } from '../fields/field-help.tsx'
import { LocationPreviewPanel } from '../fields/location-preview-panel.tsx'
import { addressPlaceholder, RegionPicker } from '../fields/region-picker.tsx'
import { useLocationPreview } from '../fields/use-previews.ts'
import { ProfileChoice, ProfileDay, ProfileNumber, ProfileText } from './profile-fields.tsx'
import { TaxLocationBlock } from './tax-location-block.tsx'
import type { ProfileSection } from './use-profile-editing.ts'
import { useTaxLocationConfirmation } from './use-tax-location-confirmation.ts'

export function BasicInfoSection(section: ProfileSection) {
  const { saved, shown, isEditing, isLocked, change } = section
  const jurisdiction = jurisdictionOf(shown)
  const config = JurisdictionConfig[jurisdiction]
  const isMainland = config.usesMainlandTaxSettings
  const confirmation = useTaxLocationConfirmation(saved)
  return (
    <div className="grid gap-4 sm:grid-cols-2">
      <ProfileText
        section={section}
        field="name"
        label="工作区名称"
        isRequired
        maxLength={100}
        placeholder="我的公司"
        className="sm:col-span-2"
      />
      {isMainland && saved.tax_location_label && <TaxLocationBlock {...section} confirmation={confirmation} />}
      <ProfileText
        section={section}
        field="legal_name"
        label={entityNameLabel(shown.entity_type)}
        isOptional
        placeholder="XX有限责任公司"
      />
      {isMainland && <CreditCodeField section={section} confirmation={confirmation} />}
      <ProfileText
        section={section}
        field="legal_representative"
        label={config.legalRepresentativeLabel}
        isOptional
        placeholder={config.legalRepresentativePlaceholder}
      />
      <ProfileText
        section={section}
        field="registered_address"
        label={config.registeredAddressLabel}
        isOptional
        placeholder={config.registeredAddressPlaceholder}
        className="sm:col-span-2"
      >
        {isMainland && isEditing && (
          <>
            <RegionPicker
              disabled={isLocked}
              placeholder={addressPlaceholder}
              onChange={({ path = '' }) => change({ registered_address: withRegion(shown.registered_address, path) })}
            />
            <p className="text-muted-foreground text-xs">选择后只会填入「省市区街道」部分，门牌号请继续手工补充。</p>
          </>
        )}
      </ProfileText>
      <PolicyLocationField {...section} />
      <ProfileText
        section={section}
        field="registration_authority"
        label={config.registrationAuthorityLabel}
        isOptional
        placeholder={config.registrationAuthorityPlaceholder}
      />
      <ProfileNumber
        section={section}
        field="registered_capital"
        label={config.registeredCapitalLabel}
        isOptional
        help={{ title: config.registeredCapitalLabel, description: config.registeredCapitalHelp }}
        placeholder={isMainland ? '10.00' : '100000.00'}
      />
      <ProfileDay section={section} field="established_date" label="成立日期" isOptional />
      <ProfileChoice
        section={section}
        field="business_status"
        label="经营状态"
        isOptional
        isClearable
        options={config.businessStatusOptions}
      />
      <ProfileChoice
        section={section}
        field="holding_type"
        label={config.ownershipLabel}
        isOptional
        isClearable
        options={config.ownershipOptions}
        help={{
          title: config.ownershipLabel,
          description: '按主体登记资料或主要资金来源选择；无法准确归类时选择“其他”。',
        }}
      />
    </div>
  )
}

interface CreditCodeFieldProps {
  section: ProfileSection
  confirmation: ReturnType<typeof useTaxLocationConfirmation>
}

function CreditCodeField({ section, confirmation }: CreditCodeFieldProps) {
  const { saved, shown, isEditing, isLocked } = section
  const jurisdiction = jurisdictionOf(shown)
  const { preview, status } = useLocationPreview({
    unifiedSocialCreditCode: shown.unified_social_credit_code,
    registeredAddress: shown.registered_address,
    jurisdiction,
    enabled: isEditing,
  })
  usePolicyFromPreview(section, preview)

  const isTypeConfirmed = saved.city_maintenance_tax_location_type_status === 'confirmed'
  const type = preview?.city_maintenance_tax_location_type
  // A code that may still be cancelled confirms nothing.
  const isSavedCode =
    !saved.unified_social_credit_code ||
    normalizeUscc(shown.unified_social_credit_code) === saved.unified_social_credit_code
  return (
    <ProfileText
      section={section}
      field="unified_social_credit_code"
      label={`${entityIdentifierLabel(shown.entity_type)}/纳税人识别号`}
      isRequired={requiresRegistrationNumber({ jurisdiction, entityType: shown.entity_type })}
      format={typedUscc}
      placeholder="91110000000000000A (18位代码)"
      help={{
        title: '什么是统一社会信用代码?',
        description:
          '2015年三证合一改革后,营业执照号、组织机构代码和税务登记号合并为18位统一代码,同时作为纳税人识别号使用。',
        example: '91110000000000000A',
        list: [
          '第1位: 登记管理部门代码',
          '第2位: 机构类别代码',
          '第3-8位: 登记管理机关行政区划码',
          '第9-17位: 主体标识码',
          '第18位: 校验码',
        ],
        link: { text: '了解更多', url: 'https://www.gsxt.gov.cn/' },
      }}
    >
      {isEditing && <CheckCharacterHint code={shown.unified_social_credit_code} />}
      {isEditing && (
        <LocationPreviewPanel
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
        </LocationPreviewPanel>
      )}
    </ProfileText>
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

function PolicyLocationField({ shown, isLocked, change }: ProfileSection) {
  const id = useId()
  const { data } = useQuery({
    queryKey: ['policy-locations'],
    queryFn: ({ signal }) => call(policyLocationsApi.list, { signal }),
    staleTime: 24 * 60 * 60_000,
    gcTime: CachePolicies.IMMUTABLE.gcTime,
  })
  const { policy_jurisdiction_code: code, policy_location_source: source } = shown
  const listed = (data?.locations ?? []).map((location) => ({ value: location.code, label: location.label }))
  const isListed = !code || listed.some(({ value }) => value === code)
  return (
    <Field
      label="政策所在地"
      htmlFor={id}
      help={
        <FieldHelp
          label="政策所在地"
          title="政策所在地如何使用？"
          description="系统会自动加载全国及该省市范围内的权威政策，并把所在地带入 AI 合规问答。默认从注册地址或统一社会信用代码识别，也可以手动纠正。"
        />
      }
    >
      <OptionalChoice
        id={id}
        label="政策所在地"
        disabled={isLocked}
        placeholder="根据注册地址自动识别"
        value={code}
        options={isListed ? listed : [...listed, { value: code, label: regionLabel(code) }]}
        onChange={(chosen) =>
          change({
            policy_jurisdiction_code: chosen,
            policy_location_source: chosen ? 'manual' : 'jurisdiction_profile',
          })
        }
      />
      <p className="text-muted-foreground text-xs">{sourceNotes[source] ?? sourceNotes.jurisdiction_profile}</p>
    </Field>
  )
}
