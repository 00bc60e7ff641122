/*
 * Ties this feature's screens to the server: two filtered reads, two writes, and the chat with its
 * session. The chat hook takes the session id from each answer and sends it with the next
 * question, which is what makes separate requests one conversation.
 */
import { useState } from 'react'
import { useRead } from '#client/core/query/use-read.ts'
import { useWork, useWrite } from '#client/core/query/use-write.ts'
import { sendAgentChat } from '#client/features/agent/index.ts'
import { complianceApi } from '#domain/legal/questions/api.ts'
import type { ComplianceCategory } from '#domain/legal/questions/catalogues.ts'
import type { ComplianceSource } from '#domain/legal/questions/sources.ts'
import { policySubmissionsApi } from '#domain/legal/regulations/submissions.ts'

interface KnowledgeFilter {
  category?: ComplianceCategory | undefined
  search?: string
}

/**
 * Leaves out what isn't set, so that no empty parameter is sent. The search "  年假 " becomes q
 * "年假", and blanks alone give no q.
 */
const queryOf = ({ category, search }: KnowledgeFilter) => ({
  ...(category && { category }),
  ...(search?.trim() && { q: search.trim() }),
})

export const useComplianceKnowledgeItems = (filter: KnowledgeFilter) =>
  useRead('compliance-kb', complianceApi.items, { query: queryOf(filter) })

export const useApplicablePolicies = (jurisdiction: string, filter: KnowledgeFilter) =>
  useRead('applicable-policies', complianceApi.policies, { query: { jurisdiction, ...queryOf(filter) } })

export function useComplianceFeedback() {
  const { mutateAsync } = useWrite(complianceApi.feedback, {
    action: '提交证据反馈',
    done: '感谢反馈，已用于改进知识质量',
  })
  return mutateAsync
}

/**
 * Has no text for success, since that depends on the ticket and is left to the caller.
 */
export const useSubmitPolicyLead = () => useWrite(policySubmissionsApi.submit, { action: '提交政策线索' })

export interface ComplianceAnswer {
  session_id: string | undefined
  answer: string
  sources: readonly ComplianceSource[]
  confidence: string | undefined
  diagnostic_id: string | undefined
}

/** One conversation about the law; it goes on until a new one is begun. */
export function useComplianceChat() {
  const [sessionId, setSessionId] = useState<string>()
  const asking = useWork(
    async (question: string): Promise<ComplianceAnswer> => {
      // The first question has no session and asks for a new conversation; later ones carry the id
      // and don't. Both follow from sessionId, so they can't contradict each other.
      const reply = await sendAgentChat({
        question,
        ...(sessionId && { session_id: sessionId }),
        new_conversation: !sessionId,
        module: 'compliance_qa',
      })
      const { session_id, answer, sources = [], confidence, diagnostic_id } = reply
      // Evens out the reply for the screen. A missing confidence must stay undefined: as the text
      // "undefined" it would pass for a value and get a badge.
      return {
        session_id,
        answer,
        sources: sources as unknown as ComplianceSource[],
        confidence: confidence === undefined ? undefined : String(confidence),
        diagnostic_id: diagnostic_id ?? undefined,
      }
    },
    { action: '法律问答', onDone: ({ session_id }) => setSessionId(session_id) },
  )
  return { ...asking, sessionId, startNewConversation: () => setSessionId(undefined) }
}
