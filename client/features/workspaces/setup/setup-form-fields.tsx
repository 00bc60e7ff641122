import { type ReactNode, useEffect, useEffectEvent, useId } from 'react'
import { Button } from '#client/ui/button.tsx'
import { Choice } from '#client/ui/choice.tsx'
import { cn } from '#client/ui/cn.ts'
import { Field } from '#client/ui/field.tsx'
import { Input } from '#client/ui/input.tsx'
import {
  type EntityType,
  entityIdentifierLabel,
  JurisdictionConfig,
  requiresCompanyType,
  requiresRegistrationNumber,
} from '#domain/jurisdictions/index.ts'
import { withRegion } from '#domain/regions/index.ts'
import { typedUscc } from '#domain/registration/index.ts'
import { entityNameLabel, TaxpayerTypeOptions } from '#domain/workspaces/options.ts'
import { BankCardLine } from '../fields/bank-card-line.tsx'
import { CheckCharacterHint } from '../fields/check-character-hint.tsx'
import { LocationPreviewPanel } from '../fields/location-preview-panel.tsx'
import { addressPlaceholder, RegionPicker } from '../fields/region-picker.tsx'
import { createSmartFillApplier, frameworkFields } from '../fields/smart-fill.ts'
import { SmartFillDialog } from '../fields/smart-fill-dialog.tsx'
import { useBankCardPreview, useLocationPreview } from '../fields/use-previews.ts'
import { isCodeFine, type SetupForm, withSmartFill } from './setup-form.ts'

interface SectionProps {
  entityType: EntityType
  form: SetupForm
  set: (changed: Partial<SetupForm>) => void
}

interface SetupFormFieldsProps {
  workspaceId: string
  entityType: EntityType
  form: SetupForm
  setForm: (change: (form: SetupForm) => SetupForm) => void
}

export function SetupFormFields({ workspaceId, entityType, form, setForm }: SetupFormFieldsProps) {
  const { profile } = form
  const set = (changed: Partial<SetupForm>) => setForm((present) => ({ ...present, ...changed }))
  const smartFill = createSmartFillApplier({
    jurisdiction: profile.jurisdiction,
    entityType,
    existingAccountingFramework: profile.accounting_framework,
    onApply: (fields) => setForm((present) => withSmartFill(present, fields)),
  })
  const sections = { entityType, form, set }
  return (
    <div className="grid gap-4">
      {smartFill.eligible && (
        <div className="flex flex-wrap items-center justify-between gap-3 rounded-card border border-primary/30 bg-primary/5 p-3">
          <p className="text-sm">有营业执照或税务证件文字？一键自动填写</p>
          <SmartFillDialog
            workspaceId={workspaceId}
            jurisdiction={profile.jurisdiction}
            existingValues={{ ...form, accounting_framework: profile.accounting_framework }}
            protectedFields={profile.accounting_framework ? frameworkFields : []}
            onApply={smartFill.applyFields}
          />
        </div>
      )}
      <TextField label="工作区名称" field="name" placeholder="例如：云起科技" required {...sections} />
      {entityType === 'freelancer' ? <BookkeepingMode {...sections} /> : <IdentitySection {...sections} />}
      <TextField label="所属行业（可选）" field="industry" placeholder="例如：软件和信息技术服务业" {...sections} />
      <TextField
        label="经营范围（可选）"
        field="business_scope"
        placeholder="例如：技术开发、技术咨询、技术服务"
        {...sections}
      />
      <ContactSection {...sections} />
      <BankSection {...sections} />
    </div>
  )
}

type TextFieldName = {
  [Name in keyof SetupForm]: SetupForm[Name] extends string ? (Name extends 'bookkeeping_mode' ? never : Name) : never
}[keyof SetupForm]

interface TextFieldProps extends Pick<SectionProps, 'form' | 'set'> {
  label: string
  field: TextFieldName
  placeholder: string
  required?: boolean
  type?: string
  inputMode?: 'numeric'
  children?: ReactNode
}

