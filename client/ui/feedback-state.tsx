import type { ReactNode } from 'react'

/** What empty and failed blocks have in common. */
export const column =
  'flex flex-col items-center gap-feedback-state px-feedback-state-x py-feedback-state-y text-center'
export const iconBox = 'flex size-feedback-state-icon-box items-center justify-center rounded-full'
export const actionsRow = 'flex flex-wrap justify-center gap-feedback-state-actions'

export function FeedbackCopy({ title, text }: { title: string; text?: ReactNode }) {
  return (
    <div data-slot="feedback-state-copy" className="grid max-w-feedback-state-copy gap-1">
      <h3 className="font-semibold text-base">{title}</h3>
      {text && <p className="text-balance text-muted-foreground text-sm">{text}</p>}
    </div>
  )
}
