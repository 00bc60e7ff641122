/*
 * Draws the box in which a question is written and turns the shared draft into a sent message. The
 * text, attachments, review wish and modes live in the agent state, while the composer itself
 * keeps whether the review panel shows, its perspective and whether a goal is wanted. Typing goes
 * through `changeDraft`. Enter or the send button submits the form, whose handler checks the
 * latest state and hands the draft to `sendDraft` with `reviewQuestion` to word it. Readiness
 * comes from the parent and locks the prompt and sending until it holds.
 */
import { CameraIcon } from '@phosphor-icons/react/Camera'
import { PaperPlaneRightIcon } from '@phosphor-icons/react/PaperPlaneRight'
import { type FormEvent, type KeyboardEvent, useState } from 'react'
import { reportError } from '#client/core/errors/report.ts'
import { photoFrom } from '#client/core/files/upload.ts'
import { isLocalHarnessAvailable } from '#client/core/native/local-executor.ts'
import type { PhotoSource } from '#client/core/platform/camera.ts'
import { detectPlatform } from '#client/core/platform/platform.ts'
import { isLocalExecutorRolloutEnabled } from '#client/core/platform/rollout.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { Button } from '#client/ui/button.tsx'
import { ControlTextarea } from '#client/ui/control.tsx'
import { lazyPart } from '#client/ui/lazy-part.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { useClearOfToasts } from '#client/ui/use-clear-of-toasts.ts'
import { useImeEnterGuard } from '#client/ui/use-ime-enter-guard.ts'
import { useIsMobile } from '#client/ui/use-is-mobile.ts'
import { composerPlaceholderFor } from '#domain/agent/conversations/modes.ts'
import { isUserCancellation } from '#domain/failures.ts'
import { attachFiles } from '../../conversations/attachments.ts'
import { isLocalSession } from '../../conversations/chats.ts'
import { cancelActiveRun } from '../../conversations/send.ts'
import { useChatGoal } from '../../goals/chat-goal.ts'
import { GoalArea } from '../../goals/goal-area.tsx'
import { canSendDraft, isUploading, sendDraft } from '../../messages/send-draft.ts'
import { setAgentSource, setContextSlot, setModeForSurface } from '../../page/surroundings.ts'
import { AgentModeSelect } from '../../panel/agent-mode-select.tsx'
import { ComposerAttachments, useFilePicker } from '../../panel/composer-attachments.tsx'
import { attachPasted, ComposerError, usePromptFocus } from '../../panel/prompt.tsx'
import { StopRunButton } from '../../panel/run-controls.tsx'
import { agentState, changeDraft, draftIn, isReadOnly, useAgentState } from '../../state/state.ts'
import { ComposerAddMenu } from './composer-add-menu.tsx'
import { ContextPopover, type ContextPopoverProps, type ReviewPerspective } from './context-popover.tsx'
import { reviewQuestion } from './review-question.ts'
import type { useSessionUsage } from './use-session-usage.ts'

/**
 * Settled once, as the module loads. The parts are fetched by dynamic imports inside functions,
 * and where no local harness is available the value is `false`, so `local && …` draws nothing.
 */
const local = isLocalHarnessAvailable() && {
  WaitingRequests: lazyPart(async () => (await import('../../panel/local-controls.tsx')).WaitingRequests),
  WorkingDirectoryDialog: lazyPart(async () => (await import('../../panel/local-controls.tsx')).WorkingDirectoryDialog),
  PermissionSelect: lazyPart(
    async () => (await import('../../local/local-permission-select.tsx')).LocalPermissionSelect,
  ),
}

export interface MessageComposerProps extends Pick<ContextPopoverProps, 'skillCatalog'> {
  /** Whose conversation it is has been settled. */
  isReady: boolean
  /**
   * Taken from the hook's own return type, so a change to the figures there is checked here too.
   */
  usage: ReturnType<typeof useSessionUsage>['usage']
}

