/*
 * Lets the user edit the vouchers of a draft in a dialog, check them and book them. Edits go into
 * a local copy, which is handed to the parent when a field loses focus, on closing and before a
 * check or a booking. The result comes back as a new session that replaces the copy. Booking opens
 * only after a check has left a plan, no issues and the status for confirmation.
 */
import { useEffect, useRef, useState } from 'react'
import { showSuccess } from '#client/core/errors/report.ts'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import { Dialog, DialogContent, DialogDescription, DialogTitle } from '#client/ui/dialog.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import type { BookkeepingDraftSession } from '#domain/agent/drafts/drafts.ts'
import { AI_DISCLAIMER_GENERAL, AI_GENERATED_LABEL } from '#domain/ai/labels.ts'
import { useAct } from '../state/use-act.ts'
import { DraftEntryEditor, issuesOf } from './draft-entry-editor.tsx'
import { DraftList, editorId } from './draft-list.tsx'
import { DraftMergePreview } from './draft-merge-preview.tsx'

interface VoucherDraftFillDialogProps {
  open: boolean
  /**
   * Must stay the same object as long as nothing in it has changed: its identity tells whether
   * there is something to save and when to drop the local copy.
   */
  session: BookkeepingDraftSession
  onOpenChange: (open: boolean) => void
  /** Keeps what was changed. */
  onSessionChange: (session: BookkeepingDraftSession) => Promise<unknown>
  /**
   * Like onConfirm, it gets the whole edited draft, and only after the last save has settled.
   */
  onValidate: (session: BookkeepingDraftSession) => Promise<unknown>
  onConfirm: (session: BookkeepingDraftSession) => Promise<unknown>
  /** No model has taken part. */
  isByRules?: boolean
}

