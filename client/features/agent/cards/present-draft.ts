import type { AgentMessage, VoucherProposal } from '#domain/agent/conversations/records.ts'
import type { BookkeepingDraftSession, DraftEntry } from '#domain/agent/drafts/drafts.ts'
import type { ActionPlan } from '#domain/agent/plans/plans.ts'
import type { StoredFile } from '#domain/files.ts'
import { isRecord } from '#domain/records.ts'

export const headOf = ({ fields: { entryDate, description, attachmentCount } }: DraftEntry): VoucherProposal => ({
  ...(entryDate.value && { entryDate: entryDate.value }),
  ...(description.value && { description: description.value }),
  ...(attachmentCount.value !== undefined && { attachmentCount: attachmentCount.value }),
})

/** Whether a plan would book a single voucher, which can then be drawn in place of the plan's words. */
export const isForOneVoucher = (plan: ActionPlan | undefined): plan is ActionPlan =>
  plan?.status === 'pending' && plan.tool_name === 'apply_journal_entry' && Array.isArray(plan.input_payload.lines)

/** What stands beside a plan's button is what it books, and nothing else. */
function plannedVoucher({ input_payload: input }: ActionPlan): Partial<AgentMessage> {
  const lines = Array.isArray(input.lines) ? input.lines.filter(isRecord) : []
  return {
    voucher: {
      entryDate: String(input.entry_date),
      description: String(input.description),
      attachmentCount: Number(input.attachment_count),
      attachmentUrls: Array.isArray(input.attachment_urls) ? input.attachment_urls.map(String) : [],
    },
    entries: lines.map(({ account_code, account_name, debit, credit, description }) => ({
      account_code: String(account_code),
      account_name: String(account_name),
      debit_amount: Number(debit),
      credit_amount: Number(credit),
      ...(typeof description === 'string' && { description }),
    })),
  }
}

/** An answer with its draft as it stands by now: as the plan has it, or with what was typed since. */
export function withPresentDraft(message: AgentMessage, draft: BookkeepingDraftSession | undefined): AgentMessage {
  if (isForOneVoucher(message.actionPlan)) return { ...message, ...plannedVoucher(message.actionPlan) }
  const [entry, ...others] = draft?.entries ?? []
  return entry && others.length === 0 ? { ...message, voucher: headOf(entry), entries: entry.originalEntries } : message
}

const sentElsewhere = { fileId: '', sha256: '', name: '其他附件', mimeType: '', sizeBytes: 0 }

/** The files of a draft; most were sent with one of the questions before it. */
export function papersOf({ voucher }: AgentMessage, messages: readonly AgentMessage[]): StoredFile[] {
  const urls = voucher?.attachmentUrls ?? []
  if (urls.length === 0) return []
  const sent = new Map(messages.flatMap(({ attachments = [] }) => attachments.map((file) => [file.url, file])))
  return urls.map((url) => sent.get(url) ?? { ...sentElsewhere, url })
}
