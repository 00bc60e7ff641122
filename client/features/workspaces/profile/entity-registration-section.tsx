import { useId } from 'react'
import { Alert, AlertDescription } from '#client/ui/alert.tsx'
import { Button } from '#client/ui/button.tsx'
import { Choice } from '#client/ui/choice.tsx'
import { Field } from '#client/ui/field.tsx'
import { Input } from '#client/ui/input.tsx'
import {
  type EntityType,
  JurisdictionConfig,
  type JurisdictionConfigEntry,
  jurisdictionOf,
  normalizeCompanyType,
  requiresCompanyType,
} from '#domain/jurisdictions/index.ts'
import { entityTypeFromUscc } from '#domain/registration/index.ts'
import {
  CollectionMethodOptions,
  companyTypeLabel,
  EnterpriseScaleOptions,
  EntityTypeOptions,
  entityTypeLabel,
  normalizeTaxpayerType,
  TaxpayerTypeOptions,
} from '#domain/workspaces/options.ts'
import { FieldHelp } from '../fields/field-help.tsx'
import { ProfileChoice, ProfileDay, ProfileNumber, ProfileText } from './profile-fields.tsx'
import { ReportingEligibility } from './reporting-eligibility.tsx'
import type { ProfileSection } from './use-profile-editing.ts'

export function EntityRegistrationSection(section: ProfileSection) {
  const { saved, shown, isEditing } = section
  const jurisdiction = jurisdictionOf(shown)
  const config = JurisdictionConfig[jurisdiction]
  const isMainland = config.usesMainlandTaxSettings
  const isSized = jurisdiction === 'CN' || jurisdiction === 'HK'
  return (
    <div className="grid gap-4 sm:grid-cols-2">
      <EntityTypeField {...section} />
      {shown.entity_type === 'enterprise' && <CompanyTypeField section={section} config={config} />}
      <ReportingEligibility {...section} />
      <ProfileText
        section={section}
        field="industry"
        label="行业"
        isOptional
        placeholder="例如:软件开发"
        help={{
          title: '行业',
          description: '用于企业所得税年报抬头、AI 问答上下文和税务资质证据留痕。',
          list: [
            '不参与增值税、附加税、企业所得税的税率选择；税率由纳税人类型、税务所在地和所在地类型决定。',
            '园区、目录类税收优惠的行业适配，按「税务资质」中单独申报的事实认定。',
          ],
        }}
      />
      {isMainland && <TaxpayerTypeField {...section} />}
      {isSized && <SizeFields section={section} config={config} isMainland={isMainland} />}
      {shown.entity_type === 'individual_business' && (
        <ProfileChoice
          section={section}
          field="tax_collection_method"
          label="征收方式"
          isOptional
          placeholder="选择征收方式"
          options={CollectionMethodOptions}
          help={{
            title: '个体户征收方式',
            description: '税务局根据经营情况核定的征收方式，影响记账要求和税务申报方式。',
            list: [
              '查账征收: 按实际收入计税，需完整记账',
              '核定征收: 税务局核定应纳税额，简化记账',
              '定期定额: 固定税额，无需完整账簿',
            ],
          }}
        />
      )}
      {isMainland && <TaxRegistrationField {...section} />}
      <ProfileDay section={section} field="established_date" label="成立日期" isOptional />
      <ProfileText
        section={section}
        field="business_scope"
        label="经营范围"
        isOptional
        isLong
        placeholder="技术开发、技术咨询、技术服务..."
        className="sm:col-span-2"
      />
      {isMainland && isEditing && shown.taxpayer_type !== saved.taxpayer_type && (
        <Alert className="sm:col-span-2">
          <AlertDescription>修改纳税人类型会影响增值税计算方式和申报周期，请确保已了解相关税务影响。</AlertDescription>
        </Alert>
      )}
    </div>
  )
}

function EntityTypeField({ shown, isEditing, isLocked, change }: ProfileSection) {
  const id = useId()
  const suggestion = shown.entity_type ? null : entityTypeFromUscc(shown.unified_social_credit_code)
  const choose = (type: EntityType) =>
    change({
      entity_type: type,
      company_type: type === 'enterprise' ? shown.company_type : null,
      taxpayer_type: type === 'individual_business' ? 'small_scale' : normalizeTaxpayerType(shown.taxpayer_type),
    })
  return (
    <Field label="经营主体" htmlFor={id}>
      <Choice
        id={id}
        disabled={isLocked}
        placeholder="请选择经营主体（必填）"
        value={shown.entity_type}
        options={EntityTypeOptions}
        onChange={choose}
      />
      {!shown.entity_type && (
        <div className="flex flex-wrap items-center gap-2 text-sm">
          <p>
            {suggestion
              ? `统一社会信用代码第 2 位是登记机构类别，这份税号显示主体为「${entityTypeLabel(suggestion)}」。`
              : '历史工作区尚未确认经营主体，请选择后保存。'}
          </p>
          {suggestion && isEditing && (
            <Button type="button" variant="outline" size="sm" disabled={isLocked} onClick={() => choose(suggestion)}>
              按税号填入
            </Button>
          )}
        </div>
      )}
    </Field>
  )
}

