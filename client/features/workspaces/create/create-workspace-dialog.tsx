/*
 * Collects the facts a new company is founded with and sends them to be created. The whole draft
 * lives in one form: the sections write to it, submit checks the name and turns the draft into a
 * request body, and a successful answer clears the form before the workspace goes to the caller.
 * Changing the jurisdiction or the entity type also rewrites the fields that depend on it, through
 * movedTo or turnedInto and then setFacts. Most of the wording comes from siteText, which holds a
 * Chinese and an English version.
 */
import { CaretDownIcon } from '@phosphor-icons/react/CaretDown'
import { type ReactNode, useState } from 'react'
import { type UseFormReturn, useForm } from 'react-hook-form'
import { showWarning } from '#client/core/errors/report.ts'
import { siteText } from '#client/core/site-text.ts'
import { siteJurisdiction } from '#client/core/sites.ts'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#client/ui/dialog.tsx'
import { SwitchField } from '#client/ui/form-fields.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { type EntityType, JurisdictionConfig } from '#domain/jurisdictions/index.ts'
import { EntityTypeOptions, entityNameLabel } from '#domain/workspaces/options.ts'
import type { Workspace } from '#domain/workspaces/record.ts'
import { CompanyForm, setFacts } from '../fields/company-form.tsx'
import { Fact } from '../fields/fact.tsx'
import { JurisdictionFields } from '../fields/jurisdiction-fields.tsx'
import { OperatingFields } from '../fields/operating-fields.tsx'
import { useCreateWorkspace } from '../workspaces.ts'
import { bodyOf, movedTo, newDraft, turnedInto, type WorkspaceDraft } from './new-workspace-draft.ts'

/**
 * The caller owns the open state. After a successful creation only onSuccess is called and not
 * onOpenChange, so the caller has to close the dialog itself.
 */
interface CreateWorkspaceDialogProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  onSuccess: (workspace: Workspace) => void
}

/**
 * A function and not a constant, because a draft is needed at the start and again after each
 * creation, and each call starts from the site's jurisdiction.
 */
const emptyDraft = () => newDraft(siteJurisdiction())

/**
 * What can never change afterwards: the first of two steps, and on the site for the United States the only one. Closed without creating, it keeps what was typed.
 */
export function CreateWorkspaceDialog({ open, onOpenChange, onSuccess }: CreateWorkspaceDialogProps) {
  // Form and details switch are held here, outside the dialog's content, which is why closing the
  // dialog doesn't lose them. The draft built on later renders is ignored, as useForm takes its
  // default values once; only reset brings in a new one.
  const form = useForm<WorkspaceDraft>({ defaultValues: emptyDraft() })
  const [showDetails, setShowDetails] = useState(false)
  const creation = useCreateWorkspace()

  const submit = form.handleSubmit((draft) => {
    // A required attribute alone accepts a name of three spaces, so the trimmed name is tested and
    // nothing is sent when it is empty.
    if (!draft.name.trim()) return showWarning(siteText('请输入工作区名称', 'Enter a workspace name'))
    const body = bodyOf(draft)
    // Only success clears the form. After a failure the draft stays as it was typed and can be
    // submitted again.
    creation.mutate(
      { body },
      {
        // The form is cleared before the caller hears of the new workspace, so the next opening
        // starts with an empty draft and the details folded away.
        onSuccess: ({ workspace }) => {
          form.reset(emptyDraft())
          setShowDetails(false)
          onSuccess(workspace)
        },
      },
    )
  })
  // While a creation is pending, requests to close are dropped, including those the dialog raises
  // itself, such as the Escape key. The cancel and submit buttons are disabled for the same time,
  // which also prevents a second submission.
  return (
    <Dialog open={open} onOpenChange={(isOpen) => !creation.isPending && onOpenChange(isOpen)}>
      <DialogContent className="max-w-2xl">
        <DialogHeader>
          <DialogTitle>{siteText('创建工作区', 'Create company workspace')}</DialogTitle>
          <DialogDescription>
            {siteText(
              '一次设定主体注册地、账簿币种和经营与结算属性。创建后可用 AI 补全企业资料，确认无误后再保存。',
              'Set your company registration details and USD ledger once.',
            )}
          </DialogDescription>
          <p className="text-muted-foreground text-sm">
            {siteText(
              '第 1 / 2 步：先确认注册地与主体。创建后进入同一智能完善表单，可用 AI 填写企业资料，核对后再保存；选填资料无需现在填写。',
              'Confirm the company jurisdiction and entity. Optional details can wait.',
            )}
          </p>
        </DialogHeader>
        <CompanyForm form={form}>
          <form onSubmit={submit} className="grid gap-5">
            <CompanySection form={form} hasDetails={showDetails} />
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
            {showDetails && <OptionalDetails form={form} />}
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
        </CompanyForm>
      </DialogContent>
    </Dialog>
  )
}

