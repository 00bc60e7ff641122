import { frameworkLabel, jurisdictionOf, standardOfFramework } from '#domain/jurisdictions/index.ts'
import { assessmentLabel } from '#domain/workspaces/reporting.ts'
import { Fact } from '../fields/fact.tsx'
import { DefaultVatRateSelector } from './default-vat-rate-selector.tsx'
import { TaxpayerStandardExplainer } from './taxpayer-standard-explainer.tsx'
import type { ProfileSection } from './use-profile-editing.ts'

export function AccountingSettingsSection(section: ProfileSection) {
  const { shown, isLocked, change } = section
  const isMainland = jurisdictionOf(shown) === 'CN'
  return (
    <div className="grid gap-4 sm:grid-cols-2">
      {isMainland && <TaxpayerStandardExplainer />}
      <Assessment {...section} />
      <Fact name="accounting_start_date" isOptional />
      <Fact name="accounting_method" isRequired />
      {isMainland && <MainlandFields {...section} />}
      <Fact
        name="jurisdiction_profile.functional_currency"
        label="功能本位币"
        isRequired
        isFixed
        hint="由注册司法辖区决定，创建后锁定。"
      />
      {isMainland && (
        <DefaultVatRateSelector
          value={shown.default_vat_rate}
          taxpayerType={shown.taxpayer_type ?? 'small_scale'}
          disabled={isLocked}
          onChange={(default_vat_rate) => change({ default_vat_rate })}
        />
      )}
      {shown.entity_type !== 'individual_business' && (
        <>
          <Fact name="depreciation_method" isOptional />
          <Fact name="cost_accounting_method" isOptional />
          <Fact name="low_value_consumables_method" isOptional />
        </>
      )}
    </div>
  )
}

function Assessment({ shown }: ProfileSection) {
  const assessed = shown.reporting_profile
  if (!assessed) return null
  const framework = assessed.recommended_framework
  const label = frameworkLabel(jurisdictionOf(shown), framework) ?? framework
  return (
    <div className="rounded-card border bg-muted/30 p-3 text-sm sm:col-span-2">
      <p>
        工作区适用性评估：{assessmentLabel(assessed.assessment_status)}
        {label && `；建议采用${label}`}。
      </p>
      <p className="text-muted-foreground text-xs">规则版本 {assessed.rule_version}</p>
    </div>
  )
}

function MainlandFields({ shown }: ProfileSection) {
  const { accounting_standard: standard, reporting_profile: assessed } = shown
  const expected = standardOfFramework(assessed?.recommended_framework)
  return (
    <>
      <Fact name="tax_filing_period" isRequired />
      <Fact name="tax_authority" isOptional />
      <Fact name="accounting_standard" isRequired />
      {expected && standard && expected !== standard && (
        <p className="rounded-card bg-warning/10 px-3 py-2 text-sm sm:col-span-2">
          当前会计准则与建议不匹配。
          {expected === 'small_business'
            ? '当前统一适用性评估建议使用《小企业会计准则》。'
            : '当前统一适用性评估显示该主体应按《企业会计准则》处理，且超出当前 MVP。'}
        </p>
      )}
    </>
  )
}
