import type { AgentChatReply } from '#domain/agent/api.ts'
import { BuiltInRules } from '#domain/ai/labels.ts'
import type { ExpenseClaimItem } from '#domain/expenses/api.ts'
import { isBlankClaimItem } from '#domain/expenses/claim.ts'
import type { ReceiptReading, SuggestionSource } from '#domain/expenses/recognition.ts'

interface DraftFile {
  url: string
  name: string
}

/** An invoice that only this device has so far (`kept-files.ts`). */
export interface WaitingFile {
  id: string
  name: string
}

/** A line of a claim while it is written. */
export interface DraftClaimItem {
  key: string
  expense_date: string
  category_id: string
  amount: string
  description: string
  invoice_number: string
  files: DraftFile[]
  waiting: readonly WaitingFile[]
  invoice_metadata?: ReceiptReading['fields']
  /** Read without a model, so nothing of it is made up. */
  isReadByRules?: boolean
  ai_suggested_category_id?: string | undefined
  ai_confidence?: number | undefined
  ai_source?: SuggestionSource | undefined
  ai_reasoning?: string | undefined
  ai_evidence_count?: number | undefined
}

export const newDraftClaimItem = (today: string): DraftClaimItem => ({
  key: crypto.randomUUID(),
  expense_date: today,
  category_id: '',
  amount: '',
  description: '',
  invoice_number: '',
  files: [],
  waiting: [],
})

/** A saved line, to be written on. */
export const draftItemOf = ({
  id,
  category_name: _,
  attachment_urls: urls,
  description,
  invoice_number,
  ...item
}: ExpenseClaimItem): DraftClaimItem => ({
  ...item,
  key: id,
  description: description ?? '',
  invoice_number: invoice_number ?? '',
  files: urls.map((url, place) => ({ url, name: `附件${place + 1}` })),
  waiting: [],
})

export const SuggestionSourceLabels: Readonly<Record<SuggestionSource, string>> = {
  habit: '历史习惯',
  rag: '知识库',
  ai: 'AI',
}

const shareOf = ({ confidence }: Pick<AgentChatReply, 'confidence'>): number | undefined =>
  typeof confidence === 'number' && confidence > 0 ? confidence : undefined

/** Fills the line with what was read. The category stays the person's own choice. */
export function applyInvoiceRecognition(line: DraftClaimItem, reply: AgentChatReply): DraftClaimItem {
  const { prefilled_item: read, fields } = reply
  if (!read) return line
  return {
    ...line,
    expense_date: read.expense_date || line.expense_date,
    amount: read.amount || line.amount,
    description: read.description || line.description,
    invoice_number: read.invoice_number || line.invoice_number,
    ...(fields && { invoice_metadata: fields }),
    isReadByRules: reply.intent === BuiltInRules,
    ai_suggested_category_id: reply.suggested_category_id || undefined,
    ai_confidence: shareOf(reply),
    ai_source: reply.suggestion_source,
    ai_reasoning: reply.suggestion_explanation || undefined,
    ai_evidence_count: reply.suggestion_evidence_count,
  }
}

/** Nothing would be lost with it. */
export const isBlankLine = (line: DraftClaimItem): boolean =>
  line.waiting.length === 0 && isBlankClaimItem(writtenLine(line))

/** As it is checked and sent, with what is known of the line and nothing that only the screen needs. */
export const writtenLine = ({ files, ...line }: DraftClaimItem) => ({
  category_id: line.category_id,
  expense_date: line.expense_date,
  amount: line.amount,
  description: line.description,
  invoice_number: line.invoice_number,
  attachment_urls: files.map(({ url }) => url),
  ...(line.invoice_metadata && { invoice_metadata: line.invoice_metadata }),
  ...(line.ai_suggested_category_id && { ai_suggested_category_id: line.ai_suggested_category_id }),
  ...(line.ai_confidence !== undefined && { ai_confidence: line.ai_confidence }),
  ...(line.ai_reasoning && { ai_reasoning: line.ai_reasoning }),
})
