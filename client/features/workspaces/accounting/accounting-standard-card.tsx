/*
 * Shows a company's accounting standard or reporting framework together with its bookkeeping
 * methods. The jurisdiction of the shown profile decides which form the card takes: an editable
 * standard for 'CN', a read-only framework elsewhere. Fields built on Fact are tied to the profile
 * by name alone, and WorkspaceAccountingTab supplies the CompanyForm around them. The VAT selector
 * and the methods that follow a newly chosen standard go through the section's change instead.
 */
import { Link } from 'react-router'
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '#client/ui/card.tsx'
import { Field } from '#client/ui/field.tsx'
import { Input } from '#client/ui/input.tsx'
import { frameworkLabel, JurisdictionConfig, jurisdictionOf } from '#domain/jurisdictions/index.ts'
import { type AccountingStandard, MethodDefaultsByStandard } from '#domain/workspaces/options.ts'
import { standardsComparison } from '../fields/company-facts.ts'
import { Fact } from '../fields/fact.tsx'
import { DefaultVatRateSelector } from '../profile/default-vat-rate-selector.tsx'
import type { ProfileSection } from '../profile/use-profile-editing.ts'

export function AccountingStandardCard(section: ProfileSection) {
  const { shown, isLocked, change } = section
  const jurisdiction = jurisdictionOf(shown)
  // Two separate switches shape the card. The comparison with 'CN' picks the description and the
  // standard or framework field, while the VAT selector depends on the usesMainlandTaxSettings
  // flag in the jurisdiction's config.
  const config = JurisdictionConfig[jurisdiction]
  return (
    <Card>
      <CardHeader>
        <CardTitle>会计准则与核算方法</CardTitle>
        <CardDescription>
          {jurisdiction === 'CN'
            ? '配置企业会计准则和核算方法，用于账务处理与申报准备'
            : `按${config.label}工作区资料配置报告框架和核算方法`}
        </CardDescription>
      </CardHeader>
      <CardContent className="grid gap-4 sm:grid-cols-2">
        {jurisdiction === 'CN' ? <StandardField {...section} /> : <FrameworkField {...section} />}
        <Fact name="jurisdiction_profile.functional_currency" label="本位币（由注册地锁定）" isRequired isFixed />
        {config.usesMainlandTaxSettings && (
          <DefaultVatRateSelector
            value={shown.default_vat_rate}
            taxpayerType={shown.taxpayer_type ?? 'small_scale'}
            disabled={isLocked}
            onChange={(default_vat_rate) => change({ default_vat_rate })}
          />
        )}
        <MethodFields />
      </CardContent>
    </Card>
  )
}

/** A new standard brings its usual methods where none was chosen yet. */
function StandardField({ shown, change }: ProfileSection) {
  // Runs after a standard has been picked. A method counts as not chosen when it is null,
  // undefined or an empty string, because || falls through on all three. With a depreciation
  // method set and the other two empty, the change carries the old depreciation method and two
  // defaults.
  const follow = (standard: AccountingStandard) => {
    // The standard must be a key of this table: the caller only casts the chosen text, and a cast
    // checks nothing at run time.
    const usual = MethodDefaultsByStandard[standard]
    // The standard itself isn't part of this change; the Fact named accounting_standard takes care
    // of its own value.
    change({
      depreciation_method: shown.depreciation_method || usual.depreciation_method,
      cost_accounting_method: shown.cost_accounting_method || usual.cost_accounting_method,
      low_value_consumables_method: shown.low_value_consumables_method || usual.low_value_consumables_method,
    })
  }
  return (
    <Fact
      name="accounting_standard"
      isRequired
      placeholder="请选择会计准则"
      help={{
        title: '如何选择会计准则?',
        description: '中国企业会计准则分为两套体系,适用范围不同。',
        list: [
          '小企业会计准则: 年营业收入<3000万元,从业人员<100人的小微企业',
          '企业会计准则: 上市公司、大中型企业必须执行,准则更复杂但信息披露更详细',
        ],
        link: standardsComparison,
      }}
      onChanged={(chosen) => follow(chosen as AccountingStandard)}
    />
  )
}

function FrameworkField({ shown }: ProfileSection) {
  // The framework can't be edited here, so the input is both read-only and disabled, and the link
  // leads to the general settings. When frameworkLabel finds no label, the field reads 待确认 rather
  // than staying blank.
  const { jurisdiction, accounting_framework: framework } = shown.jurisdiction_profile
  return (
    <Field label="会计报告框架" isRequired htmlFor="accounting-framework">
      <Input id="accounting-framework" readOnly disabled value={frameworkLabel(jurisdiction, framework) ?? '待确认'} />
      <Link
        to="/settings/workspace/general"
        className="focus-ring justify-self-start text-primary text-sm hover:underline"
      >
        在基本信息中更新
      </Link>
    </Field>
  )
}

/**
 * Takes no props, since each Fact finds its value by name. The defaults named in the placeholders
 * are only display text and store nothing; in this card, default methods are written by
 * StandardField when a standard is picked.
 */
const MethodFields = () => (
  <>
    <Fact
      name="depreciation_method"
      placeholder="平均年限法（默认）"
      help={{
        title: '折旧方法说明',
        description: '固定资产折旧方法影响成本核算和税务申报。小企业通常使用平均年限法。',
        list: [
          '平均年限法: 最常用,每年折旧额相同(小企业默认)',
          '工作量法: 按实际使用量计算折旧',
          '双倍余额递减法: 前期折旧多,后期折旧少',
          '年数总和法: 加速折旧方法之一',
        ],
      }}
    />
    <Fact
      name="cost_accounting_method"
      placeholder="实际成本法（默认）"
      help={{
        title: '成本核算方法说明',
        description: '存货成本核算方法影响成本计算和利润核算。小企业通常使用实际成本法。',
        list: [
          '实际成本法: 按实际发生成本入账(小企业默认,最简单)',
          '估计成本法: 先按估计成本入账,月末调整为实际成本',
          '标准成本法: 按预定标准成本入账,分析差异',
        ],
      }}
    />
    <Fact
      name="low_value_consumables_method"
      label="低值易耗品摊销方法"
      placeholder="一次摊销（默认）"
      help={{
        title: '低值易耗品摊销方法说明',
        description: '低值易耗品是指单位价值较低、使用期限较短的物品。小企业通常一次摊销最简单。',
        list: [
          '一次摊销: 领用时一次性计入成本,最简单(小企业默认)',
          '分次摊销: 按使用次数分期摊销',
          '五五摊销: 领用时摊销50%,报废时摊销剩余50%',
        ],
      }}
    />
  </>
)
