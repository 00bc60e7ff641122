/*
 * Renders the question form of the page assistant. Text and files live in the shared draft rather
 * than in the component: typing goes out through changeDraft and comes back through draftIn. On
 * submit, sendDraft receives a function that turns the draft into a question with its attachments
 * and page. Separate flags for locked, loading, uploading and full decide which controls are open
 * at a given moment.
 */
import { PaperPlaneRightIcon } from '@phosphor-icons/react/PaperPlaneRight'
import type { FormEvent, KeyboardEvent } from 'react'
import { isLocalHarnessAvailable } from '#client/core/native/local-executor.ts'
import { usePageAssistantDockStore } from '#client/shell/assistant/dock-store.ts'
import { Button } from '#client/ui/button.tsx'
import { Input } from '#client/ui/input.tsx'
import { lazyPart } from '#client/ui/lazy-part.tsx'
import { useClearOfToasts } from '#client/ui/use-clear-of-toasts.ts'
import { useImeEnterGuard } from '#client/ui/use-ime-enter-guard.ts'
import { analyseFiles, analyseWorkbook } from '#domain/agent/conversations/page-sentences.ts'
import { type AgentMode, MostAttachments } from '#domain/agent/conversations/records.ts'
import type { PageDescriptor } from '#domain/agent/page/page-context.ts'
import { cancelActiveRun } from '../conversations/send.ts'
import { canSendDraft, isUploading, sendDraft } from '../messages/send-draft.ts'
import { capturePageSnapshot } from '../page/page-snapshot.ts'
import { type ComposerDraft, changeDraft, draftIn, isReadOnly, useAgentState } from '../state/state.ts'
import { AgentModeSelect } from './agent-mode-select.tsx'
import { AttachButton, ComposerAttachments } from './composer-attachments.tsx'
import { attachPasted, ComposerError, usePromptFocus } from './prompt.tsx'
import { StopRunButton } from './run-controls.tsx'

/**
 * Decided once, when the module loads. Without a local harness this is false, so the import is not
 * requested and the form leaves the row out.
 */
const LocalControls =
  isLocalHarnessAvailable() && lazyPart(async () => (await import('./local-controls.tsx')).LocalControls)

/**
 * Typed as a Record, so a new AgentMode does not compile until it has a text here.
 */
const placeholders: Record<AgentMode, string> = {
  ask: '询问当前页面…',
  plan: '描述需要规划的任务…',
  agent: '描述需要执行的任务…',
}

/**
 * Trimmed text goes first, and a fixed sentence stands in when there is none. Files named a.pdf
 * and B.XLSX give analyseWorkbook, since names are lower-cased and one workbook is enough; a.pdf
 * alone gives analyseFiles. A draft without text or files would give analyseFiles as well, so
 * whether there is anything to send has to be decided elsewhere.
 */
function questionIn({ text, attachments }: ComposerDraft): string {
  const isWorkbook = attachments.some(({ name }) => name.toLowerCase().endsWith('.xlsx'))
  return text.trim() || (isWorkbook ? analyseWorkbook : analyseFiles)
}

export function Composer({ page, isReady }: { page: PageDescriptor | null; isReady: boolean }) {
  const setMode = usePageAssistantDockStore((state) => state.setMode)
  const { text, attachments, uploads } = useAgentState(draftIn)
  const mode = useAgentState((state) => state.modes.copilot)
  const isLoading = useAgentState((state) => state.isLoading)
  const runId = useAgentState((state) => state.activeRunId)
  // Closes the text field. Loading is left out on purpose of the field's use: the next question
  // can be typed while an answer is still running, although mode and attachments are closed then.
  const isLocked = useAgentState(isReadOnly) || !isReady
  const takesPage = useAgentState((state) => state.contextProfile.slots.page !== 'off')
  const { allowsEnterSubmit, compositionHandlers } = useImeEnterGuard()
  const prompt = usePromptFocus<HTMLInputElement>(isReady)
  const box = useClearOfToasts<HTMLFormElement>()
  const hasUploads = useAgentState(isUploading)
  const canSend = useAgentState(canSendDraft) && isReady

  async function send(event: FormEvent) {
    // Otherwise the browser would submit the form itself and load the page anew.
    event.preventDefault()
    // Repeats the condition of the send button for a submit that reaches the handler without it,
    // for example through requestSubmit.
    if (!canSend) return
    // The snapshot is taken inside the callback, so it shows the page when the question is built
    // and not when the form was last rendered. Without a page, pageContext is null.
    await sendDraft('copilot', (draft) => ({
      question: questionIn(draft),
      attachments: draft.attachments,
      pageContext: page && { ...page, pageSnapshot: capturePageSnapshot(page) },
    }))
  }
  // Uploads under way take a place too: two attachments and one upload count as three against
  // MostAttachments.
  const isFull = attachments.length + uploads.length >= MostAttachments
  // Enter submits through the form's own behaviour, and this only holds it back. While an input
  // method is composing, Enter confirms the characters, and without the guard it would send a
  // half-written question.
  const guardEnter = (event: KeyboardEvent) => {
    if (event.key === 'Enter' && !allowsEnterSubmit(event)) event.preventDefault()
  }
  return (
    <form ref={box} className="grid grid-cols-1 gap-2 border-t p-3" onSubmit={(event) => void send(event)}>
      <ComposerError />
      <div className="flex items-center gap-2 text-muted-foreground text-xs">
        <AgentModeSelect compact value={mode} disabled={!isReady || isLoading} onValueChange={setMode} />
        <span className="min-w-0 flex-1 truncate text-right">
          {page && takesPage ? `当前标签：${page.title ?? page.routeKey} · 安全页面上下文` : '未附加页面上下文'}
        </span>
      </div>
      {LocalControls && <LocalControls disabled={!isReady || isLoading} />}
      <ComposerAttachments />
      <div className="flex items-center gap-2">
        <AttachButton isLocked={isLocked || isLoading || hasUploads || isFull} />
        <Input
          ref={prompt}
          name="agent-dock-prompt"
          aria-label="向 AI 助手提问"
          autoComplete="off"
          placeholder={placeholders[mode]}
          disabled={isLocked}
          value={text}
          onChange={({ target }) => changeDraft({ text: target.value })}
          onKeyDown={guardEnter}
          onPaste={attachPasted}
          {...compositionHandlers}
        />
        {isLoading && <StopRunButton key={runId} iconOnly runId={runId ?? undefined} onStop={cancelActiveRun} />}
        <Button type="submit" size="icon" aria-label="发送" disabled={!canSend}>
          <PaperPlaneRightIcon aria-hidden weight="fill" />
        </Button>
      </div>
    </form>
  )
}
