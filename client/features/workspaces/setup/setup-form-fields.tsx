import { useController } from 'react-hook-form'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import {
  entityIdentifierLabel,
  JurisdictionConfig,
  jurisdictionOf,
  requiresCompanyType,
  requiresRegistrationNumber,
} from '#domain/jurisdictions/index.ts'
import { entityNameLabel, TaxpayerTypeOptions } from '#domain/workspaces/options.ts'
import type { Workspace } from '#domain/workspaces/record.ts'
import { AddressRegion } from '../fields/address-region.tsx'
import { BankAccount } from '../fields/bank-account.tsx'
import { CreditCode, useCodePreview } from '../fields/credit-code.tsx'
import { Fact } from '../fields/fact.tsx'
import { canSmartFill, SmartFill } from '../fields/smart-fill.tsx'

interface SectionProps {
  company: Workspace
  change: (changed: Partial<Workspace>) => void
}

export function SetupFormFields(section: SectionProps) {
  const { company, change } = section
  const config = JurisdictionConfig[jurisdictionOf(company)]
  return (
    <div className="grid gap-4">
      {canSmartFill(company) && (
        <div className="flex flex-wrap items-center justify-between gap-3 rounded-card border border-primary/30 bg-primary/5 p-3">
          <p className="text-sm">有营业执照或税务证件文字？一键自动填写</p>
          <SmartFill company={company} onApply={change} />
        </div>
      )}
      <Fact name="name" placeholder="例如：云起科技" isRequired />
      {company.entity_type === 'freelancer' ? <BookkeepingMode /> : <IdentitySection {...section} />}
      <Fact name="industry" label="所属行业（可选）" placeholder="例如：软件和信息技术服务业" />
      <Fact
        name="business_scope"
        label="经营范围（可选）"
        control="text"
        placeholder="例如：技术开发、技术咨询、技术服务"
      />
      <Fact name="legal_representative" />
      <div className="grid gap-4 sm:grid-cols-2">
        <Fact name="contact_phone" label="联系电话（可选）" placeholder="13800138000" />
        <Fact name="contact_email" label="联系邮箱（可选）" placeholder="请输入财务联系邮箱" />
      </div>
      <Fact name="invoice_bank_name" label="开户银行（可选）" placeholder="中国工商银行北京分行" />
      <BankAccount
        label="银行账号（基本户）"
        inputMode="numeric"
        placeholder="1234567890123456"
        otherwise="填写后会自动创建一个同名基本户银行账户，用于银行流水导入与对账。"
      />
      <Fact name="invoice_address" label="开票地址（可选）" placeholder={config.registeredAddressPlaceholder}>
        {config.usesMainlandTaxSettings && <AddressRegion of="invoice_address" />}
      </Fact>
      <Fact name="invoice_phone" label="开票电话（可选）" placeholder="010-12345678" />
    </div>
  )
}

const modes = [
  {
    value: 'simple',
    label: '流水账（简单）',
    description: '只记收入和支出，不需要会计知识，适合接单、副业',
  },
  {
    value: 'standard',
    label: '正式记账（小企业准则）',
    description: '完整复式记账，可生成利润表，适合有工作室、收入较稳定的创作者',
  },
] as const

function BookkeepingMode() {
  const { field } = useController({ name: 'bookkeeping_mode' })
  const chosen = field.value ?? 'standard'
  return (
    <fieldset>
      <legend className="mb-1.5 font-medium text-body">记账方式</legend>
      <div className="grid gap-2 sm:grid-cols-2">
        {modes.map(({ value, label, description }) => (
          <label
            key={value}
            className={cn(
              'grid cursor-pointer content-start gap-0.5 rounded-card border p-3 outline-2 outline-transparent outline-offset-2',
              'has-focus-visible:outline-ring',
              chosen === value ? 'border-primary bg-primary/5' : 'hover:bg-accent',
            )}
          >
            <input
              type="radio"
              name="bookkeeping-mode"
              className="sr-only"
              checked={chosen === value}
              onChange={() => field.onChange(value)}
            />
            <span className="font-medium text-body">{label}</span>
            <span className="text-muted-foreground text-sm">{description}</span>
          </label>
        ))}
      </div>
    </fieldset>
  )
}

