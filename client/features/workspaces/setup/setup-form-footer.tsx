import { ArrowLeftIcon } from '@phosphor-icons/react/ArrowLeft'
import { ArrowRightIcon } from '@phosphor-icons/react/ArrowRight'
import { Button } from '#client/ui/button.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { type EntityType, entityIdentifierLabel, requiresRegistrationNumber } from '#domain/jurisdictions/index.ts'
import { isCodeFine, isComplete, type SetupForm } from './setup-form.ts'

interface SetupFormFooterProps {
  form: SetupForm
  entityType: EntityType
  isSaving: boolean
  onBack: () => void
  onLater: () => void
  onComplete: () => void
}

export function SetupFormFooter({ form, entityType, isSaving, onBack, onLater, onComplete }: SetupFormFooterProps) {
  const { jurisdiction } = form.profile
  const isWaitingForLicence =
    requiresRegistrationNumber({ jurisdiction, entityType }) && !form.unified_social_credit_code.trim()
  const canSave = isCodeFine(form) && form.name.trim() !== ''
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
          disabled={isSaving || !isComplete(form, entityType)}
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
