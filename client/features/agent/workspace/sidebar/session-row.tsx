/*
 * Draws one conversation as a button that opens it, with its icon, name, source and running state.
 * The row joins three sources: the session record, the local runs on this machine and the
 * sidebar's shared state. The same shared state makes it a drag source for the folder groups and,
 * in managing mode, shows a checkbox. Whether it can be dragged and has a menu hangs on one
 * condition, so the two go together.
 */
import type { Icon } from '@phosphor-icons/react'
import { ChatCircleIcon } from '@phosphor-icons/react/ChatCircle'
import { FileTextIcon } from '@phosphor-icons/react/FileText'
import { PercentIcon } from '@phosphor-icons/react/Percent'
import { ReceiptIcon } from '@phosphor-icons/react/Receipt'
import { ScalesIcon } from '@phosphor-icons/react/Scales'
import { WalletIcon } from '@phosphor-icons/react/Wallet'
import { Checkbox } from '#client/ui/checkbox.tsx'
import { cn } from '#client/ui/cn.ts'
import type { AgentSession } from '#domain/agent/conversations/records.ts'
import { isLocalSession } from '../../conversations/chats.ts'
import { useLocalRuns } from '../../local/runs.ts'
import { useAgentState } from '../../state/state.ts'
import { RowMenu } from './row-menu.tsx'
import { AgentJurisdictionLabels, nameOf, SessionSourceLabels } from './session-groups.ts'
import { AgentStateDot, sessionStatusIndicator } from './session-mark.tsx'
import { SessionMenu } from './session-menu.tsx'
import { useSessions } from './session-view.ts'

/**
 * Keyed by plain strings, so a module without an entry is allowed and gets the chat icon.
 */
const moduleIcons: Readonly<Record<string, Icon>> = {
  bookkeeping: ReceiptIcon,
  compliance_qa: ScalesIcon,
  contract_review: FileTextIcon,
  expense_claim: WalletIcon,
  tax_filing: PercentIcon,
  tax_annual_report: PercentIcon,
}

/** What nearly all have in common, such as where they stand and how long they are, is told by the row's tooltip. */
export function SessionRow({ session }: { session: AgentSession }) {
  // The default fills in only a missing jurisdiction, so the tooltip has a region to name.
  const { id, source, jurisdiction = 'CN', totalTurns, runState, activeModule } = session
  const { mayChange, selected, toggleSelected, openSession, dragged, setDragged } = useSessions()
  const isCurrent = useAgentState(({ sessionId }) => sessionId === id)
  // Undefined when this machine has no run for the conversation; the mark then rests on runState
  // alone.
  const localStatus = useLocalRuns((runs) => runs.find(({ sessionId }) => sessionId === id)?.status)
  // The whole standing feeds the tooltip, but a finished one gets no dot in the row, which keeps
  // the marks for what is under way or went wrong.
  const standing = sessionStatusIndicator(runState, localStatus)
  const name = nameOf(session)
  const ModuleIcon = moduleIcons[activeModule] ?? ChatCircleIcon
  // The last entry may be undefined and is filtered out before joining. Three turns in a finished
  // cloud conversation give "3 轮 · 云端 · 中国大陆 · 已完成" under the name.
  const facts = [
    `${totalTurns} 轮`,
    SessionSourceLabels[source],
    AgentJurisdictionLabels[jurisdiction],
    standing?.label,
  ]
  // Governs dragging, the menu and the space kept for its button. It is off while conversations
  // are being ticked, and for local ones in any mode.
  const canChange = mayChange && selected === null && !isLocalSession(id)
  // The button itself must carry data-session-row, because the list's arrow keys look for the
  // focused element among the elements so marked. The checkbox depends on selected being a set,
  // even an empty one; null means no managing.
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: its menu moves it too
    <div
      className={cn('group relative flex items-center gap-1', dragged?.id === id && 'opacity-50')}
      draggable={canChange}
      onDragStart={({ dataTransfer }) => {
        // Some browsers start no drag without data. The sidebar's own drop handlers do not read
        // it; they use the shared conversation set below.
        dataTransfer.setData('text/plain', id)
        dataTransfer.effectAllowed = 'move'
        setDragged(session)
      }}
      onDragEnd={() => setDragged(null)}
    >
      {selected && (
        <Checkbox
          aria-label={`选择会话 ${name}`}
          checked={selected.has(id)}
          className="ml-2"
          onCheckedChange={() => toggleSelected(id)}
        />
      )}
      <button
        type="button"
        data-session-row
        aria-current={isCurrent ? 'true' : undefined}
        title={[name, facts.filter(Boolean).join(' · ')].join('\n')}
        className={cn(
          'focus-ring -outline-offset-2 flex h-8 min-w-0 flex-1 items-center gap-2 rounded-sidebar-item px-2 text-left text-sm',
          'hover:bg-accent max-md:h-11',
          canChange && 'group-focus-within:pr-9 group-hover:pr-9 max-md:pr-11',
          isCurrent && 'bg-primary/10 font-medium hover:bg-primary/10',
        )}
        onClick={() => openSession(id)}
      >
        <ModuleIcon
          aria-hidden
          className={cn('size-icon shrink-0', isCurrent ? 'text-primary' : 'text-muted-foreground')}
        />
        <span className="min-w-0 flex-1 truncate">{name}</span>
        {source !== 'cloud' && (
          <span className="font-normal text-muted-foreground text-xs">{SessionSourceLabels[source]}</span>
        )}
        {standing && standing.state !== 'done' && <AgentStateDot {...standing} />}
      </button>
      {canChange && (
        <RowMenu label={`${name} 会话操作`}>
          <SessionMenu session={session} />
        </RowMenu>
      )}
    </div>
  )
}
