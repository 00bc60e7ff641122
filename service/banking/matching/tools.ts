/*
 * Lets the assistant look for vouchers that fit a bank line, match one and undo a match. Looking
 * only reads; the two writing tools are split into a preview that refuses what can't be done, a
 * card that shows a person what would change, and an `apply` that does it. `apply` goes through
 * the same `matchLine` and `unmatchLine` as the HTTP routes, which check everything again under
 * their locks, since things may have changed after the preview.
 */
import { z } from 'zod'
import type { PlanValue } from '#domain/agent/plans/plans.ts'
import { reconciliationMatchesApi } from '#domain/banking/matching/api.ts'
import { formatAmount } from '#domain/money.ts'
import { type AgentTool, tool } from '../../agent/index.ts'
import { readVoucher } from '../../bookkeeping/index.ts'
import { bookCurrencyOf } from '../../core/companies/book-currency.ts'
import type { Db } from '../../core/database/database.ts'
import { refuse } from '../../core/refusal.ts'
import { lineOf } from '../lines/read-lines.ts'
import { lineFields, lineInWords } from '../lines/tools.ts'
import { findCandidates } from './candidates.ts'
import { matchLine, obstacleTo, unmatchLine } from './match-lines.ts'

const LineId = z.uuid('请先查询银行流水并选择其中一笔')
const EntryId = z.uuid('请先查询可匹配的凭证并选择其中一张')

const findForLine = tool({
  name: 'reconciliation_matches.find_candidates',
  title: '查找可匹配的凭证',
  description: '为一笔银行流水查找可匹配的已过账凭证，金额和方向相同的在前',
  permission: reconciliationMatchesApi.candidates.access,
  risk: 'read',
  input: z.object({
    bankTransactionId: LineId,
    search: z.string().trim().max(100).optional().describe('凭证摘要或凭证号中的文字'),
  }),
  read: async ({ db, input: { bankTransactionId, search } }) => {
    const line = await lineOf(db, bankTransactionId)
    // The account comes from the line itself, so the caller can't pair a line with the candidates
    // of some other account.
    const wanted = { bank_account_id: line.bankAccountId, bank_transaction_id: line.id, search, limit: 10 }
    const { entries, total } = await findCandidates(db, wanted)
    const currency = await bookCurrencyOf(db)
    const found = entries.map(
      (voucher) =>
        `- ${voucher.entry_date} ${voucher.entry_number} ${voucher.description}，${formatAmount(voucher.total_debit, currency)}`,
    )
    // With 23 found and 10 listed, the text ends by saying that there are 23 and that these are
    // the nearest 10; when all are listed, nothing is added.
    const more = total > entries.length ? `\n共 ${total} 张，以上是最接近的 ${entries.length} 张。` : ''
    return {
      data: { line: lineInWords(line), entries, total },
      text: `${lineInWords(line)}：\n${found.join('\n') || '没有可匹配的凭证。'}${more}`,
    }
  },
})

/**
 * Shared by both cards, so that a voucher looks the same whether it is matched or let go. Its
 * total is written in the currency of the books.
 */
async function voucherFields(db: Db, id: string): Promise<PlanValue[]> {
  const { entry_number, entry_date, total_debit, description } = await readVoucher(db, id)
  const amount = formatAmount(total_debit, await bookCurrencyOf(db))
  return [
    { label: '凭证', value: `${entry_number} ${entry_date} ${amount}` },
    { label: '凭证摘要', value: description },
  ]
}

const Matched = z.object({
  bankTransactionId: LineId,
  journalEntryId: EntryId,
  notes: z.string().trim().max(2000, '备注最多2000个字符').nullish(),
})

const match = tool({
  name: 'reconciliation_matches.match',
  title: '匹配银行流水',
  description: '把一笔银行流水与一张已过账凭证匹配。用户确认后才匹配。',
  permission: reconciliationMatchesApi.match.access,
  risk: 'write',
  plan: 'match_bank_transaction',
  input: Matched,
  payload: Matched,
  // `obstacleTo` reads without locking: no obstacle here is no promise that the match will still
  // succeed in `apply`.
  preview: async ({ db, input }) => {
    const { bankTransactionId: lineId, journalEntryId: entryId } = input
    const obstacle = await obstacleTo(db, { lineId, entryId })
    if (obstacle) throw obstacle
    return { input, subjects: [`bank line ${lineId}`] }
  },
  // Notes are shown just when they would change those of the line, with the old ones as `before`
  // if there are any.
  card: async ({ db, input: { bankTransactionId, journalEntryId, notes } }) => {
    const line = await lineOf(db, bankTransactionId)
    return {
      title: '匹配银行流水与凭证',
      fields: [
        ...lineFields(line),
        ...(await voucherFields(db, journalEntryId)),
        // Without a new one, the line keeps its own.
        ...(notes && notes !== line.notes
          ? [{ label: '备注', value: notes, ...(line.notes && { before: line.notes }) }]
          : []),
      ],
    }
  },
  apply: async ({ db, member, userId, clock, input }) => {
    const { bankTransactionId: lineId, journalEntryId: entryId, notes } = input
    const author = { workspaceId: member.workspaceId, userId }
    // Null and blank notes both become undefined here, which `matchLines` turns into a null for
    // its `coalesce`, and so the line's notes survive. A blank string passed on as it is would
    // overwrite them.
    await matchLine(db, { lineId, entryId }, { author, how: 'manual', notes: notes || undefined }, clock())
    return { bankTransactionId: lineId, journalEntryId: entryId }
  },
})

const Unmatched = z.object({ bankTransactionId: LineId })

const unmatch = tool({
  name: 'reconciliation_matches.unmatch',
  title: '取消匹配银行流水',
  description: '取消一笔银行流水与其凭证的匹配；凭证本身不变。用户确认后才取消。',
  permission: reconciliationMatchesApi.unmatch.access,
  risk: 'write',
  plan: 'unmatch_bank_transaction',
  input: Unmatched,
  payload: Unmatched,
  // Refuses before anyone is asked to confirm; `unmatchLine` answers with the same code if the
  // match disappears later.
  preview: async ({ db, input }) => {
    const line = await lineOf(db, input.bankTransactionId)
    if (!line.matchedJournalEntryId) {
      throw refuse(409, 'BANK_TRANSACTION_NOT_MATCHED', '这笔银行流水没有匹配凭证，无需取消')
    }
    return { input, subjects: [`bank line ${line.id}`] }
  },
  card: async ({ db, input }) => {
    const line = await lineOf(db, input.bankTransactionId)
    const { matchedJournalEntryId: entryId } = line
    // The match may be gone by the time the card is drawn; then it shows the line alone.
    return {
      title: '取消银行流水与凭证的匹配',
      fields: [...lineFields(line), ...(entryId ? await voucherFields(db, entryId) : [])],
    }
  },
  apply: async ({ db, clock, input: { bankTransactionId } }) => {
    await unmatchLine(db, bankTransactionId, clock())
    return { bankTransactionId }
  },
})

export const matchingTools: AgentTool[] = [findForLine, match, unmatch]
