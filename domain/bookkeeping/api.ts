import { z } from 'zod'
import { endpoint, reply } from '../contract.ts'
import { isDay } from '../dates.ts'
import { parseAmount } from '../money.ts'
import type { AccountType, BalanceDirection } from './accounts.ts'
import type { VoucherSource, VoucherStatus } from './vouchers.ts'

export interface Account {
  id: string
  code: string
  name: string
  account_type: AccountType
  balance_direction: BalanceDirection
  level: number
  parent_id: string | null
  is_active: boolean
  is_system: boolean
  is_leaf: boolean
  description: string | null
}

export interface Person {
  full_name: string | null
  email: string
}

export interface JournalEntryLine {
  id: string
  account_id: string
  account: { code: string; name: string }
  debit_amount: string
  credit_amount: string
  description: string | null
  line_order: number
}

export interface JournalEntry {
  id: string
  entry_number: string
  entry_date: string
  description: string
  status: VoucherStatus
  source_type: VoucherSource
  voucher_type: string
  attachment_count: number
  total_debit: string
  total_credit: string
  lines: JournalEntryLine[]
  creator: Person | null
  approver: Person | null
  created_at: string
  approved_at: string | null
  updated_at: string
}

export interface VoucherStatusCounts {
  all: number
  draft: number
  pending_review: number
  approved: number
  rejected: number
}

export interface JournalEntryList {
  entries: JournalEntry[]
  total: number
  status_counts: VoucherStatusCounts
  pagination: { page: number; page_size: number; total_pages: number }
}

export const Day = z.string('请选择日期').refine(isDay, '请选择有效的日期')

const Amount = z
  .string('请填写金额')
  .refine((text) => text === '' || parseAmount(text) !== undefined, '金额格式不正确，最多两位小数')

const Id = z.uuid('请从列表中重新选择')

export const JournalEntryFilter = z.object({
  start_date: Day.optional(),
  end_date: Day.optional(),
  status: z.enum(['draft', 'pending_review', 'rejected', 'approved', 'pending', 'posted', 'voided']).optional(),
  account_id: Id.optional(),
  page: z.coerce.number().int().min(1).default(1),
  /** Without it all matches come; 0 gives the counts alone. */
  page_size: z.coerce.number().int().min(0).max(1000).optional(),
})

export const NewJournalEntry = z.object({
  date: Day,
  description: z.string('请填写凭证摘要').trim().min(1, '请填写凭证摘要').max(500, '凭证摘要最多500个字符'),
  voucher_type: z.literal('general').default('general'),
  attachment_count: z.number().int().min(0).max(10_000).default(0),
  lines: z
    .array(
      z.object({
        account_id: Id,
        debit: Amount,
        credit: Amount,
        description: z.string().trim().max(500, '行摘要最多500个字符').optional(),
      }),
    )
    .max(1000, '一张凭证最多1000行，请拆分后保存'),
})
export type NewJournalEntry = z.input<typeof NewJournalEntry>

export const accounts = {
  list: endpoint('GET /api/accounts', 'accounts:view', { reply: reply<Account[]>() }),
}

export const journalEntries = {
  list: endpoint('GET /api/journal-entries', 'entries:view', {
    query: JournalEntryFilter,
    reply: reply<JournalEntryList>(),
  }),
  one: endpoint('GET /api/journal-entries/:id', 'entries:view', { reply: reply<JournalEntry>() }),
  create: endpoint('POST /api/journal-entries', ['entries:edit', 'entries:create'], {
    body: NewJournalEntry,
    reply: reply<JournalEntry>(),
  }),
  submit: endpoint('POST /api/journal-entries/:id/submit-review', 'entries:edit', { reply: reply<JournalEntry>() }),
  approve: endpoint('POST /api/journal-entries/:id/approve', 'entries:approve', { reply: reply<JournalEntry>() }),
  post: endpoint('POST /api/journal-entries/:id/post', 'entries:post', { reply: reply<JournalEntry>() }),
  nextNumber: endpoint('POST /api/rpc/generate_entry_number', 'entries:view', {
    body: z.object({ p_entry_date: Day }),
    reply: reply<string>(),
  }),
}
