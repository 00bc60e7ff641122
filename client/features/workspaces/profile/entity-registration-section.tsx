import { Alert, AlertDescription } from '#client/ui/alert.tsx'
import { Button } from '#client/ui/button.tsx'
import {
  JurisdictionConfig,
  jurisdictionOf,
  normalizeCompanyType,
  requiresCompanyType,
} from '#domain/jurisdictions/index.ts'
import { entityTypeFromUscc } from '#domain/registration/index.ts'
import {
  companyTypeLabel,
  entityTypeLabel,
  normalizeTaxpayerType,
  TaxpayerTypeOptions,
} from '#domain/workspaces/options.ts'
import { Fact } from '../fields/fact.tsx'
import { ReportingEligibility } from './reporting-eligibility.tsx'
import type { ProfileSection } from './use-profile-editing.ts'

const taxpayerTypes = TaxpayerTypeOptions.map(({ value, label }) => ({
  value,
  label: `${label} ${value === 'small_scale' ? '(季报)' : '(月报)'}`,
}))

export function EntityRegistrationSection(section: ProfileSection) {
  const { saved, shown, isEditing, change } = section
  const jurisdiction = jurisdictionOf(shown)
  const isMainland = JurisdictionConfig[jurisdiction].usesMainlandTaxSettings
  return (
    <div className="grid gap-4 sm:grid-cols-2">
      <EntityTypeField {...section} />
      {shown.entity_type === 'enterprise' && <CompanyTypeField {...section} />}
      <ReportingEligibility {...section} />
      <Fact name="industry" isOptional />
      {isMainland && <Fact name="taxpayer_type" options={taxpayerTypes} isRequired isFixed={!shown.entity_type} />}
      {jurisdiction === 'CN' && <Fact name="enterprise_scale" isOptional />}
      {(jurisdiction === 'CN' || jurisdiction === 'HK') && (
        <>
          <Fact name="employee_count" isOptional />
          <Fact name="total_assets" isOptional />
          <Fact name="annual_revenue_12m" isOptional />
        </>
      )}
      {shown.entity_type === 'individual_business' && <Fact name="tax_collection_method" isOptional />}
      {isMainland && (
        // One number under two names, so both are kept in step while it is typed.
        <Fact
          name="jurisdiction_profile.tax_identifier"
          label="税务登记号"
          placeholder="税务登记号"
          isOptional
          onChanged={(tax_registration_number) => change({ tax_registration_number })}
        />
      )}
      <Fact name="established_date" isOptional />
      <Fact name="business_scope" isOptional className="sm:col-span-2" />
      {isMainland && isEditing && shown.taxpayer_type !== saved.taxpayer_type && (
        <Alert className="sm:col-span-2">
          <AlertDescription>修改纳税人类型会影响增值税计算方式和申报周期，请确保已了解相关税务影响。</AlertDescription>
        </Alert>
      )}
    </div>
  )
}

interface SuggestionProps {
  text: string
  /** The button that takes it over. */
  action: string
  onTake?: (() => void) | false | undefined
}

const Suggestion = ({ text, action, onTake }: SuggestionProps) => (
  <div className="flex flex-wrap items-center gap-2 text-sm">
    <p>{text}</p>
    {onTake && (
      <Button type="button" variant="outline" size="sm" onClick={onTake}>
        {action}
      </Button>
    )}
  </div>
)

function EntityTypeField({ shown, isLocked, change }: ProfileSection) {
  const suggestion = shown.entity_type ? null : entityTypeFromUscc(shown.unified_social_credit_code)
  const follow = (type: string | null) =>
    change({
      entity_type: type,
      company_type: type === 'enterprise' ? shown.company_type : null,
      taxpayer_type: type === 'individual_business' ? 'small_scale' : normalizeTaxpayerType(shown.taxpayer_type),
    })
  return (
    <Fact name="entity_type" onChanged={follow}>
      {!shown.entity_type && (
        <Suggestion
          text={
            suggestion
              ? `统一社会信用代码第 2 位是登记机构类别，这份税号显示主体为「${entityTypeLabel(suggestion)}」。`
              : '历史工作区尚未确认经营主体，请选择后保存。'
          }
          action="按税号填入"
          onTake={suggestion !== null && !isLocked && (() => follow(suggestion))}
        />
      )}
    </Fact>
  )
}

function CompanyTypeField({ shown, isLocked, change }: ProfileSection) {
  const jurisdiction = jurisdictionOf(shown)
  const suggestion = shown.company_type ? null : normalizeCompanyType(shown.legal_name, jurisdiction)
  const isRequired = requiresCompanyType({ jurisdiction, entityType: shown.entity_type })
  return (
    <Fact
      name="company_type"
      label={`公司类型（${isRequired ? '必填' : '可选'}，按营业执照「类型」栏所载的法律形式填写）`}
    >
      {suggestion && (
        <Suggestion
          text={`注册全称载明的是「${companyTypeLabel(suggestion)}」，可确认后填入；内地这一格不参与计税与申报。`}
          action="按名称填入"
          onTake={!isLocked && (() => change({ company_type: suggestion }))}
        />
      )}
    </Fact>
  )
}