/** One box: what lies on it, the text, and what goes along with it. */
export function MessageComposer({ isReady, ...tools }: MessageComposerProps) {
  const chatId = useAgentState((state) => state.chatId)
  // The chat id is held back until `isReady`, so that no goal is read for a conversation whose
  // owner is still unsettled.
  const goal = useChatGoal(isReady ? chatId : null)
  const box = useClearOfToasts<HTMLDivElement>()
  // Raised by the add menu and lowered by `GoalArea` through `onSet`.
  const [isGoalWanted, setGoalWanted] = useState(false)
  // Kept here and not in the tools, because sending needs the perspective and also closes the
  // panel.
  const [review, setReview] = useState<Review>({ isShown: false, perspective: 'neutral' })
  async function send(event: FormEvent) {
    event.preventDefault()
    // A fresh snapshot, not the state of the last drawing: the draft may have changed since.
    const state = agentState()
    // The disabled send button isn't enough, since Enter calls `requestSubmit()`, which submits
    // the form whatever the button's state.
    if (!isReady || !canSendDraft(state)) return
    // The review panel closes before the wait, so it doesn't linger over a message that is on its
    // way. A draft without attachments leaves it as it is.
    if (draftIn(state).attachments.length > 0) setReview({ ...review, isShown: false })
    const isTaken = await sendDraft('workspace', (draft) => reviewQuestion(draft, review.perspective))
    // A draft that wasn't taken gets the panel back as it stood at submission: `review` is still
    // the value from before the wait. The update builds on `now`, so a perspective picked in the
    // meantime survives.
    if (!isTaken) setReview((now) => ({ ...now, isShown: review.isShown }))
  }
  return (
    <div ref={box} className="@container grid grid-cols-1 gap-2">
      <ComposerError />
      {local && <local.WaitingRequests />}
      <form
        aria-label="提问"
        className="overflow-clip rounded-overlay border border-input bg-background shadow-sm focus-within:border-ring"
        onSubmit={(event) => void send(event)}
      >
        {isReady && <GoalArea chatId={chatId} read={goal} isWanted={isGoalWanted} onSet={() => setGoalWanted(false)} />}
        <div className="px-3 pt-3 empty:hidden">
          <ComposerAttachments />
        </div>
        <Prompt isReady={isReady} />
        <Tools
          isReady={isReady}
          review={review}
          onReview={setReview}
          onSetGoal={goal.goal ? undefined : () => setGoalWanted(true)}
          {...tools}
        />
      </form>
    </div>
  )
}

/** Stands apart, so that a key press draws nothing else. */
function Prompt({ isReady }: Pick<MessageComposerProps, 'isReady'>) {
  const prompt = usePromptFocus<HTMLTextAreaElement>(isReady)
  const text = useAgentState((state) => draftIn(state).text)
  const mode = useAgentState((state) => state.modes.workspace)
  const isLocked = useAgentState(isReadOnly)
  // An input method uses Enter to confirm the word being composed. The guard tells that key press
  // from one meant to send, and needs its composition handlers on the same textarea to do so.
  const { composing, allowsEnterSubmit, compositionHandlers } = useImeEnterGuard()
  const sendByEnter = (event: KeyboardEvent<HTMLTextAreaElement>) => {
    if (event.key !== 'Enter' || !allowsEnterSubmit(event)) return
    // Without this the textarea would also add a line break. An Enter that the guard refuses
    // returns earlier and keeps its usual effect.
    event.preventDefault()
    // Unlike `submit()`, `requestSubmit()` fires the submit event, so the form's `send` handler
    // runs just as it does for the button.
    event.currentTarget.form?.requestSubmit()
  }
  return (
    <ControlTextarea
      ref={prompt}
      rows={1}
      aria-label="输入消息"
      placeholder={composing ? '' : composerPlaceholderFor(mode)}
      disabled={!isReady || isLocked}
      value={text}
      className="field-sizing-content block max-h-60 min-h-11 w-full resize-none bg-transparent px-3.5 pt-3 pb-1 text-control outline-none"
      onChange={({ target }) => changeDraft({ text: target.value })}
      onKeyDown={sendByEnter}
      onPaste={attachPasted}
      {...compositionHandlers}
    />
  )
}

/**
 * Handles its own failures, which is why callers can drop the promise with `void`.
 */
async function attachPhoto(source: PhotoSource): Promise<void> {
  try {
    await attachFiles([await photoFrom(source)])
  } catch (error) {
    // Closing the camera or the album without a picture is a choice and stays silent; other
    // failures are reported.
    if (!isUserCancellation(error)) reportError(error, { action: '上传文件' })
  }
}

/**
 * Passed down whole and handed back whole: `onReview` replaces the value, so callers spread the
 * present one and change one field.
 */
interface Review {
  isShown: boolean
  perspective: ReviewPerspective
}

interface ToolsProps extends MessageComposerProps {
  /** Absent where the chat has a goal already. */
  onSetGoal: (() => void) | undefined
  review: Review
  onReview: (review: Review) => void
}