/** All vouchers of a draft below each other. Whatever is typed is kept as soon as its field is left. */
export function VoucherDraftFillDialog({
  open,
  session,
  isByRules = false,
  onOpenChange,
  ...on
}: VoucherDraftFillDialogProps) {
  // What the editors show and change. It differs from session by identity as soon as something has
  // been edited.
  const [copy, setCopy] = useState(session)
  const [given, setGiven] = useState(session)
  // Takes over a new session during rendering, so the editors do not first paint the old values as
  // they would with an effect. Remembering it in given ends the repetition: on the next pass both
  // are the same object.
  if (given !== session) {
    setGiven(session)
    setCopy(session)
  }
  const { running, error, act } = useAct()
  // The latest save, or undefined before the first one, which can be awaited just as well. It is a
  // ref because nothing on screen depends on it.
  const saving = useRef<Promise<unknown>>(undefined)
  // Leaving a field without a change saves nothing, as the copy is then still the session itself.
  // A failed save is caught here, so awaiting it later does not throw.
  const keep = () => {
    // A plan that could not be taken back can't be confirmed any more, and says so then.
    if (copy !== session) saving.current = on.onSessionChange(copy).catch(() => undefined)
  }
  // The name tells which button shows its loading indicator, through running.
  const carryOut = (name: string, fallback: string, work: typeof on.onValidate) =>
    void act(name, fallback, async () => {
      keep()
      // Leaving the field on the way to the button may have started a save already. Waiting for
      // the latest one keeps the check or booking from running beside it.
      await saving.current
      await work(copy)
    })
  const saveAtOnce = () => {
    keep()
    showSuccess('草稿已保存')
  }
  // Shared by the exit button and the dialog's own ways of closing, so edits are handed over
  // before the dialog goes, whichever is used.
  const close = () => {
    keep()
    onOpenChange(false)
  }
  // All three must hold: a status of ready_for_confirmation with one issue left, or without a
  // plan, still keeps the booking button disabled. When they hold, that button also takes over the
  // emphasis from the one for checking.
  const isReady =
    copy.actionPlanId !== undefined && copy.validationIssues.length === 0 && copy.status === 'ready_for_confirmation'
  // Counts vouchers and not issues: one voucher with three issues and another with one give 2 in
  // the footer. That count takes precedence over the error text, which would say the same less
  // exactly.
  const faulty = copy.entries.filter((entry) => Object.keys(issuesOf(entry, copy)).length > 0)
  // Issues without a field have no input to stand beside, so they are listed below the editors.
  const others = copy.validationIssues.filter(({ fieldId }) => !fieldId)
  // Gets the session and not the copy, so typing alone does not move the focus.
  const editors = useFirstFault(session)
  // Either action locks the editors and the footer's action buttons, so the draft can't change
  // while it is being checked or booked.
  const isBusy = running !== null
  return (
    <Dialog open={open} onOpenChange={(next) => !next && close()}>
      <DialogContent
        className={cn(
          'flex max-w-5xl flex-col gap-0 overflow-hidden p-0',
          'max-md:h-dvh max-md:max-h-dvh max-md:w-full max-md:rounded-none max-md:border-0',
        )}
      >
        <header className="flex min-h-12 shrink-0 flex-wrap items-center gap-x-3 border-b py-2 pr-14 pl-overlay">
          <DialogTitle className="text-base">填写凭证草稿</DialogTitle>
          <DialogDescription className="text-xs">已自动保存在当前会话</DialogDescription>
          {!isByRules && (
            <span title={AI_DISCLAIMER_GENERAL} className="text-muted-foreground text-xs md:ml-auto">
              {AI_GENERATED_LABEL}
            </span>
          )}
        </header>
        <div className="flex min-h-0 flex-1">
          {copy.entries.length > 1 && <DraftList entries={copy.entries} faulty={faulty} />}
          <fieldset
            ref={editors}
            disabled={isBusy}
            aria-label="凭证编辑"
            className="grid min-w-0 flex-1 content-start gap-3 overflow-y-auto p-3 md:p-4"
            onBlur={keep}
          >
            {copy.entries.map((entry, place) => (
              <DraftEntryEditor
                key={entry.id}
                id={editorId(entry)}
                label={`凭证 ${place + 1}`}
                entry={entry}
                session={copy}
                isByRules={isByRules}
                onChange={setCopy}
              />
            ))}
            <DraftMergePreview session={copy} />
            <OtherIssues issues={others} />
          </fieldset>
        </div>
        <footer className="flex shrink-0 flex-wrap items-center gap-2 border-t px-overlay py-3">
          <Button type="button" variant="ghost" className="-ml-3 text-muted-foreground max-md:hidden" onClick={close}>
            退出填写
          </Button>
          <p role="status" className="ml-auto min-w-0 text-muted-foreground text-sm max-md:order-first max-md:w-full">
            {error && others.every(({ message }) => message !== error) && faulty.length === 0 ? (
              <span className="text-destructive">{error}</span>
            ) : (
              (faulty.length > 0 && `${faulty.length} 张凭证还要修改`) || (isReady && '校验通过，可以记账')
            )}
          </p>
          <Button type="button" variant="outline" className="md:ml-2" disabled={isBusy} onClick={saveAtOnce}>
            保存草稿
          </Button>
          <Button
            type="button"
            variant={isReady ? 'outline' : 'default'}
            disabled={isBusy}
            onClick={() => carryOut('validate', '凭证草稿校验失败', on.onValidate)}
          >
            {running === 'validate' && <LoadingIndicator label="正在校验" />}
            校验并预览
          </Button>
          <Button
            type="button"
            variant={isReady ? 'default' : 'outline'}
            disabled={isBusy || !isReady}
            onClick={() => carryOut('confirm', '记账失败，请重试', on.onConfirm)}
          >
            {running === 'confirm' && <LoadingIndicator label="正在记账" />}
            确认记账
          </Button>
        </footer>
      </DialogContent>
    </Dialog>
  )
}

/** A check that has found something leads to the first of it. */
function useFirstFault({ validationIssues }: BookkeepingDraftSession) {
  const editors = useRef<HTMLFieldSetElement>(null)
  useEffect(() => {
    // Runs when the array of issues is another one. It relies on the editors marking their faulty
    // inputs with aria-invalid and takes the first in document order; with no such input, or no
    // editors on screen, the focus stays where it is.
    if (validationIssues.length > 0) editors.current?.querySelector<HTMLElement>('[aria-invalid=true]')?.focus()
  }, [validationIssues])
  return editors
}

/** What no single field can mend. */
function OtherIssues({ issues }: { issues: BookkeepingDraftSession['validationIssues'] }) {
  // The hint below the list depends on wording: it appears once if at least one message starts
  // with 请补充. Changing that beginning where the messages are made would make the hint disappear.
  if (issues.length === 0) return null
  return (
    <section aria-label="校验问题" className="rounded-card border border-destructive/40 p-3 text-sm">
      <h3 className="font-medium">校验问题</h3>
      <ul className="text-destructive">
        {issues.map(({ id, message }) => (
          <li key={id + message}>{message}</li>
        ))}
      </ul>
      {issues.some(({ message }) => message.startsWith('请补充')) && (
        <p className="text-muted-foreground">分录由助手准备：请退出填写，在会话中告诉它，然后重新校验。</p>
      )}
    </section>
  )
}