const Section = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className="grid gap-4">
    <h3 className="border-b pb-1.5 font-semibold text-body">{title}</h3>
    {children}
  </section>
)

/**
 * Looked up with the values of EntityTypeOptions, so an entity type added there needs an English
 * name here too.
 */
const englishEntityTypes = {
  enterprise: 'Company',
  individual_business: 'Individual business',
  freelancer: 'Freelancer',
}

interface SectionProps {
  form: UseFormReturn<WorkspaceDraft>
}

function CompanySection({ form, hasDetails }: SectionProps & { hasDetails: boolean }) {
  // Watched and not just read, so that a new entity type renders the section again: it decides the
  // label of the legal name and whether the company type is offered, which only an 'enterprise'
  // gets.
  const entityType = form.watch('entity_type')
  // Writes the fields that depend on a choice just made. Both callers take form.getValues() at the
  // moment of the change, so the new values are worked out from the current draft and not from the
  // one last rendered.
  const follow = (changed: Partial<WorkspaceDraft>) => setFacts(form, changed)
  // With the details folded away, what remains is the name, the jurisdiction fields and the entity
  // type, plus the company type for an enterprise. JurisdictionFields gets hasDetails too and
  // decides for itself what to hide.
  return (
    <Section title={siteText('主体与账簿', 'Company and ledger')}>
      <Fact
        name="name"
        label={siteText('工作区名称', 'Workspace name')}
        placeholder={siteText('例如：云起科技', 'For example: Cloudrise')}
        isRequired
        required
      />
      {hasDetails && (
        <Fact
          name="legal_name"
          label={siteText(entityNameLabel(entityType), 'Legal company name')}
          placeholder={siteText('填写登记证照上的完整名称', 'Exact name on the state filing')}
          maxLength={200}
          isOptional
        />
      )}
      <JurisdictionFields
        hasDetails={hasDetails}
        onMoved={(jurisdiction) => follow(movedTo(jurisdiction, form.getValues()))}
      />
      <div className="grid gap-4 sm:grid-cols-2">
        <Fact
          name="entity_type"
          label={siteText('经营主体', 'Legal entity')}
          options={EntityTypeOptions.map(({ value, label }) => ({
            value,
            label: siteText(label, englishEntityTypes[value]),
          }))}
          isRequired
          onChanged={(chosen) => follow(turnedInto(chosen as EntityType, form.getValues()))}
        />
        {entityType === 'enterprise' && <Fact name="company_type" label={siteText('主体法律形式', 'Company type')} />}
      </div>
      {hasDetails && (
        <Fact
          name="industry"
          label={siteText('行业', 'Industry')}
          placeholder={siteText('例如：多平台零售、数字服务、软件开发', 'For example: SaaS, ecommerce, consulting')}
          maxLength={200}
          isOptional
        />
      )}
    </Section>
  )
}

function OptionalDetails({ form }: SectionProps) {
  // Both values are watched together because the sections below depend on the pair, and either can
  // change while the details are open.
  const [entityType, jurisdiction] = form.watch(['entity_type', 'jurisdiction_profile.jurisdiction'])
  // The config flag decides and not a jurisdiction code. Where it is set, an enterprise sees three
  // sections and a freelancer two, since the taxpayer type is left out for freelancers; where it
  // isn't, only operations and settlement remain.
  const isMainland = JurisdictionConfig[jurisdiction].usesMainlandTaxSettings
  return (
    <>
      {isMainland && entityType !== 'freelancer' && (
        <Section title="内地税务口径">
          <Fact name="taxpayer_type" label="增值税纳税人类型" />
        </Section>
      )}
      {isMainland && (
        <Section title="功能启用">
          <SwitchField
            control={form.control}
            name="capability_profile.cross_border_enabled"
            label="跨境业务"
            hint="默认关闭。启用后在现有业务伙伴、往来、结算和资料页面中增加跨辖区上下文，不创建独立产品或进销存模块。"
          />
        </Section>
      )}
      <Section title={siteText('经营与结算属性', 'Operations and settlement')}>
        <OperatingFields />
      </Section>
    </>
  )
}