function Tools({ isReady, onSetGoal, skillCatalog, usage, review, onReview }: ToolsProps) {
  const isMobile = useIsMobile()
  const mode = useAgentState((state) => state.modes.workspace)
  const profile = useAgentState((state) => state.contextProfile)
  const focus = useAgentState((state) => draftIn(state).reviewFocus)
  const isLoading = useAgentState((state) => state.isLoading)
  const runId = useAgentState((state) => state.activeRunId)
  // Selects a boolean and not the context itself, as only its presence matters here.
  const hasLegalCase = useAgentState((state) => state.legalContext !== null)
  const hasUploads = useAgentState(isUploading)
  // Locks adding and the permission choice. The mode select has its own rule: it stays usable in a
  // read-only chat, but not during loading.
  const isLocked = useAgentState(isReadOnly) || !isReady
  const canSend = useAgentState(canSendDraft) && isReady
  // A session that stands on this machine alone is offered no goal, even where `onSetGoal` is
  // given.
  const canHaveGoal = useAgentState(({ sessionId }) => !isLocalSession(sessionId))
  const { currentWorkspace } = useWorkspace()
  const [isDirectoryOpen, setDirectoryOpen] = useState(false)
  const { isPhoneShell } = detectPlatform()
  const { input, pick } = useFilePicker()
  // Needs both the harness on this machine and the rollout for the current workspace. It also
  // decides whether the context source can be changed.
  const hasLocal = local !== false && isLocalExecutorRolloutEnabled(currentWorkspace?.id)
  // In the phone shell the file input isn't drawn, so picking files opens the photo album instead
  // and a camera button joins it. Choosing plan mode toggles: from `plan` it goes back to `agent`,
  // from another mode to `plan`. The stop button is keyed by the run, so a new run mounts a new
  // button and inherits no state from the last one.
  return (
    <div className="flex items-center gap-1 px-2 pb-2">
      <ComposerAddMenu
        disabled={isLoading || hasUploads || isLocked}
        {...(isPhoneShell && { uploadLabel: '相册与拍照', uploadHint: '从相册选择图片' })}
        planModeActive={mode === 'plan'}
        onPickFiles={() => (isPhoneShell ? void attachPhoto('photos') : pick())}
        onSetGoal={canHaveGoal ? onSetGoal : undefined}
        onPlanMode={() => setModeForSurface('workspace', mode === 'plan' ? 'agent' : 'plan')}
        onAddWorkspace={hasLocal ? () => setDirectoryOpen(true) : undefined}
      />
      {!isPhoneShell && input}
      {local && hasLocal && <local.PermissionSelect compact disabled={isLocked} />}
      {isPhoneShell && (
        <Button
          type="button"
          variant="ghost"
          size="icon-sm"
          aria-label="拍照"
          title="拍照"
          disabled={isLoading || hasUploads || isLocked}
          onClick={() => void attachPhoto('camera')}
        >
          {hasUploads ? <LoadingIndicator label="正在上传" /> : <CameraIcon aria-hidden />}
        </Button>
      )}
      <span className="ml-auto" />
      <AgentModeSelect
        compact
        value={mode}
        disabled={!isReady || isLoading}
        onValueChange={(next) => setModeForSurface('workspace', next)}
      />
      <ContextPopover
        isMobile={isMobile}
        source={profile.source}
        slots={profile.slots}
        onSourceChange={setAgentSource}
        isSourceFixed={!hasLocal}
        hasLegalCase={hasLegalCase}
        onSlotChange={(slot, isOn) => setContextSlot(slot, isOn ? 'on_demand' : 'off')}
        usage={usage}
        skillCatalog={skillCatalog}
        reviewVisible={review.isShown}
        reviewPerspective={review.perspective}
        reviewCustomPrompt={focus}
        onReviewVisibleChange={(isShown) => onReview({ ...review, isShown })}
        onReviewPerspectiveChange={(perspective) => onReview({ ...review, perspective })}
        onReviewCustomPromptChange={(reviewFocus) => changeDraft({ reviewFocus })}
      />
      {isLoading && (
        <StopRunButton key={runId} iconOnly iconSize="icon-sm" runId={runId ?? undefined} onStop={cancelActiveRun} />
      )}
      <Button
        type="submit"
        size="icon-sm"
        aria-label="发送"
        variant={canSend ? 'default' : 'secondary'}
        disabled={!canSend}
      >
        {isLoading ? <LoadingIndicator label="正在等待回答" /> : <PaperPlaneRightIcon aria-hidden />}
      </Button>
      {local && isDirectoryOpen && <local.WorkingDirectoryDialog onClose={() => setDirectoryOpen(false)} />}
    </div>
  )
}
