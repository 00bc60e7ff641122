import { CaretDownIcon } from '@phosphor-icons/react/CaretDown'
import { type FormEvent, type ReactNode, useId, useState } from 'react'
import { showWarning } from '#client/core/errors/report.ts'
import { siteText } from '#client/core/site-text.ts'
import { isUsSite } from '#client/core/sites.ts'
import { Button } from '#client/ui/button.tsx'
import { Choice } from '#client/ui/choice.tsx'
import { cn } from '#client/ui/cn.ts'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#client/ui/dialog.tsx'
import { Field } from '#client/ui/field.tsx'
import { Input } from '#client/ui/input.tsx'
import { Label } from '#client/ui/label.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { Switch } from '#client/ui/switch.tsx'
import { JurisdictionConfig } from '#domain/jurisdictions/index.ts'
import { EntityTypeOptions, entityNameLabel, TaxpayerTypeOptions } from '#domain/workspaces/options.ts'
import type { Workspace } from '#domain/workspaces/record.ts'
import { useCreateWorkspace } from '../workspaces.ts'
import { JurisdictionProfileSection } from './jurisdiction-profile-section.tsx'
import {
  bodyOf,
  newDraft,
  type WorkspaceDraft,
  withEntityType,
  withJurisdictionProfile,
} from './new-workspace-draft.ts'
import { OperatingProfileSection } from './operating-profile-section.tsx'

interface CreateWorkspaceDialogProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  onSuccess: (workspace: Workspace) => void
}

const emptyDraft = () => newDraft(isUsSite() ? 'US' : 'CN')

/** First of two steps: what can never change afterwards. Closed without creating, it keeps what was typed. */
export function CreateWorkspaceDialog({ open, onOpenChange, onSuccess }: CreateWorkspaceDialogProps) {
  const [draft, setDraft] = useState(emptyDraft)
  const [showDetails, setShowDetails] = useState(false)
  const creation = useCreateWorkspace()

  const submit = (event: FormEvent) => {
    event.preventDefault()
    if (!draft.name.trim()) return showWarning(siteText('请输入工作区名称', 'Enter a workspace name'))
    creation.mutate(bodyOf(draft), {
      onSuccess: (workspace) => {
        setDraft(emptyDraft())
        setShowDetails(false)
        onSuccess(workspace)
      },
    })
  }
  return (
    <Dialog open={open} onOpenChange={(isOpen) => !creation.isPending && onOpenChange(isOpen)}>
      <DialogContent className="max-w-2xl">
        <DialogHeader>
          <DialogTitle>{siteText('创建工作区', 'Create company workspace')}</DialogTitle>
          <DialogDescription>
            {siteText(
              '一次设定主体注册地、账簿币种和经营与结算属性。创建后可用 AI 补全企业资料，确认无误后再保存。',
              'Set your company registration details and USD ledger once. After creation, you can use AI to fill the remaining company profile and review it before saving.',
            )}
          </DialogDescription>
          <p className="text-muted-foreground text-sm">
            {siteText(
              '第 1 / 2 步：先确认注册地与主体。创建后进入同一智能完善表单，可用 AI 填写企业资料，核对后再保存；选填资料无需现在填写。',
              'Step 1 of 2: confirm the company jurisdiction and entity. After creation, use AI to fill the remaining details, review them and save. Optional details can wait.',
            )}
          </p>
        </DialogHeader>
        <form onSubmit={submit} className="grid gap-5">
          <CompanySection draft={draft} setDraft={setDraft} showDetails={showDetails} />
          <Button
            type="button"
            variant="outline"
            className="h-auto min-h-button-default w-full whitespace-normal py-1.5"
            aria-expanded={showDetails}
            onClick={() => setShowDetails(!showDetails)}
          >
            {showDetails
              ? siteText('收起选填资料', 'Hide optional details')
              : siteText(
                  '补充登记、会计与经营资料（可稍后填写）',
                  'Add registration, accounting and operating details (optional)',
                )}
            <CaretDownIcon aria-hidden className={cn('transition-transform', showDetails && 'rotate-180')} />
          </Button>
          {showDetails && <OptionalDetails draft={draft} setDraft={setDraft} />}
          <DialogFooter>
            <Button type="button" variant="outline" disabled={creation.isPending} onClick={() => onOpenChange(false)}>
              {siteText('取消', 'Cancel')}
            </Button>
            <Button type="submit" disabled={creation.isPending}>
              {creation.isPending && <LoadingIndicator label={siteText('正在创建', 'Creating')} />}
              {siteText('创建并进入工作区', 'Create and enter workspace')}
            </Button>
          </DialogFooter>
        </form>
      </DialogContent>
    </Dialog>
  )
}