function TextField({ label, field, placeholder, required, type, inputMode, form, set, children }: TextFieldProps) {
  const id = useId()
  return (
    <Field label={label} isRequired={required} htmlFor={id}>
      <Input
        id={id}
        type={type}
        inputMode={inputMode}
        autoComplete={inputMode && 'off'}
        placeholder={placeholder}
        value={form[field]}
        onChange={({ target }) => set({ [field]: target.value })}
      />
      {children}
    </Field>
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

const BookkeepingMode = ({ form, set }: SectionProps) => (
  <fieldset>
    <legend className="mb-1.5 font-medium text-body">记账方式</legend>
    <div className="grid gap-2 sm:grid-cols-2">
      {modes.map(({ value, label, description }) => (
        <label
          key={value}
          className={cn(
            'grid cursor-pointer content-start gap-0.5 rounded-card border p-3 outline-2 outline-transparent outline-offset-2',
            'has-focus-visible:outline-ring',
            form.bookkeeping_mode === value ? 'border-primary bg-primary/5' : 'hover:bg-accent',
          )}
        >
          <input
            type="radio"
            name="bookkeeping-mode"
            className="sr-only"
            checked={form.bookkeeping_mode === value}
            onChange={() => set({ bookkeeping_mode: value })}
          />
          <span className="font-medium text-body">{label}</span>
          <span className="text-muted-foreground text-sm">{description}</span>
        </label>
      ))}
    </div>
  </fieldset>
)

function IdentitySection(props: SectionProps) {
  const { entityType, form } = props
  const config = JurisdictionConfig[form.profile.jurisdiction]
  const isMainland = config.usesMainlandTaxSettings
  return (
    <>
      <TextField
        label={`${entityNameLabel(entityType)}（可选）`}
        field="legal_name"
        placeholder={entityType === 'individual_business' ? '例如：王芳' : '例如：杭州云起科技有限公司'}
        {...props}
      />
      {isMainland ? (
        <CreditCodeField {...props} />
      ) : (
        <div className="grid gap-4 sm:grid-cols-2">
          <TextField
            label={config.legalIdentifierLabel}
            field="legal_identifier"
            placeholder={config.registrationAuthorityPlaceholder}
            {...props}
          />
          <TextField
            label={config.taxIdentifierLabel}
            field="tax_identifier"
            placeholder="如证件未提供可留空"
            {...props}
          />
        </div>
      )}
      <TextField
        label={config.registeredAddressLabel}
        field="registered_address"
        placeholder={config.registeredAddressPlaceholder}
        {...props}
      >
        <p className="text-muted-foreground text-xs">用于匹配注册地规则，并提升 AI 问答的适用性。</p>
      </TextField>
      <ClassificationSection {...props} />
    </>
  )
}

function CreditCodeField({ entityType, form, set }: SectionProps) {
  const id = useId()
  const { jurisdiction } = form.profile
  const typed = form.unified_social_credit_code
  const code = typed.trim()
  const isRequired = requiresRegistrationNumber({ jurisdiction, entityType })
  const { preview, status } = useLocationPreview({
    unifiedSocialCreditCode: typed,
    registeredAddress: form.registered_address,
    jurisdiction,
  })
  const address = preview?.uscc_formatted_address
  return (
    <Field
      label={isRequired ? entityIdentifierLabel(entityType) : `${entityIdentifierLabel(entityType)}（可选）`}
      isRequired={isRequired}
      htmlFor={id}
    >
      <Input
        id={id}
        autoCapitalize="characters"
        autoComplete="off"
        spellCheck={false}
        placeholder="18 位统一社会信用代码"
        aria-invalid={!isCodeFine(form)}
        className="font-mono placeholder:font-sans"
        value={typed}
        onChange={({ target }) => set({ unified_social_credit_code: typedUscc(target.value) })}
      />
      {!isCodeFine(form) && <p className="text-destructive text-xs">格式不正确，应为 18 位含大写字母和数字的混合码</p>}
      <CheckCharacterHint code={code} />
      {isCodeFine(form) && code.length === 18 && status === 'idle' && preview?.valid && (
        <p className="text-success text-xs">格式正确</p>
      )}
      {code.length === 18 && (
        <LocationPreviewPanel preview={preview} status={status} typeNote="（保存后到「工作区设置 → 基本信息」确认）">
          {address && address !== form.registered_address.trim() && (
            <Button
              type="button"
              variant="outline"
              size="sm"
              className="justify-self-start"
              onClick={() => set({ registered_address: address })}
            >
              填入登记住所
            </Button>
          )}
        </LocationPreviewPanel>
      )}
    </Field>
  )
}

const standards = [
  { value: 'small_business', label: '小企业会计准则' },
  { value: 'enterprise', label: '企业会计准则（大型企业适用）' },
] as const

function ClassificationSection({ entityType, form, set }: SectionProps) {
  const id = useId()
  const { jurisdiction } = form.profile
  const { companyTypeOptions, label } = JurisdictionConfig[jurisdiction]
  const isCompany = entityType === 'enterprise'
  const isMainland = jurisdiction === 'CN'
  const needsCompanyType = requiresCompanyType({ jurisdiction, entityType })
  return (
    <>
      {isCompany && (
        <Field
          label={needsCompanyType ? '公司类型' : '公司类型（可选，不影响计税与申报）'}
          isRequired={needsCompanyType}
          htmlFor={`${id}company`}
        >
          <Choice
            id={`${id}company`}
            placeholder="请选择公司类型"
            value={form.company_type}
            options={companyTypeOptions}
            onChange={(company_type) => set({ company_type })}
          />
        </Field>
      )}
      {isMainland && (
        <div className="grid gap-4 sm:grid-cols-2">
          <Field
            label={isCompany ? '纳税人类型' : '纳税人类型（可选）'}
            isRequired={isCompany}
            htmlFor={`${id}taxpayer`}
          >
            <Choice
              id={`${id}taxpayer`}
              placeholder="请选择纳税人类型"
              value={form.taxpayer_type ?? (isCompany ? null : 'small_scale')}
              options={TaxpayerTypeOptions.map((option) =>
                isCompany || option.value !== 'small_scale' ? option : { ...option, label: `${option.label}（默认）` },
              )}
              onChange={(taxpayer_type) => set({ taxpayer_type })}
            />
          </Field>
          {isCompany && (
            <Field label="会计准则" isRequired htmlFor={`${id}standard`}>
              <Choice
                id={`${id}standard`}
                placeholder="请选择适用的会计准则"
                value={form.accounting_standard}
                options={standards}
                onChange={(accounting_standard) => set({ accounting_standard })}
              />
            </Field>
          )}
        </div>
      )}
      {isCompany && !isMainland && (
        <p className="text-muted-foreground text-sm">
          会计报告框架会依据{label}
          主体资料在同一工作区内评估。完成基本资料后，可在“工作区设置”继续补充适用资格并确认建议框架。
        </p>
      )}
    </>
  )
}

function ContactSection(props: SectionProps) {
  const config = JurisdictionConfig[props.form.profile.jurisdiction]
  return (
    <>
      <TextField
        label={config.legalRepresentativeLabel}
        field="legal_representative"
        placeholder={config.legalRepresentativePlaceholder}
        {...props}
      />
      <div className="grid gap-4 sm:grid-cols-2">
        <TextField label="联系电话（可选）" field="contact_phone" placeholder="13800138000" {...props} />
        <TextField
          label="联系邮箱（可选）"
          field="contact_email"
          type="email"
          placeholder="请输入财务联系邮箱"
          {...props}
        />
      </div>
    </>
  )
}

function BankSection(props: SectionProps) {
  const { form, set } = props
  const { invoice_bank_account: account, invoice_bank_name: bankName, profile } = form
  const { preview, status } = useBankCardPreview(account, account.trim().length >= 6)
  const detected = preview?.bank_name
  const fillBankName = useEffectEvent(() => {
    if (detected && !bankName.trim()) set({ invoice_bank_name: detected })
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: only another bank is a reason to fill the name again
  useEffect(() => fillBankName(), [detected])

  const { registeredAddressPlaceholder, usesMainlandTaxSettings } = JurisdictionConfig[profile.jurisdiction]
  return (
    <>
      <TextField label="开户银行（可选）" field="invoice_bank_name" placeholder="中国工商银行北京分行" {...props} />
      <TextField
        label="银行账号（基本户）"
        field="invoice_bank_account"
        inputMode="numeric"
        placeholder="1234567890123456"
        {...props}
      >
        <BankCardLine
          account={account}
          preview={preview}
          status={status}
          otherwise="填写后会自动创建一个同名基本户银行账户，用于银行流水导入与对账。"
        />
      </TextField>
      <TextField label="开票地址（可选）" field="invoice_address" placeholder={registeredAddressPlaceholder} {...props}>
        {usesMainlandTaxSettings && (
          <RegionPicker
            placeholder={addressPlaceholder}
            onChange={({ path = '' }) => set({ invoice_address: withRegion(form.invoice_address, path) })}
          />
        )}
      </TextField>
      <TextField label="开票电话（可选）" field="invoice_phone" placeholder="010-12345678" {...props} />
    </>
  )
}
