import { inArray, or } from 'drizzle-orm'
import { z } from 'zod'
import { Amount, ChosenId } from '#domain/bookkeeping/inputs.ts'
import { VoucherStatusBadges } from '#domain/bookkeeping/vouchers.ts'
import { Day } from '#domain/inputs.ts'
import { formatAmount, parseAmount } from '#domain/money.ts'
import { type AgentTool, papersOf, tool } from '../agent/index.ts'
import type { Db } from '../core/database.ts'
import { refuse } from '../core/refusal.ts'
import { listEntries } from './read-entries.ts'
import { accounts } from './tables.ts'
import { checkVoucher } from './voucher-content.ts'
import { linkPapers, writeVoucher } from './vouchers.ts'

const queryEntries = tool({
  name: 'journal_entries.query',
  title: '查询凭证',
  description: '按状态、日期和摘要查询凭证，最新的在前',
  permission: 'entries:view',
  risk: 'read',
  input: z.object({
    status: z.enum(['draft', 'pending_review', 'rejected', 'approved', 'posted']).optional(),
    start_date: Day.optional(),
    end_date: Day.optional(),
    search: z.string().max(100).optional(),
  }),
  read: async ({ db, input }) => {
    const { entries, total, status_counts, next } = await listEntries(db, { ...input, page_size: 20 })
    const rows = entries.map(({ entry_number, entry_date, description, total_debit, status }) => ({
      entry_number,
      entry_date,
      description,
      amount: formatAmount(total_debit),
      status: VoucherStatusBadges[status].label,
    }))
    const lines = rows.map(
      (row) => `- ${row.entry_date} ${row.entry_number} ${row.description}，${row.amount}，${row.status}`,
    )
    // Those that a search finds are not counted.
    const counts = input.search ? { has_more: next !== null } : { total, status_counts }
    const all = input.search ? '还有更多' : `共 ${total} 张`
    const more = next ? `\n${all}，以上是最新的 ${rows.length} 张。` : ''
    return {
      data: { entries: rows, ...counts },
      text: rows.length > 0 ? lines.join('\n') + more : '没有符合条件的凭证。',
    }
  },
})

/** Models write amounts as text or as numbers; only the text is exact. */
const Money = z.preprocess((value) => (typeof value === 'number' ? String(value) : (value ?? '')), Amount)

const ProposedLine = z.object({
  accountId: z.string().optional().describe('科目 id；没有时给 accountCode'),
  accountCode: z.string().optional(),
  accountName: z.string().optional(),
  debitAmount: Money,
  creditAmount: Money,
  description: z.string().max(500).optional(),
})

const StoredEntry = z.object({
  entry_date: Day,
  description: z.string(),
  attachment_count: z.number(),
  attachment_urls: z.array(z.string()).default([]),
  lines: z.array(
    z.object({
      account_id: ChosenId,
      account_code: z.string(),
      debit: z.string(),
      credit: z.string(),
      description: z.string().optional(),
    }),
  ),
})
type StoredEntry = z.output<typeof StoredEntry>

const proposeEntry = tool({
  name: 'propose_journal_entry',
  title: '准备凭证方案',
  description: '为一笔业务准备记账凭证。不会写入账簿，用户确认后才保存为草稿凭证。日期和附件张数必须由用户给出。',
  permission: ['entries:create', 'entries:edit'],
  risk: 'write',
  plan: 'apply_journal_entry',
  input: z.object({
    entryDate: Day,
    description: z.string().trim().min(1, '请填写凭证摘要').max(500),
    attachmentCount: z.number('请填写附件张数').int().min(0).max(10_000),
    lines: z.array(ProposedLine).min(2, '请至少填写两条完整分录行').max(200),
  }),
  payload: StoredEntry,
  preview: async ({ db, input, now, run }) => {
    const { entryDate, description } = input
    const papers = run ? await papersOf(db, run) : []
    const count = Math.max(input.attachmentCount, papers.length)
    const known = await accountsNamed(db, input.lines)
    const lines = input.lines.map((line) => {
      const account = known.find(
        ({ id, code }) => id === line.accountId || code === (line.accountCode ?? line.accountId),
      )
      if (!account) {
        const name = line.accountCode ?? line.accountName ?? line.accountId
        throw refuse(422, 'ACCOUNT_NOT_FOUND', `没有科目 ${name}，请先在科目管理中创建或改用其他科目`)
      }
      const { debitAmount: debit, creditAmount: credit } = line
      return { account, debit, credit, ...(line.description && { description: line.description }) }
    })
    const stored = lines.map(({ account, ...line }) => ({
      ...line,
      account_id: account.id,
      account_code: account.code,
    }))
    await checkVoucher(db, { date: entryDate, description, lines: stored }, now)
    const sides = lines.map(({ account, debit, credit }) => {
      const side = parseAmount(debit) ? `借：${formatAmount(debit)}` : `贷：${formatAmount(credit)}`
      return `${side} ${account.code} ${account.name}`
    })
    return {
      input: {
        entry_date: entryDate,
        description,
        attachment_count: count,
        attachment_urls: papers.map(({ url }) => url),
        lines: stored,
      },
      summary: [
        `${entryDate} ${description}`,
        ...sides,
        `附件 ${count} 张${papers.length > 0 ? `：${papers.map(({ name }) => name).join('、')}` : ''}`,
      ].join('\n'),
    }
  },
  apply: async ({ db, input, member, userId, now }) => {
    await checkBinding(db, input)
    const { entry_date: date, ...voucher } = input
    const author = { workspaceId: member.workspaceId, userId }
    const source = input.attachment_urls.length > 0 ? 'ocr_invoice' : 'ai_sentence'
    const entry = await writeVoucher(db, author, { date, ...voucher }, { source }, now)
    await linkPapers(db, { user: { id: userId }, member }, entry)
    return { status: 'completed', journalId: entry.id, entryNumber: entry.entry_number }
  },
})

function accountsNamed(db: Db, lines: z.output<typeof ProposedLine>[]) {
  const names = lines
    .flatMap(({ accountId, accountCode }) => [accountId, accountCode])
    .filter((name) => name !== undefined)
  const ids = names.filter((name) => ChosenId.safeParse(name).success)
  return db
    .select({ id: accounts.id, code: accounts.code, name: accounts.name })
    .from(accounts)
    .where(or(inArray(accounts.id, ids), inArray(accounts.code, names)))
}

/** What was confirmed named these accounts; since then somebody may have given the code to another one. */
async function checkBinding(db: Db, { lines }: StoredEntry): Promise<void> {
  const ids = lines.map(({ account_id }) => account_id)
  const present = await db
    .select({ id: accounts.id, code: accounts.code })
    .from(accounts)
    .where(inArray(accounts.id, ids))
  const codes = new Map(present.map(({ id, code }) => [id, code]))
  if (lines.every(({ account_id, account_code }) => codes.get(account_id) === account_code)) return
  throw refuse(409, 'JOURNAL_ENTRY_ACCOUNT_BINDING_CHANGED', '科目信息已变化，请重新生成凭证方案')
}

export const bookkeepingTools: AgentTool[] = [queryEntries, proposeEntry]
