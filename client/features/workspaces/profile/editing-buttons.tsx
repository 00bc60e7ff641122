import { FloppyDiskIcon } from '@phosphor-icons/react/FloppyDisk'
import type { ReactNode } from 'react'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { Button } from '#client/ui/button.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'

interface EditingButtonsProps {
  isPending: boolean
  cancel: () => void
  save: () => void
  /** Asked before typed text is dropped. */
  question: ReactNode
}

/** The two ways out of the edit mode. */
export function EditingButtons({ isPending, cancel, save, question }: EditingButtonsProps) {
  const { canManageSettings } = usePermissions()
  return (
    <>
      <Button type="button" variant="outline" disabled={isPending} onClick={cancel} className="max-md:flex-1">
        取消
      </Button>
      <Button type="button" disabled={isPending || !canManageSettings} onClick={save} className="max-md:flex-[1.4]">
        {isPending ? <LoadingIndicator label="正在保存" /> : <FloppyDiskIcon aria-hidden />}
        保存
      </Button>
      {question}
    </>
  )
}
