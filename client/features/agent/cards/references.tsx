/*
 * Draws the parts of an answer that point elsewhere: its legal sources and its query results. Both
 * are picked from the cards that buildResultCards makes, so their order is the same as there.
 * Sources adds feedback and an appeal to the evidence panel, tied to the present conversation.
 */
import { useWrite } from '#client/core/query/use-write.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { AppealButton } from '#client/features/governance/index.ts'
import { ExternalLink } from '#client/shell/external-link.tsx'
import { ComplianceEvidencePanel } from '#client/ui/compliance-evidence-panel.tsx'
import type { AgentMessage } from '#domain/agent/conversations/records.ts'
import { complianceApi } from '#domain/legal/questions/api.ts'
import { isLocalSession } from '../conversations/chats.ts'
import { useAgentState } from '../state/state.ts'
import { buildResultCards, type LegalSourcesCardData } from './build-result-cards.ts'
import { QueryCard } from './query-card.tsx'

/** On what an answer rests and where it leads, also where there is no room for what it has drafted. */
export const References = ({ message }: { message: AgentMessage }) =>
  buildResultCards(message).map((card) => {
    if (card.kind === 'legal_sources') return <Sources key={card.id} {...card} />
    // Every other kind gives false here, which React renders as nothing.
    return card.kind === 'query_result' && <QueryCard key={card.id} card={card} />
  })

export function Sources(shown: Pick<LegalSourcesCardData, 'sources' | 'diagnosticId'>) {
  const { may } = usePermissions()
  const { mutateAsync } = useWrite(complianceApi.feedback, {
    action: '提交证据反馈',
    done: '感谢反馈，已用于改进知识质量',
  })
  // A session that is still local gives no conversation id, so the appeal button gets undefined
  // instead of an id made on this side.
  const conversationId = useAgentState(({ sessionId }) =>
    sessionId && !isLocalSession(sessionId) ? sessionId : undefined,
  )
  // The body's type is taken from the write itself, so it follows any change of that endpoint.
  // Without the permission the panel gets no send function at all.
  const send = (id: string, body: Parameters<typeof mutateAsync>[0]['body']) => mutateAsync({ params: { id }, body })
  return (
    <ComplianceEvidencePanel
      {...shown}
      Link={ExternalLink}
      onFeedback={may(complianceApi.feedback) ? send : undefined}
      besideFeedback={<AppealButton conversationId={conversationId} />}
    />
  )
}
