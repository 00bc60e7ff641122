import type { ReactNode } from 'react'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { Dialog, DialogContent, DialogHeader, DialogTitle } from '#client/ui/dialog.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { Desk } from '#client/ui/paper.tsx'
import { MainlandLawNote } from './mainland-law-note.tsx'

interface WizardFrameProps {
  steps: ReactNode
  /** The way back, and the button that goes on. */
  buttons: ReactNode
  title: string
  note?: ReactNode
  /** What can be done with the paper. */
  actions?: ReactNode
  children: ReactNode
}

/** Questions at the left, the paper that they fill at the right; on narrow pages below each other. */
export const WizardFrame = ({ steps, buttons, title, note, actions, children }: WizardFrameProps) => (
  <div className="@container grid grid-cols-1 gap-3">
    <MainlandLawNote about="papers" />
    <div className="grid items-start gap-3 @4xl:grid-cols-[26rem_minmax(0,1fr)]">
      <Card className="overflow-visible [&_:is(input,button)]:scroll-mb-20">
        {steps}
        <div
          data-slot="wizard-buttons"
          className="sticky bottom-0 z-10 flex justify-between gap-2 rounded-b-card border-t bg-card p-2"
        >
          {buttons}
        </div>
      </Card>
      <Card className="flex flex-col @4xl:sticky @4xl:top-4 @4xl:max-h-[calc(100dvh-var(--around-wizard,10.25rem))]">
        <CardBar title={title} note={note}>
          {actions}
        </CardBar>
        <Desk>{children}</Desk>
      </Card>
    </div>
  </div>
)

interface WizardButtonsProps {
  back: string
  next: string
  isBusy: boolean
  /** Whether there is anything to go on with. */
  isReady?: boolean
  onBack: () => void
  onNext: () => void
}

export const WizardButtons = ({ back, next, isBusy, isReady = true, onBack, onNext }: WizardButtonsProps) => (
  <>
    <Button type="button" variant="outline" disabled={isBusy} onClick={onBack}>
      {back}
    </Button>
    <Button type="button" disabled={!isReady || isBusy} onClick={onNext}>
      {isBusy && <LoadingIndicator label="正在处理" />}
      {next}
    </Button>
  </>
)

export interface WizardPlace {
  /** Where the wizard opens over a page instead of being part of one. */
  dialogTitle?: string | undefined
  onClose: () => void
}

/** Stands in a page, or in a dialog that asks before it drops what was typed. */
export const WizardRoom = ({ dialogTitle, onClose, children }: WizardPlace & { children: ReactNode }) =>
  dialogTitle ? (
    <Dialog open onOpenChange={onClose}>
      <DialogContent
        aria-describedby={undefined}
        className="max-w-6xl [--around-wizard:calc(10dvh+6rem)] **:data-[slot=wizard-buttons]:-bottom-overlay"
      >
        <DialogHeader>
          <DialogTitle>{dialogTitle}</DialogTitle>
        </DialogHeader>
        {children}
      </DialogContent>
    </Dialog>
  ) : (
    children
  )
