/*
 * Sends what a person has added to a draft back to the assistant as a new message of the same
 * surface.
 */
import type { AgentSurface, VoucherProposal } from '#domain/agent/conversations/records.ts'
import { draftCompletion, slotsFilled } from '#domain/agent/drafts/form-sentences.ts'
import { sendMessageForSurface } from '../page/surroundings.ts'
import type { SlotValues } from './bookkeeping-slot-form.tsx'

/** Has the newest draft made anew with what its person has added. */
export async function requestVoucherCompletion(surface: AgentSurface, values: VoucherProposal): Promise<void> {
  // No sentence means nothing to ask, so no message goes out.
  const question = draftCompletion(values)
  if (question) await sendMessageForSurface(surface, { question })
}

export async function submitSlotValues(surface: AgentSurface, values: SlotValues): Promise<void> {
  // The question is a fixed sentence; the values themselves travel beside it as structured input.
  const structuredInput = { kind: 'bookkeeping_slot_values', values }
  await sendMessageForSurface(surface, { question: slotsFilled, structuredInput })
}
