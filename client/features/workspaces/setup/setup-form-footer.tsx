import { ArrowLeftIcon } from '@phosphor-icons/react/ArrowLeft'
import { ArrowRightIcon } from '@phosphor-icons/react/ArrowRight'
import { Button } from '#client/ui/button.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { entityIdentifierLabel, jurisdictionOf, requiresRegistrationNumber } from '#domain/jurisdictions/index.ts'
import type { Workspace } from '#domain/workspaces/record.ts'
import { isCodeFine, isComplete } from './setup-form.ts'

interface SetupFormFooterProps {
  company: Workspace
  isSaving: boolean
  onBack: () => void
  onLater: () => void
  onComplete: () => void
}

export function SetupFormFooter({ company, isSaving, onBack, onLater, onComplete }: SetupFormFooterProps) {
  const { entity_type: entityType } = company
  const isWaitingForLicence =
    requiresRegistrationNumber({ jurisdiction: jurisdictionOf(company), entityType }) &&
    !company.unified_social_credit_code
  const canSave = isCodeFine(company) && company.name.trim() !== ''
  return (
    <>
      {isWaitingForLicence && (
        <p className="text-muted-foreground text-sm">
          营业执照还没下来？点「稍后填写」先保存已填的内容，拿到{entityIdentifierLabel(entityType)}
          后在「工作区设置 → 基本信息」补齐。
        </p>
      )}
      <div className="sticky -bottom-overlay z-10 -mx-overlay -mb-overlay grid grid-cols-2 gap-2 border-t bg-popover px-overlay pt-3 pb-overlay sm:flex sm:items-center">
        <Button type="button" variant="outline" disabled={isSaving} onClick={onBack} className="sm:mr-auto">
          <ArrowLeftIcon aria-hidden />
          重新选择
        </Button>
        <Button type="button" variant="ghost" disabled={isSaving || !canSave} onClick={onLater}>
          稍后填写
        </Button>
        <Button
          type="button"
          className="order-first col-span-2 sm:order-none"
          disabled={isSaving || !isComplete(company)}
          onClick={onComplete}
        >
          {isSaving && <LoadingIndicator label="正在保存" />}
          {isSaving ? '保存中...' : '完成设置，开始使用'}
          {!isSaving && <ArrowRightIcon aria-hidden />}
        </Button>
      </div>
    </>
  )
}
