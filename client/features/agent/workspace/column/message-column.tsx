/*
 * Puts together the open conversation: a bar on top, the log of messages, the box for the next
 * question and, on demand, the details of an answer. A button within a message opens details
 * through the Inspecting context, useDetails holds them, and MessageColumn shows them beside the
 * log or as a dialog, depending on the measured width. Where asking is not permitted, a sentence
 * takes the place of the box and files can no longer be dropped, but the messages stay readable.
 */
import { createContext, memo, type ReactNode, use, useMemo } from 'react'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { AgentEmptyState } from '#client/ui/agent-empty-state.tsx'
import { cn } from '#client/ui/cn.ts'
import { useElementWidth } from '#client/ui/use-element-width.ts'
import { useFileDrop } from '#client/ui/use-file-drop.ts'
import { agentChatApi } from '#domain/agent/api.ts'
import type { AgentMessage } from '#domain/agent/conversations/records.ts'
import { ResultCards } from '../../cards/result-cards.tsx'
import { attachFiles } from '../../conversations/attachments.ts'
import { Message } from '../../messages/message.tsx'
import { type LogMessageProps, MessageLog } from '../../messages/message-log.tsx'
import { ModeOffer } from '../../messages/mode-offer.tsx'
import { setModeForSurface } from '../../page/surroundings.ts'
import { DropNote } from '../../panel/composer-attachments.tsx'
import { RunRecoveryPanel } from '../../panel/run-controls.tsx'
import { useOpenRuntime } from '../../runtime.ts'
import { ConversationBar, type ConversationBarProps } from './conversation-bar.tsx'
import { DetailsDialog, DetailsPanel } from './details-panel.tsx'
import { MessageComposer, type MessageComposerProps } from './message-composer.tsx'
import { useDetails } from './use-details.tsx'
import { useSessionUsage } from './use-session-usage.ts'
import { WorkflowBox } from './workflow-box.tsx'

/** As wide as people like to read, and the same for the messages and the box below them. */
const column = 'mx-auto w-full max-w-3xl px-page-x'

/** Narrower, the details would leave the conversation no room. */
const roomForDetails = 800

/**
 * The name is left out because the column reads it itself, from the same hook that supplies the
 * usage.
 */
type MessageColumnProps = Omit<ConversationBarProps, 'name'> & Pick<MessageComposerProps, 'skillCatalog'>

/** The open conversation with all that its answers bring, and the box in which people go on with it. */
export function MessageColumn({ start, marks, ...composer }: MessageColumnProps) {
  const isReady = useOpenRuntime()
  const { name, usage } = useSessionUsage()
  const { details, inspectVoucher, inspectContract } = useDetails()
  // Measured on the outer element, which includes the details panel. Opening the panel therefore
  // does not change the width and cannot make the layout flip back and forth.
  const { element, width } = useElementWidth<HTMLDivElement>()
  // One value governs both the box and the drop handlers, so files cannot be attached where there
  // is no box to send them from.
  const reasonNotToAsk = useReasonNotToAsk()
  const { isOver, dropHandlers } = useFileDrop((files) => void attachFiles(files))
  // Keeps the same object as long as both functions stay the same. A new object on each render
  // would redraw the results in every message, as context changes pass through memo.
  const inspecting = useMemo(() => ({ inspectVoucher, inspectContract }), [inspectVoucher, inspectContract])
  // At a width of 800 the details stand beside the conversation, at 799 they open as a dialog.
  const isBeside = width >= roomForDetails
  return (
    <div ref={element} className="flex min-h-0 min-w-0 flex-1">
      <div className="relative flex min-w-0 flex-1 flex-col" {...(!reasonNotToAsk && dropHandlers)}>
        <ConversationBar name={name} start={start} marks={marks} />
        <Inspecting value={inspecting}>
          <MessageLog message={ColumnMessage} empty={<AgentEmptyState />} gap="gap-5" className={cn(column, 'py-4')}>
            <RunRecoveryPanel />
          </MessageLog>
        </Inspecting>
        <div className={cn(column, 'pb-3')}>
          {reasonNotToAsk ? (
            <p className="rounded-overlay border bg-muted/40 px-4 py-3 text-muted-foreground text-sm">
              {reasonNotToAsk}
            </p>
          ) : (
            <MessageComposer isReady={isReady} usage={usage} {...composer} />
          )}
        </div>
        {isOver && <DropNote />}
      </div>
      {details && (isBeside ? <DetailsPanel details={details} /> : <DetailsDialog details={details} />)}
    </div>
  )
}

/** In words, where the service would refuse every question. */
function useReasonNotToAsk(): ReactNode {
  const { may } = usePermissions()
  const { currentWorkspace } = useWorkspace()
  // Checked first, so someone without the permission reads about that even if the workspace has AI
  // turned off too.
  if (!may(agentChatApi.stream)) return '您可以查看会话，但没有提问的权限。需要提问时，请联系管理员授予“使用 AI 记账”。'
  // Compared strictly with false, so a workspace that is not there yet, or does not state the
  // setting, does not block the box.
  if (currentWorkspace?.ai_features_enabled === false) {
    return '当前工作区已关闭 AI 功能，请联系管理员在“AI 配置”中开启。已有的会话仍可查看。'
  }
  return null
}

/**
 * Carries the two functions past MessageLog, which takes a component for its messages and not
 * their extra props. Outside a provider it is null, and the result cards then get no handlers.
 */
const Inspecting = createContext<Pick<ReturnType<typeof useDetails>, 'inspectVoucher' | 'inspectContract'> | null>(null)

/**
 * Memoised so that typing in the box does not redraw the log: a message is drawn again only when
 * its object or onReveal is a new one. A message must therefore be replaced and not altered in
 * place. Defined outside MessageColumn, because a component created anew on each render would be
 * mounted anew as well.
 */
const ColumnMessage = memo(function ColumnMessage({ message, onReveal }: LogMessageProps) {
  return (
    <Message message={message} onReveal={onReveal}>
      <Results message={message} />
    </Message>
  )
})

/**
 * Reads the context here and not in ColumnMessage, so a change of the functions redraws the
 * results without running ColumnMessage again.
 */
function Results({ message }: { message: AgentMessage }) {
  const inspecting = use(Inspecting)
  return (
    <>
      <WorkflowBox message={message} />
      <ResultCards
        message={message}
        onInspectVoucher={inspecting?.inspectVoucher}
        onInspectContract={inspecting?.inspectContract}
      />
      <ModeOffer message={message} surface="workspace" onMode={(mode) => setModeForSurface('workspace', mode)} />
    </>
  )
}
