/*
 * Gathers the bookkeeping tools for the assistant and defines the one that queries vouchers. A
 * sentence is turned into a status, days or a search, which listVouchers answers with one page.
 * From that page come the rows as data, the same rows as text, and a link card if the journal page
 * can show the same selection.
 */
import { z } from 'zod'
import { VoucherStatusLabels } from '#domain/bookkeeping/vouchers.ts'
import { Day } from '#domain/inputs.ts'
import { formatAmount } from '#domain/money.ts'
import { type AgentTool, newestShown, tool } from '../agent/index.ts'
import { bookCurrencyOf } from '../core/companies/book-currency.ts'
import { accountTools } from './account-tools.ts'
import { listVouchers } from './read-vouchers.ts'
import { submitDrafts } from './submit-drafts.ts'
import { proposeVoucher, proposeVouchers } from './voucher-plans.ts'

const VoucherQuery = z.object({
  status: z.enum(['draft', 'pending_review', 'rejected', 'approved', 'posted']).optional(),
  start_date: Day.optional(),
  end_date: Day.optional(),
  search: z.string().max(100).optional(),
})

/** The page can show vouchers of a status; what a search has found it finds only by hand. */
function linkTo({ status, search, ...days }: z.output<typeof VoucherQuery>, summary: string) {
  // An empty object adds nothing when the caller spreads it into its result.
  if (!status || search) return {}
  // days holds what is left of the query, the start and end date, as in
  // status=draft&start_date=2026-12-01.
  const href = `/journal-entries?${new URLSearchParams({ status, ...days })}`
  const title = `${VoucherStatusLabels[status]}凭证`
  return { reply: { result_cards: [{ kind: 'query_result' as const, id: href, title, summary, href }] } }
}

const queryVouchers = tool({
  name: 'journal_entries.query',
  title: '查询凭证',
  description: '按状态、日期和摘要查询凭证，最新的在前',
  permission: 'entries:view',
  isBasic: true,
  risk: 'read',
  input: VoucherQuery,
  // A voucher number is taken first and then makes up the whole query, without status or days.
  // Review is looked for before draft, so a sentence with both words asks for pending_review.
  // Without a number, a status or the word 凭证 the sentence isn't for this tool.
  asked: ({ sentence }) => {
    const search = sentence.take(/[一-鿿]-\d{6}-\d+/)
    const status = sentence.has(/待审核?|审核/) ? 'pending_review' : sentence.has(/草稿/) ? 'draft' : undefined
    if (!sentence.has(/凭证/) && !search && !status) return undefined
    return { input: search ? { search } : { status, ...sentence.days(), search: sentence.name() } }
  },
  read: async ({ db, input }) => {
    const currency = await bookCurrencyOf(db)
    // Asks for the newest 20; next is null once nothing follows them.
    const { entries, total, sums, status_counts, next } = await listVouchers(db, { ...input, page_size: 20 })
    const rows = entries.map(({ entry_number, entry_date, description, total_debit, status }) => ({
      entry_number,
      entry_date,
      description,
      amount: formatAmount(total_debit, currency),
      status: VoucherStatusLabels[status],
    }))
    const lines = rows.map(
      (row) => `- ${row.entry_date} ${row.entry_number} ${row.description}，${row.amount}，${row.status}`,
    )
    // Those that a search finds are not counted.
    const counts = input.search ? { has_more: next !== null } : { total, status_counts }
    // With 22 vouchers the text tells the total; for a search the total is passed as undefined,
    // and the text says only that there are more.
    const more = next ? newestShown(rows.length, input.search ? undefined : total, '张') : ''
    // Where total is 0, false is spread, which adds no card.
    return {
      data: { entries: rows, ...counts },
      text:
        rows.length > 0
          ? lines.join('\n') + more
          : `没有${input.search ? `含“${input.search}”且` : ''}符合条件的凭证。`,
      ...(total > 0 && linkTo(input, `${total} 张，合计 ${formatAmount(sums.total_debit, currency)}`)),
    }
  },
})

export const bookkeepingTools: AgentTool[] = [
  queryVouchers,
  proposeVoucher,
  proposeVouchers,
  submitDrafts,
  ...accountTools,
]
