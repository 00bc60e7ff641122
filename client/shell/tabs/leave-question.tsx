import { type ReactNode, useRef, useState } from 'react'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { useUnsavedChanges } from './unsaved-changes.ts'

/** Render it while the question stands. */
export function LeaveQuestion({ onStay, onLeave }: { onStay: () => void; onLeave: () => void }) {
  const isLeaving = useRef(false)
  const leave = () => {
    isLeaving.current = true
    onLeave()
  }
  return (
    <ConfirmDialog
      title="未保存的更改"
      cancel="继续编辑"
      action="放弃更改"
      onConfirm={leave}
      onClose={() => isLeaving.current || onStay()}
    >
      如果不保存就离开，所有更改将丢失。
    </ConfirmDialog>
  )
}

export interface Leaving {
  /** Does at once what would drop the typed text when there is none, and asks before otherwise. */
  leave: (go: () => void) => void
  /** To be drawn anywhere in the form or dialog. */
  question: ReactNode
}

/** For whatever can be closed with typed text in it: `onOpenChange={() => leave(onClose)}`. */
export function useLeaveQuestion(isDirty: boolean): Leaving {
  useUnsavedChanges(isDirty)
  const [asked, setAsked] = useState<{ go: () => void } | null>(null)
  const stay = () => setAsked(null)
  const leave = (go: () => void) => (isDirty ? setAsked({ go }) : go())
  const question = asked && (
    <LeaveQuestion
      onStay={stay}
      onLeave={() => {
        stay()
        asked.go()
      }}
    />
  )
  return { leave, question }
}