function IdentitySection({ company, change }: SectionProps) {
  const { entity_type: entityType } = company
  const config = JurisdictionConfig[jurisdictionOf(company)]
  const example = entityType === 'individual_business' ? '例如：王芳' : '例如：杭州云起科技有限公司'
  return (
    <>
      <Fact name="legal_name" label={`${entityNameLabel(entityType)}（可选）`} placeholder={example} />
      {config.usesMainlandTaxSettings ? (
        <CodeSection company={company} change={change} />
      ) : (
        <div className="grid gap-4 sm:grid-cols-2">
          <Fact name="jurisdiction_profile.legal_identifier" placeholder={config.registrationAuthorityPlaceholder} />
          <Fact name="jurisdiction_profile.tax_identifier" placeholder="如证件未提供可留空" />
        </div>
      )}
      <Fact name="registered_address" hint="用于匹配注册地规则，并提升 AI 问答的适用性。" />
      <ClassificationSection company={company} />
    </>
  )
}

function CodeSection({ company, change }: SectionProps) {
  const { entity_type: entityType, registered_address: typed } = company
  const isRequired = requiresRegistrationNumber({ jurisdiction: jurisdictionOf(company), entityType })
  const { preview, status } = useCodePreview()
  const address = preview?.uscc_formatted_address
  return (
    <CreditCode
      label={isRequired ? entityIdentifierLabel(entityType) : `${entityIdentifierLabel(entityType)}（可选）`}
      placeholder="18 位统一社会信用代码"
      isRequired={isRequired}
      preview={preview}
      status={status}
      typeNote="（保存后到「工作区设置 → 基本信息」确认）"
    >
      <p className="text-success">格式正确</p>
      {address && address !== typed?.trim() && (
        <Button
          type="button"
          variant="outline"
          size="sm"
          className="justify-self-start"
          onClick={() => change({ registered_address: address })}
        >
          填入登记住所
        </Button>
      )}
    </CreditCode>
  )
}

const standards = [
  { value: 'small_business', label: '小企业会计准则' },
  { value: 'enterprise', label: '企业会计准则（大型企业适用）' },
]

const usualIsMarked = TaxpayerTypeOptions.map((option) =>
  option.value === 'small_scale' ? { ...option, label: `${option.label}（默认）` } : option,
)

function ClassificationSection({ company }: Pick<SectionProps, 'company'>) {
  const jurisdiction = jurisdictionOf(company)
  const isCompany = company.entity_type === 'enterprise'
  const isMainland = jurisdiction === 'CN'
  const needsCompanyType = requiresCompanyType({ jurisdiction, entityType: company.entity_type })
  return (
    <>
      {isCompany && (
        <Fact
          name="company_type"
          label={needsCompanyType ? '公司类型' : '公司类型（可选，不影响计税与申报）'}
          placeholder="请选择公司类型"
          isRequired={needsCompanyType}
        />
      )}
      {isMainland && (
        <div className="grid gap-4 sm:grid-cols-2">
          {isCompany ? (
            <>
              <Fact name="taxpayer_type" placeholder="请选择纳税人类型" isRequired />
              <Fact name="accounting_standard" placeholder="请选择适用的会计准则" options={standards} isRequired />
            </>
          ) : (
            <Fact name="taxpayer_type" label="纳税人类型（可选）" options={usualIsMarked} standard="small_scale" />
          )}
        </div>
      )}
      {isCompany && !isMainland && (
        <p className="text-muted-foreground text-sm">
          会计报告框架会依据{JurisdictionConfig[jurisdiction].label}
          主体资料在同一工作区内评估。完成基本资料后，可在“工作区设置”继续补充适用资格并确认建议框架。
        </p>
      )}
    </>
  )
}
