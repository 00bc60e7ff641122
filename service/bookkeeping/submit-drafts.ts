/*
 * Lets the assistant submit draft vouchers for review, but only once somebody has confirmed the
 * plan. A filter of dates or numbers, read from a sentence or given as input, goes to preview,
 * which looks up the drafts and replaces the filter by their ids and update times. card and apply
 * receive only that payload, so drafts written later don't join a plan. card locks the rows and
 * refuses if a time has changed, and apply then moves the vouchers one by one.
 */
import { and, asc, eq, gte, inArray, lte } from 'drizzle-orm'
import { z } from 'zod'
import { journalEntriesApi } from '#domain/bookkeeping/api.ts'
import { Day } from '#domain/inputs.ts'
import { formatAmount, sumOf } from '#domain/money.ts'
import { isQuery, type Said, tool } from '../agent/index.ts'
import { bookCurrencyOf } from '../core/companies/book-currency.ts'
import type { Db } from '../core/database/database.ts'
import { changedMeanwhile, Refusal, refuse } from '../core/refusal.ts'
import { checkChosen, moveVoucher } from './steps.ts'
import { vouchers } from './tables.ts'
import type { VoucherRow } from './vouchers.ts'

/**
 * Bounds both the numbers that may be named and the drafts that one plan takes.
 */
const most = 200

/**
 * With no field given, the filter takes in drafts of any day.
 */
const Wanted = z.object({
  start_date: Day.optional(),
  end_date: Day.optional(),
  entry_numbers: z.array(z.string().max(50)).min(1).max(most).optional().describe('只提交这几张时填写凭证号'),
})

/** "把本月的草稿凭证都提交审核" */
function submitAsked({ sentence }: Said) {
  // Questions are left to other tools. The sentence needs a word for review or draft and also a
  // verb of submitting.
  if (isQuery(sentence.text) || !/审核|复核|送审|草稿/.test(sentence.text) || !sentence.has(/提交|送审|上报/))
    return undefined
  // Matches numbers such as 记-202612-3: one Chinese character, six digits, then a counter.
  const number = sentence.take(/[一-鿿]-\d{6}-\d+/)
  if (!sentence.has(/草稿(?:状态)?的?凭证|未提交的?凭证|凭证草稿|凭证|草稿/) && !number) return undefined
  // These words are optional, so the result decides nothing.
  sentence.has(/(?:进行|去|给.{1,4})?(?:审核|复核)/)
  // A number beats a period: the days of the sentence are then not read.
  return { input: number ? { entry_numbers: [number] } : sentence.days() }
}

async function draftsWanted(db: Db, { start_date, end_date, entry_numbers }: z.output<typeof Wanted>) {
  // Conditions that are undefined drop out of the and(). One row more than allowed is fetched to
  // learn whether any are left: 201 found gives 200 drafts and hasMore, 200 found gives no
  // hasMore. The oldest come first.
  const found = await db
    .select()
    .from(vouchers)
    .where(
      and(
        eq(vouchers.status, 'draft'),
        start_date ? gte(vouchers.entryDate, start_date) : undefined,
        end_date ? lte(vouchers.entryDate, end_date) : undefined,
        entry_numbers && inArray(vouchers.entryNumber, entry_numbers),
      ),
    )
    .orderBy(asc(vouchers.entryDate), asc(vouchers.entryNumber))
    .limit(most + 1)
  return { drafts: found.slice(0, most), hasMore: found.length > most }
}

/** Parts those that can be submitted from the reasons why others can't. */
async function sorted(db: Db, drafts: readonly VoucherRow[]) {
  const ready: VoucherRow[] = []
  const problems: string[] = []
  for (const draft of drafts) {
    try {
      await checkChosen(db, draft)
      ready.push(draft)
    } catch (error) {
      // Only a refusal counts as a reason to leave a draft out; other errors end the preview.
      if (!(error instanceof Refusal)) throw error
      problems.push(error.message)
    }
  }
  return { ready, problems }
}

export const submitDrafts = tool({
  name: 'bookkeeping.submit_entry_review',
  title: '提交凭证审核',
  description: '把草稿凭证提交审核：一段日期内的、指定凭证号的，或全部。用户确认后才提交。',
  permission: journalEntriesApi.submit.access,
  risk: 'write',
  plan: 'submit_journal_entries',
  input: Wanted,
  asked: submitAsked,
  payload: z.object({ drafts: z.array(z.object({ id: z.uuid(), updated_at: z.string() })) }),
  preview: async ({ db, input }) => {
    const { drafts, hasMore } = await draftsWanted(db, input)
    if (drafts.length === 0) throw refuse(409, 'NO_DRAFTS', '没有可以提交审核的草稿凭证')
    const { ready, problems } = await sorted(db, drafts)
    // Each draft ends up in one of the two lists, so with none ready there is a first problem to
    // tell.
    if (ready.length === 0) throw refuse(422, 'JOURNAL_ENTRY_ACCOUNT_FORBIDDEN', problems[0] ?? '')
    return {
      input: { drafts: ready.map(({ id, updatedAt }) => ({ id, updated_at: updatedAt.toISOString() })) },
      subjects: ready.map(({ id }) => `submission ${id}`),
      warnings: [...problems, ...(hasMore ? [`一次最多提交 ${most} 张，其余的请在这之后再提交`] : [])],
    }
  },
  card: async ({ db, input }) => {
    // Maps each id to the time that preview saw, in the same ISO form, so that plain string
    // comparison is enough.
    const seen = new Map(input.drafts.map((draft) => [draft.id, draft.updated_at]))
    const drafts = await db
      .select()
      .from(vouchers)
      .where(inArray(vouchers.id, [...seen.keys()]))
      .orderBy(asc(vouchers.entryDate), asc(vouchers.entryNumber))
      .for('update')
    // The card doesn't tell their lines, which may be many.
    const changed = drafts.find(({ id, updatedAt }) => updatedAt.toISOString() !== seen.get(id))
    if (changed) throw changedMeanwhile(`凭证 ${changed.entryNumber} 刚被修改，请核对后重新生成方案`)
    const currency = await bookCurrencyOf(db)
    // Debits alone will do, as the table's check keeps both totals equal.
    const sum = formatAmount(sumOf(drafts.map(({ totalDebit }) => totalDebit)), currency)
    return {
      title: `提交 ${drafts.length} 张草稿凭证审核，合计 ${sum}`,
      fields: [
        {
          label: '凭证',
          entries: drafts.map(({ entryDate, entryNumber, description, totalDebit }) => ({
            title: `${entryDate} ${entryNumber}`,
            fields: [
              { label: '金额', value: formatAmount(totalDebit, currency) },
              { label: '摘要', value: description },
            ],
          })),
        },
      ],
    }
  },
  apply: async ({ db, member, userId, clock, input: { drafts } }) => {
    const ids = drafts.map(({ id }) => id)
    const author = { workspaceId: member.workspaceId, userId }
    // The first voucher that can't be moved throws and ends the loop; ids are returned only if all
    // went through.
    for (const id of ids) await moveVoucher(db, author, id, 'submit', clock())
    return { ids }
  },
})
