import { type ReactNode, useCallback, useState } from 'react'
import type { AgentMessage } from '#domain/agent/conversations/records.ts'
import { buildResultCards } from '../../cards/build-result-cards.ts'
import { useAgentState } from '../../state/state.ts'
import { ContractReviewDetails } from './contract-review-details.tsx'
import { VoucherDetails } from './voucher-details.tsx'

export interface Details {
  title: string
  /** The label of the button that closes them. */
  closing: string
  content: ReactNode
  close: () => void
}

const cardOf = <Kind extends string>(message: AgentMessage | undefined, kind: Kind) => {
  const cards = message ? buildResultCards(message) : []
  return cards.find((card): card is Extract<(typeof cards)[number], { kind: Kind }> => card.kind === kind)
}

/** The answer whose details are open, by its run: a place in the list would be another answer's in another chat. */
function useOpenAnswer() {
  const [runId, setRunId] = useState<string | null>(null)
  const answer = useAgentState(({ messages }) =>
    runId === null ? undefined : messages.find(({ role, run_id }) => role === 'assistant' && run_id === runId),
  )
  // The chat was left: coming back to it opens no details by itself.
  if (runId !== null && !answer) setRunId(null)
  const open = useCallback((message: AgentMessage) => setRunId(message.run_id ?? null), [])
  return { answer, open, close: () => setRunId(null) }
}

/** What an answer tells in full beside the conversation: a contract's review, and a voucher once that is closed. */
export function useDetails() {
  const voucher = useOpenAnswer()
  const review = useOpenAnswer()
  const report = cardOf(review.answer, 'contract_review')
  const draft = cardOf(voucher.answer, 'voucher_draft')
  const details: Details | null = report
    ? {
        title: '合同审查报告',
        closing: '关闭审查详情',
        content: <ContractReviewDetails risks={report.risks} missingClauses={report.missingClauses} />,
        close: review.close,
      }
    : draft
      ? {
          title: '凭证详情',
          closing: '关闭详情',
          content: <VoucherDetails entries={draft.entries} reasoning={voucher.answer?.reasoning} />,
          close: voucher.close,
        }
      : null
  return { details, inspectVoucher: voucher.open, inspectContract: review.open }
}
