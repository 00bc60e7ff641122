import type { AgentSurface, VoucherProposal } from '#domain/agent/conversations/records.ts'
import { VoucherFieldLabels } from '#domain/agent/drafts/slots.ts'
import { sendMessageForSurface } from '../page/surroundings.ts'
import type { SlotValues } from './bookkeeping-slot-form.tsx'

/** Has the newest draft made anew with what its person has added. */
export async function requestVoucherCompletion(surface: AgentSurface, values: VoucherProposal): Promise<void> {
  const { entryDate, description, attachmentCount } = values
  const told = Object.entries({ entryDate, description, attachmentCount }).flatMap(([field, value]) =>
    value === undefined || value === ''
      ? []
      : [`${VoucherFieldLabels[field as keyof typeof VoucherFieldLabels]}：${value}`],
  )
  if (told.length === 0) return
  const question = `请基于上一份凭证草稿补全并重新生成可确认方案。${told.join('；')}。未提供的信息请继续明确追问，不要使用默认值。`
  await sendMessageForSurface(surface, { question })
}

export async function submitSlotValues(surface: AgentSurface, values: SlotValues): Promise<void> {
  const structuredInput = { kind: 'bookkeeping_slot_values', values }
  await sendMessageForSurface(surface, {
    question: '已通过表单补充记账信息，请继续当前记账流程。',
    structuredInput,
  })
}
