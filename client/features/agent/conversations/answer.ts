/*
 * Turns the frames of one streamed answer into changes of the message with the same run id.
 * answerWriter keeps the text, reasoning, events and other reply fields between frames, so each
 * stream needs a writer of its own. Frames go into write one by one, and done merges everything
 * gathered through completed. Afterwards the caller can ask isDone whether the answer really came
 * to its end.
 */
import { ApiError } from '#client/core/request/api-error.ts'
import { type AgentMessage, type ReplyFields, replyFieldsOf } from '#domain/agent/conversations/records.ts'
import { type AgentRunEvent, type AgentStreamEvent, isRunEvent } from '#domain/agent/conversations/stream.ts'
import type { ActionPlan } from '#domain/agent/plans/plans.ts'
import { applyDraftFromReply } from '../state/drafts.ts'
import { adopt, changeMessage, withPlan } from '../state/state.ts'

type Reply = ReplyFields & { module?: string; action_plan?: ActionPlan }

/** A message once its answer is complete. */
export const completed = (message: AgentMessage, content: string, reply: Reply): Partial<AgentMessage> => ({
  ...(message.reasoning && { reasoning: message.reasoning }),
  ...replyFieldsOf({ ...reply }),
  content,
  module: reply.module ?? 'general',
  ...withPlan(message, reply.action_plan),
})

/** Takes the frames of a streamed answer, in their order, into its message. */
export function answerWriter(runId: string) {
  let text = ''
  let reasoning = ''
  // Gathers fields from run events, metadata, sources and entries. They reach the message together
  // at done.
  let reply: Reply = {}
  let isDone = false
  const events = new Map<number, AgentRunEvent>()

  function take(event: AgentRunEvent): void {
    // Events of other runs and repeated sequences are passed over.
    if (event.run_id !== runId || events.has(event.sequence)) return
    events.set(event.sequence, event)
    const structured_events = [...events.values()].sort((one, other) => one.sequence - other.sequence)
    // Kept in the reply as well, because the finished message is built from it.
    reply = { ...reply, structured_events }
    changeMessage(runId, (message) => ({ structured_events, ...withPlan(message, event.payload?.action_plan) }))
  }

  function write(frame: AgentStreamEvent): void {
    if (isRunEvent(frame)) {
      take(frame)
    } else if (frame.type === 'content') {
      text += frame.content
      changeMessage(runId, () => ({ content: text }))
    } else if (frame.type === 'reasoning') {
      reasoning += frame.reasoning
      changeMessage(runId, () => ({ reasoning }))
    } else if (frame.type === 'progress') {
      // Progress only fills the gap before the first text.
      if (!text) changeMessage(runId, () => ({ content: frame.message }))
    } else if (frame.type === 'error') {
      // Leaves through write to whoever feeds the frames, and isDone stays false.
      throw new ApiError(frame.error || 'Streaming failed', { code: frame.code ?? 'AGENT_FAILED' })
    } else if (frame.type === 'done') {
      isDone = true
      changeMessage(runId, (message) => completed(message, text, reply))
      applyDraftFromReply(runId)
    } else if (['metadata', 'sources', 'entries'].includes(frame.type)) {
      // The type belongs to the frame, not to the reply. Of equal fields the later frame wins.
      const { type: _, ...fields } = frame
      reply = { ...reply, ...fields }
      if (frame.type === 'metadata' && frame.answer !== undefined) {
        // A full answer replaces the pieces so far, even if it is empty: after "ab", an answer
        // "xyz" leaves "xyz", and further content is added to that.
        text = frame.answer
        changeMessage(runId, () => ({ content: text, reasoning: '' }))
      }
      if (frame.type === 'metadata' && frame.session_id && frame.chat_id) {
        adopt({ sessionId: frame.session_id, chatId: frame.chat_id })
      }
    }
  }
  // A function, since a plain value would stay at the false it had when the writer was made.
  return { write, isDone: () => isDone }
}
