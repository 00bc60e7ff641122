import { BuildingsIcon } from '@phosphor-icons/react/Buildings'
import { StorefrontIcon } from '@phosphor-icons/react/Storefront'
import { UserIcon } from '@phosphor-icons/react/User'
import { useState } from 'react'
import { type ResolverResult, useForm } from 'react-hook-form'
import { useNavigate } from 'react-router'
import { useUpdateWorkspace } from '#client/core/workspace-changes/update-workspace.ts'
import { useLeaveQuestion } from '#client/shell/tabs/leave-question.tsx'
import { Button } from '#client/ui/button.tsx'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#client/ui/dialog.tsx'
import type { EntityType } from '#domain/jurisdictions/index.ts'
import { EntityTypeOptions, normalizeEntityType } from '#domain/workspaces/options.ts'
import { buildWorkspacePatch } from '#domain/workspaces/profile-changes.ts'
import type { Workspace } from '#domain/workspaces/record.ts'
import { CompanyForm, setFacts } from '../fields/company-form.tsx'
import { deferSetup } from './deferral.ts'
import { isCodeFine, setupChanges, setupStart } from './setup-form.ts'
import { SetupFormFields } from './setup-form-fields.tsx'
import { SetupFormFooter } from './setup-form-footer.tsx'

interface WorkspaceSetupWizardProps {
  workspace: Workspace
  onComplete: () => void
  /** On every dismissal, also after a successful “稍后填写”. */
  onSkip: () => void
  initialEntityType?: EntityType | undefined
  suppressSkipNavigation?: boolean
}

const checkCode = (company: Workspace): ResolverResult<Workspace> =>
  isCodeFine(company)
    ? { values: company, errors: {} }
    : {
        values: {},
        errors: {
          unified_social_credit_code: {
            type: 'pattern',
            message: '格式不正确，应为 18 位含大写字母和数字的混合码',
          },
        },
      }

/** Completes a company's profile: first what kind of business it is, then the fields that this kind needs. */
export function WorkspaceSetupWizard({
  workspace,
  onComplete,
  onSkip,
  initialEntityType,
  suppressSkipNavigation = false,
}: WorkspaceSetupWizardProps) {
  const [filledFrom] = useState(workspace)
  const [start] = useState(() => setupStart(workspace))
  const form = useForm<Workspace>({
    defaultValues: { ...start, entity_type: initialEntityType ?? null },
    resolver: checkCode,
    mode: 'onChange',
  })
  const company = form.watch()
  const entityType = normalizeEntityType(company.entity_type)
  const navigate = useNavigate()

  const dismiss = () => {
    deferSetup(workspace.id)
    onSkip()
    if (!suppressSkipNavigation) void navigate('/settings/workspace/general')
  }
  const completing = useUpdateWorkspace({
    workspaceId: workspace.id,
    successMessage: '工作区信息已完善，现在可以使用所有功能了',
    onSaved: onComplete,
  })
  const partial = useUpdateWorkspace({
    workspaceId: workspace.id,
    successMessage: '已保存填写的内容，缺的信息会在页面顶部提示，随时可在工作区设置补齐',
    onSaved: dismiss,
  })
  const isSaving = completing.isPending || partial.isPending
  const typed = buildWorkspacePatch({ ...start, entity_type: entityType }, company)
  const { leave, question } = useLeaveQuestion(entityType !== null && Object.keys(typed).length > 0)

  return (
    <Dialog open onOpenChange={(open) => !open && !isSaving && leave(dismiss)}>
      {entityType ? (
        <DialogContent className="max-w-2xl">
          <SetupHeader entityType={entityType} />
          <CompanyForm form={form}>
            <SetupFormFields company={company} change={(changed) => setFacts(form, changed)} />
          </CompanyForm>
          <SetupFormFooter
            company={company}
            isSaving={isSaving}
            onBack={() => form.setValue('entity_type', null)}
            onLater={() => partial.mutate(setupChanges(filledFrom, company))}
            onComplete={() =>
              completing.mutate({ ...setupChanges(filledFrom, company), settings: { setup_completed: true } })
            }
          />
        </DialogContent>
      ) : (
        <EntityTypeChooser onChoose={(type) => form.setValue('entity_type', type)} onLater={dismiss} />
      )}
      {question}
    </Dialog>
  )
}

const words = { enterprise: '企业', individual_business: '个体工商户', freelancer: '超级个体' } as const

const SetupHeader = ({ entityType }: { entityType: EntityType }) => (
  <DialogHeader>
    <DialogTitle>完善{words[entityType]}信息</DialogTitle>
    <DialogDescription>
      {entityType === 'freelancer' ? (
        '填写以下信息帮助 AI 更好地辅助你的收支管理。所有字段均为可选。'
      ) : (
        <>
          以下信息用于 AI 智能记账、税务计算和财务报表生成，请据实填写。 标有{' '}
          <span className="text-destructive">*</span> 的项在「完成设置」前必填；执照还没下来可以先「稍后填写」。
        </>
      )}
    </DialogDescription>
  </DialogHeader>
)

const icons = { enterprise: BuildingsIcon, individual_business: StorefrontIcon, freelancer: UserIcon }

const EntityTypeChooser = ({ onChoose, onLater }: { onChoose: (type: EntityType) => void; onLater: () => void }) => (
  <DialogContent>
    <DialogHeader>
      <DialogTitle>你是哪种经营主体？</DialogTitle>
      <DialogDescription>
        根据你的身份，我们会显示对应的必填信息，也会为你预设合适的会计准则和税务参数。
      </DialogDescription>
    </DialogHeader>
    <div className="grid gap-2">
      {EntityTypeOptions.map(({ value, label, description }) => {
        const EntityIcon = icons[value]
        return (
          <button
            key={value}
            type="button"
            onClick={() => onChoose(value)}
            className="focus-ring flex items-center gap-3 rounded-card border p-3 text-left hover:border-primary/50 hover:bg-accent"
          >
            <EntityIcon aria-hidden weight="duotone" className="size-7 shrink-0 text-primary" />
            <span className="grid">
              <span className="font-medium text-body">{label}</span>
              <span className="text-muted-foreground text-sm">{description}</span>
            </span>
          </button>
        )
      })}
    </div>
    <DialogFooter>
      <Button type="button" variant="ghost" onClick={onLater}>
        稍后再说
      </Button>
    </DialogFooter>
  </DialogContent>
)