function CompanyTypeField({ section, config }: { section: ProfileSection; config: JurisdictionConfigEntry }) {
  const { shown, isEditing, isLocked, change } = section
  const jurisdiction = jurisdictionOf(shown)
  const suggestion = shown.company_type ? null : normalizeCompanyType(shown.legal_name, jurisdiction)
  const isRequired = requiresCompanyType({ jurisdiction, entityType: shown.entity_type })
  return (
    <ProfileChoice
      section={section}
      field="company_type"
      label={`公司类型（${isRequired ? '必填' : '可选'}，按营业执照「类型」栏所载的法律形式填写）`}
      placeholder="选择公司类型"
      options={config.companyTypeOptions}
    >
      {suggestion && (
        <div className="flex flex-wrap items-center gap-2 text-sm">
          <p>注册全称载明的是「{companyTypeLabel(suggestion)}」，可确认后填入；内地这一格不参与计税与申报。</p>
          {isEditing && (
            <Button
              type="button"
              variant="outline"
              size="sm"
              disabled={isLocked}
              onClick={() => change({ company_type: suggestion })}
            >
              按名称填入
            </Button>
          )}
        </div>
      )}
    </ProfileChoice>
  )
}

function TaxpayerTypeField({ shown, isLocked, change }: ProfileSection) {
  const id = useId()
  return (
    <Field
      label="纳税人类型"
      isRequired
      htmlFor={id}
      help={
        <FieldHelp
          label="纳税人类型"
          title="如何选择纳税人类型?"
          description="纳税人类型决定了增值税申报频率和税率计算方式,请根据企业年销售额和实际情况选择。"
          list={[
            '小规模纳税人: 年销售额≤500万元,季度申报,征收率3%(优惠期1%)',
            '一般纳税人: 年销售额>500万元,月度申报,税率13%/9%/6%',
          ]}
          link={{ text: '了解纳税人类型认定标准', url: 'https://www.chinatax.gov.cn/' }}
        />
      }
    >
      <Choice
        id={id}
        disabled={isLocked || !shown.entity_type}
        placeholder="选择纳税人类型"
        value={normalizeTaxpayerType(shown.taxpayer_type)}
        options={TaxpayerTypeOptions.map(({ value, label }) => ({
          value,
          label: `${label} ${value === 'small_scale' ? '(季报)' : '(月报)'}`,
        }))}
        onChange={(taxpayer_type) => change({ taxpayer_type })}
      />
    </Field>
  )
}

interface SizeFieldsProps {
  section: ProfileSection
  config: JurisdictionConfigEntry
  isMainland: boolean
}

const SizeFields = ({ section, config: { functionalCurrency: currency }, isMainland }: SizeFieldsProps) => (
  <>
    {isMainland && (
      <ProfileChoice
        section={section}
        field="enterprise_scale"
        label="企业规模"
        isOptional
        placeholder="选择企业规模"
        options={EnterpriseScaleOptions}
        help={{
          title: '企业规模',
          description: '根据从业人数、资产总额、营业收入等指标综合判定。小微企业享受更多税收优惠。',
          list: [
            '微型企业: 从业人数≤10人或资产总额≤100万',
            '小型企业: 从业人数≤300人且资产总额≤5000万',
            '中型企业: 介于小型和大型之间',
            '大型企业: 超过中型企业标准',
            '留空会导致会计框架适用性判定无法完成（小企业会计准则 / 企业会计准则）。',
          ],
          link: { text: '查看企业规模划分标准', url: 'https://www.stats.gov.cn/' },
        }}
      />
    )}
    <ProfileNumber
      section={section}
      field="employee_count"
      label="从业人数"
      isOptional
      isWhole
      placeholder="例如: 50"
      help={{ title: '从业人数', description: '企业期末从业人员数量，用于判定企业规模。' }}
    />
    <ProfileNumber
      section={section}
      field="total_assets"
      label={`资产总额（${currency}）`}
      isOptional
      placeholder="例如: 500"
      help={{ title: '资产总额', description: `企业资产总额，单位为 ${currency}，用于判定适用资格。` }}
    />
    <ProfileNumber
      section={section}
      field="annual_revenue_12m"
      label={`最近年度收入（${currency}）`}
      isOptional
      placeholder="填写最近年度收入"
      help={{
        title: '最近年度收入',
        description: `按工作区注册地口径填写最近完整年度收入，单位为 ${currency}。`,
      }}
    />
  </>
)

/** One number under two names, so both are kept in step while it is typed. */
function TaxRegistrationField({ shown, isEditing, isLocked, change }: ProfileSection) {
  const id = useId()
  const profile = shown.jurisdiction_profile
  return (
    <Field label="税务登记号" isOptional htmlFor={id}>
      <Input
        id={id}
        disabled={isLocked}
        placeholder={isEditing ? '税务登记号' : '—'}
        value={profile?.tax_identifier ?? shown.tax_registration_number ?? ''}
        onChange={({ target }) =>
          change({
            tax_registration_number: target.value,
            jurisdiction_profile: { ...profile, tax_identifier: target.value || null },
          })
        }
      />
    </Field>
  )
}
