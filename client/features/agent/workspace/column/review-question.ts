import { reviewRequest } from '#domain/agent/conversations/page-sentences.ts'
import type { Question } from '../../conversations/send.ts'
import type { ComposerDraft } from '../../state/state.ts'

/** Files without words are a contract to be reviewed; how, only counts for files. */
export function reviewQuestion(
  { text, attachments, reviewFocus }: Pick<ComposerDraft, 'text' | 'attachments' | 'reviewFocus'>,
  reviewPerspective: Question['reviewPerspective'],
): Question {
  if (attachments.length === 0) return { question: text.trim() }
  const focus = reviewFocus.trim()
  const question = text.trim() || `${reviewRequest}${focus && `，特别关注：${focus}`}`
  return { question, attachments, reviewPerspective, ...(focus && { reviewInstructions: focus }) }
}