interface DraftProps {
  draft: WorkspaceDraft
  setDraft: (draft: WorkspaceDraft) => void
}

const Section = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className="grid gap-4">
    <h3 className="border-b pb-1.5 font-semibold text-body">{title}</h3>
    {children}
  </section>
)

const englishEntityTypes = {
  enterprise: 'Company',
  individual_business: 'Individual business',
  freelancer: 'Freelancer',
}

function CompanySection({ draft, setDraft, showDetails }: DraftProps & { showDetails: boolean }) {
  const id = useId()
  const { entityType, jurisdictionProfile } = draft
  const { companyTypeOptions } = JurisdictionConfig[jurisdictionProfile.jurisdiction]
  return (
    <Section title={siteText('主体与账簿', 'Company and ledger')}>
      <Field label={siteText('工作区名称', 'Workspace name')} isRequired htmlFor={`${id}name`}>
        <Input
          id={`${id}name`}
          required
          maxLength={100}
          placeholder={siteText('例如：云起科技', 'For example: Cloudrise')}
          value={draft.name}
          onChange={({ target }) => setDraft({ ...draft, name: target.value })}
        />
      </Field>
      {showDetails && (
        <Field
          label={siteText(entityNameLabel(entityType), 'Legal company name')}
          isOptional
          htmlFor={`${id}legal-name`}
        >
          <Input
            id={`${id}legal-name`}
            maxLength={200}
            placeholder={siteText('填写登记证照上的完整名称', 'Exact name on the state filing')}
            value={draft.legalName}
            onChange={({ target }) => setDraft({ ...draft, legalName: target.value })}
          />
        </Field>
      )}
      <JurisdictionProfileSection
        value={jurisdictionProfile}
        showOptionalDetails={showDetails}
        onChange={(profile) => setDraft(withJurisdictionProfile(draft, profile))}
      />
      <div className="grid gap-4 sm:grid-cols-2">
        <Field label={siteText('经营主体', 'Legal entity')} isRequired htmlFor={`${id}entity`}>
          <Choice
            id={`${id}entity`}
            value={entityType}
            options={EntityTypeOptions.map(({ value, label }) => ({
              value,
              label: siteText(label, englishEntityTypes[value]),
            }))}
            onChange={(chosen) => setDraft(withEntityType(draft, chosen))}
          />
        </Field>
        {entityType === 'enterprise' && (
          <Field label={siteText('主体法律形式', 'Company type')} htmlFor={`${id}company-type`}>
            <Choice
              id={`${id}company-type`}
              value={draft.companyType}
              options={companyTypeOptions}
              onChange={(companyType) => setDraft({ ...draft, companyType })}
            />
          </Field>
        )}
      </div>
      {showDetails && (
        <Field label={siteText('行业', 'Industry')} isOptional htmlFor={`${id}industry`}>
          <Input
            id={`${id}industry`}
            maxLength={200}
            placeholder={siteText('例如：多平台零售、数字服务、软件开发', 'For example: SaaS, ecommerce, consulting')}
            value={draft.industry}
            onChange={({ target }) => setDraft({ ...draft, industry: target.value })}
          />
        </Field>
      )}
    </Section>
  )
}

function OptionalDetails({ draft, setDraft }: DraftProps) {
  const id = useId()
  const isMainland = JurisdictionConfig[draft.jurisdictionProfile.jurisdiction].usesMainlandTaxSettings
  return (
    <>
      {isMainland && draft.entityType !== 'freelancer' && (
        <Section title="内地税务口径">
          <Field label="增值税纳税人类型" htmlFor={`${id}taxpayer`}>
            <Choice
              id={`${id}taxpayer`}
              value={draft.taxpayerType}
              options={TaxpayerTypeOptions}
              onChange={(taxpayerType) => setDraft({ ...draft, taxpayerType })}
            />
          </Field>
        </Section>
      )}
      {isMainland && (
        <Section title="功能启用">
          <div className="flex items-start justify-between gap-4">
            <div>
              <Label htmlFor={`${id}cross-border`}>跨境业务</Label>
              <p className="text-muted-foreground text-sm">
                默认关闭。启用后在现有业务伙伴、往来、结算和资料页面中增加跨辖区上下文，不创建独立产品或进销存模块。
              </p>
            </div>
            <Switch
              id={`${id}cross-border`}
              checked={draft.crossBorder}
              onCheckedChange={(crossBorder) => setDraft({ ...draft, crossBorder })}
            />
          </div>
        </Section>
      )}
      <Section title={siteText('经营与结算属性', 'Operations and settlement')}>
        <OperatingProfileSection
          value={draft.operatingProfile}
          onChange={(operatingProfile) => setDraft({ ...draft, operatingProfile })}
        />
      </Section>
    </>
  )
}
