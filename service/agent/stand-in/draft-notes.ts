import type { DraftVoucher, SpokenPayment } from '#domain/agent/conversations/records.ts'
import { draftVouchersOf } from '#domain/agent/drafts/draft-replies.ts'
import type { ModelMessage } from '../../ai/index.ts'
import type { Db } from '../../core/database/database.ts'
import { announce, happening } from '../../core/events.ts'
import type { MessageRow } from '../conversations/conversations.ts'

/** A voucher that an earlier answer has drafted, in the words of the tools that take it back. */
export interface NotedVoucher {
  id: string
  entryDate?: string
  description?: string
  attachmentCount?: number
  attachmentUrls?: string[]
  /** A name tells which part is meant of an account that is divided. */
  lines: { accountCode: string; accountName?: string; debitAmount: number; creditAmount: number }[]
  said?: SpokenPayment
  /** Once it is booked. */
  entryNumber?: string
}

export interface NotedDraft {
  draftSessionId: string
  vouchers: NotedVoucher[]
  /** What was asked about them last. */
  lacking?: string[]
  /** They have been complete. */
  hasPlan?: boolean
}

/** Whoever books drafts tells which vouchers there are of each now, by entry. */
export const draftsRecalled = happening<ReadonlyMap<string, Map<string, string>>>()

export const draftMark = '【凭证草稿】'
/** Of a draft with hundreds of vouchers, or of many drafts, a model would hardly read anything else. */
const longestNote = 20_000
const mostNotes = 5

/**
 * Told after the newest answer of each draft, so that a later sentence can complete or correct it: as material, for
 * within the answer a model would take it for the way to answer.
 */
export async function notesOnDrafts(
  db: Db,
  messages: readonly MessageRow[],
): Promise<(message: MessageRow) => ModelMessage[]> {
  const newest = new Map<string, MessageRow>()
  for (const row of messages) {
    const { draft_session_id: id } = row.fields
    if (!id) continue
    newest.delete(id)
    newest.set(id, row)
  }
  const told = new Map([...newest].slice(-mostNotes))
  const booked = new Map([...told.keys()].map((draft) => [draft, new Map<string, string>()]))
  await announce(db, draftsRecalled, booked)
  return (message) => {
    const { draft_session_id: draftSessionId } = message.fields
    if (!draftSessionId || told.get(draftSessionId) !== message) return []
    const vouchers = draftVouchersOf(message.fields).map((voucher) =>
      noted(voucher, booked.get(draftSessionId)?.get(voucher.draft_entry_id)),
    )
    const { pending_slots: lacking = [] } = message.fields
    const text = JSON.stringify({
      draftSessionId,
      vouchers,
      ...(lacking.length > 0 && { lacking }),
      ...(message.planId && { hasPlan: true }),
    } satisfies NotedDraft)
    return text.length > longestNote ? [] : [{ role: 'user', content: draftMark + text }]
  }
}

const noted = (
  { draft_entry_id: id, voucher, entries }: DraftVoucher,
  entryNumber: string | undefined,
): NotedVoucher => ({
  id,
  ...voucher,
  lines: entries.map(({ account_code: accountCode, debit_amount: debitAmount, credit_amount: creditAmount }) => ({
    accountCode,
    debitAmount,
    creditAmount,
  })),
  ...(entryNumber && { entryNumber }),
})

/** The drafts that the conversation tells of, the newest last. */
export const draftsIn = (messages: readonly ModelMessage[]): NotedDraft[] =>
  messages.flatMap(({ role, content }) => {
    if (role !== 'user' || !content.startsWith(draftMark)) return []
    try {
      return [JSON.parse(content.slice(draftMark.length))]
    } catch {
      // Somebody has written the mark by hand.
      return []
    }
  })
