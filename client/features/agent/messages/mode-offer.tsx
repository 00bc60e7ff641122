/*
 * Offers to ask the question of the last run again in the mode that its answer proposes. Pressing
 * the button looks up that question in the shared state, tells the parent the new mode and sends
 * text and attachments once more.
 */
import { Button } from '#client/ui/button.tsx'
import { AgentModeCatalogue } from '#domain/agent/conversations/modes.ts'
import type { AgentMessage, AgentMode, AgentSurface } from '#domain/agent/conversations/records.ts'
import { sendMessageForSurface } from '../page/surroundings.ts'
import { agentState, useAgentState } from '../state/state.ts'

interface ModeOfferProps {
  message: AgentMessage
  surface: AgentSurface
  onMode: (mode: AgentMode) => void
}

/** Where only asking is possible: the same question once more, in the way that prepares a plan. */
export function ModeOffer({ message: { run_id: runId, pending_switch: offered }, surface, onMode }: ModeOfferProps) {
  const isLoading = useAgentState((state) => state.isLoading)
  // The offer disappears as soon as a message of a later run follows.
  const isLast = useAgentState((state) => state.messages.at(-1)?.run_id === runId)
  // Without an offer, or with an intent that the catalogue doesn't list, nothing is shown.
  const mode = AgentModeCatalogue.find(({ value }) => value === offered?.intent)
  if (!mode || !isLast) return null
  function goOn(value: AgentMode) {
    const asked = agentState().messages.find(({ role, run_id }) => role === 'user' && run_id === runId)
    if (!asked) return
    // Comes before sending, as the call below carries no mode itself.
    onMode(value)
    void sendMessageForSurface(surface, { question: asked.content, attachments: asked.attachments ?? [] })
  }
  return (
    <Button
      type="button"
      variant="outline"
      size="sm"
      className="justify-self-start"
      disabled={isLoading}
      onClick={() => goOn(mode.value)}
    >
      切换到“{mode.label}”并继续
    </Button>
  )
}
