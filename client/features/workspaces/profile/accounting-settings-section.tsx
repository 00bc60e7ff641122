import { useId } from 'react'
import { Field } from '#client/ui/field.tsx'
import { Input } from '#client/ui/input.tsx'
import { frameworkLabel, jurisdictionOf, standardOfFramework } from '#domain/jurisdictions/index.ts'
import {
  AccountingMethodOptions,
  AccountingStandardOptions,
  CostMethodOptions,
  DepreciationMethodOptions,
  FilingFrequencyOptions,
  LowValueAmortizationOptions,
} from '#domain/workspaces/options.ts'
import { assessmentLabel } from '#domain/workspaces/reporting.ts'
import { DefaultVatRateSelector } from './default-vat-rate-selector.tsx'
import { ProfileChoice, ProfileDay, ProfileText } from './profile-fields.tsx'
import { TaxpayerStandardExplainer } from './taxpayer-standard-explainer.tsx'
import type { ProfileSection } from './use-profile-editing.ts'

export const standardsComparison = { text: '查看准则对比', url: 'https://kjs.mof.gov.cn/' }

export function AccountingSettingsSection(section: ProfileSection) {
  const { shown, isLocked, change } = section
  const id = useId()
  const isMainland = jurisdictionOf(shown) === 'CN'
  return (
    <div className="grid gap-4 sm:grid-cols-2">
      {isMainland && <TaxpayerStandardExplainer />}
      <Assessment {...section} />
      <ProfileDay
        section={section}
        field="accounting_start_date"
        label="建账日期"
        isOptional
        help={{
          title: '什么是建账日期?',
          description: '系统开始记账的起始日期。通常为公司成立日期或开始使用本系统的日期。',
        }}
      />
      <ProfileChoice
        section={section}
        field="accounting_method"
        label="记账方法"
        isRequired
        standard="accrual"
        options={AccountingMethodOptions}
        help={{
          title: '记账方法说明',
          description: '权责发生制和收付实现制是两种不同的收入确认方式。',
          list: [
            '权责发生制: 按权利义务发生时确认收入费用（企业必须使用）',
            '收付实现制: 按实际收付款时确认（仅行政事业单位可用）',
          ],
        }}
      />
      {isMainland && <MainlandFields {...section} />}
      <Field label="功能本位币" isRequired htmlFor={id}>
        <Input id={id} disabled readOnly value={shown.jurisdiction_profile?.functional_currency ?? 'CNY'} />
        <p className="text-muted-foreground text-xs">由注册司法辖区决定，创建后锁定。</p>
      </Field>
      {isMainland && (
        <DefaultVatRateSelector
          value={shown.default_vat_rate}
          taxpayerType={shown.taxpayer_type ?? 'small_scale'}
          disabled={isLocked}
          onChange={(default_vat_rate) => change({ default_vat_rate })}
        />
      )}
      {shown.entity_type !== 'individual_business' && <MethodFields {...section} />}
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

function MainlandFields(section: ProfileSection) {
  const { accounting_standard: standard, reporting_profile: assessed } = section.shown
  const expected = standardOfFramework(assessed?.recommended_framework)
  return (
    <>
      <ProfileChoice
        section={section}
        field="tax_filing_period"
        label="纳税申报周期"
        isRequired
        standard="quarterly"
        options={FilingFrequencyOptions}
        help={{
          title: '如何选择申报周期?',
          description: '增值税申报周期取决于纳税人类型和税务机关核定。',
          list: FilingFrequencyOptions.map(({ label, description }) => `${label}: ${description}`),
        }}
      />
      <ProfileText
        section={section}
        field="tax_authority"
        label="主管税务机关"
        isOptional
        placeholder="如：北京市朝阳区税务局"
      />
      <ProfileChoice
        section={section}
        field="accounting_standard"
        label="会计准则"
        isRequired
        options={AccountingStandardOptions}
        help={{
          title: '如何选择会计准则?',
          description: '中国企业会计准则分为两套体系，适用范围由企业规模和性质决定（与纳税人类型无关）。',
          list: [
            '小企业会计准则: 符合《中小企业划型标准规定》的小型企业可选择执行（标准因行业而异，如零售业：从业人员≤50人，营业收入≤500万元）',
            '企业会计准则: 上市公司、金融机构、大中型企业必须执行，准则更复杂但信息披露更详细',
          ],
          link: standardsComparison,
        }}
      />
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

const MethodFields = (section: ProfileSection) => (
  <>
    <ProfileChoice
      section={section}
      field="depreciation_method"
      label="折旧方法"
      isOptional
      placeholder="选择折旧方法"
      options={DepreciationMethodOptions}
      help={{
        title: '如何选择折旧方法?',
        description: '折旧方法决定了固定资产价值在使用年限内的分摊方式。',
        list: [
          '平均年限法: 最常用,每年折旧额相同',
          '工作量法: 按实际使用量计提折旧',
          '双倍余额递减法: 加速折旧,前期折旧多',
          '年数总和法: 加速折旧的另一种方式',
        ],
      }}
    />
    <ProfileChoice
      section={section}
      field="cost_accounting_method"
      label="成本核算方法"
      isOptional
      placeholder="选择成本核算方法"
      options={CostMethodOptions}
    />
    <ProfileChoice
      section={section}
      field="low_value_consumables_method"
      label="低值易耗品处理方法"
      isOptional
      placeholder="选择处理方法"
      options={LowValueAmortizationOptions}
    />
  </>
)
