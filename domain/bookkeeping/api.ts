import { z } from 'zod'
import { endpoint, longBody, reply } from '../endpoint.ts'
import { Day } from '../inputs.ts'
import { SettlementCurrencyOptions, valuesOf } from '../options.ts'
import { Seen } from '../seen.ts'
import { hasVisibleSigns } from '../text.ts'
import { type AccountType, AccountTypes, type BalanceDirection } from './accounts.ts'
import { AccountChanges, Amount, ChosenId, NewAccount } from './inputs.ts'
import { type VoucherSource, VoucherSources, type VoucherStatus, type VoucherType } from './vouchers.ts'

/** Charts come whole. */
export const mostAccounts = 10_000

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
  /** Null where nobody reads it, such as that of a closed account. */
  email: string | null
}

export interface JournalEntryLine {
  id: string
  account_id: string
  account: { code: string; name: string }
  /** The draft waits for somebody to choose one of the accounts below it. */
  needs_part?: boolean
  debit_amount: string
  credit_amount: string
  description: string | null
  line_order: number
  /** These four only on lines in another currency than that of the books. */
  transaction_currency?: string
  transaction_debit?: string
  transaction_credit?: string
  exchange_rate_id?: string
  /** By what the line is told apart beside its account, where it is. */
  department_id?: string
  project_id?: string
  partner_id?: string
}

export interface JournalEntry {
  id: string
  entry_number: string
  entry_date: string
  description: string
  status: VoucherStatus
  source_type: VoucherSource
  voucher_type: VoucherType
  attachment_count: number
  attachment_urls: string[]
  total_debit: string
  total_credit: string
  /** What the voucher does to cash and bank deposits; below zero for money that leaves. */
  cash_effect: string
  lines: JournalEntryLine[]
  creator: Person | null
  approver: Person | null
  reviewer: Person | null
  created_at: string
  submitted_at: string | null
  approved_at: string | null
  reviewed_at: string | null
  reject_reason: string | null
  posted_at: string | null
  reverses_entry_id: string | null
  /** Another voucher takes it back, or will. */
  is_reversed: boolean
  /** It was made for a record such as wages, or takes back one that was: it can't be edited or unposted. */
  is_fixed: boolean
  bank_transaction_id: string | null
  updated_at: string
}

export interface VoucherStatusCounts {
  all: number
  draft: number
  pending_review: number
  /** The posted ones too. */
  approved: number
  to_post: number
  rejected: number
}

export interface JournalEntryList {
  entries: JournalEntry[]
  /** Of all vouchers in the range with that status and account, however they are searched. */
  total: number
  sums: { total_debit: string; total_credit: string }
  /** Where the next page begins; null on the last one. Long vouchers end a page before it is full. */
  next: string | null
  status_counts: VoucherStatusCounts
  pagination: { page: number; page_size: number; total_pages: number }
}

export interface TaxComplianceWarning {
  type: 'error' | 'warning' | 'info'
  code: string
  message: string
}

export interface BookkeepingDefaults {
  accounts: { accountCode: string }[]
  explanation: string
}

const VoucherPlace = z.string().regex(/^\d{4}-\d{2}-\d{2} .{1,60}$/, '列表位置已失效，请刷新后重试')

/** Where a voucher stands in the list, newest first: what comes `after` it, or `until` it. */
export const voucherPlace = ({ entry_date, entry_number }: Pick<JournalEntry, 'entry_date' | 'entry_number'>): string =>
  `${entry_date} ${entry_number}`

export const JournalEntryFilter = z.object({
  start_date: Day.optional(),
  end_date: Day.optional(),
  status: z
    .enum(['draft', 'pending_review', 'rejected', 'approved', 'to_post', 'pending', 'posted', 'voided'])
    .optional(),
  account_id: ChosenId.optional(),
  /** Neither of these two changes the counts per status. */
  source_type: z.enum(VoucherSources).optional(),
  search: z.string().trim().max(100).optional(),
  /** For those who count pages; the others follow `next`. */
  page: z.coerce.number().int().min(1).optional(),
  /** 0 gives the counts alone. */
  page_size: z.coerce.number().int().min(0).max(1000).default(100),
  after: VoucherPlace.optional(),
  until: VoucherPlace.optional(),
})

const VoucherLine = z.object({
  account_id: ChosenId,
  /** As the form showed it: once the account is divided, its id stands for the first one below it. */
  account_code: z.string().max(50).optional(),
  debit: Amount,
  credit: Amount,
  description: z.string().trim().max(500, '行摘要最多500个字符').optional(),
  transaction_currency: z.enum(valuesOf(SettlementCurrencyOptions), '请选择币种').optional(),
  transaction_debit: Amount.optional(),
  transaction_credit: Amount.optional(),
  exchange_rate_id: z.union([ChosenId, z.literal('')]).optional(),
  department_id: ChosenId.optional(),
  project_id: ChosenId.optional(),
  partner_id: ChosenId.optional(),
})

export const longestDescription = 500

const VoucherContent = z.object({
  date: Day,
  description: z
    .string('请填写凭证摘要')
    .trim()
    .refine(hasVisibleSigns, '请填写凭证摘要')
    .max(longestDescription, `凭证摘要最多${longestDescription}个字符`),
  lines: z.array(VoucherLine).max(1000, '一张凭证最多1000行，请拆分后保存'),
})

export const NewJournalEntry = VoucherContent.extend({
  /** What the form showed; the service gives the number, so that none is missing or stands twice. */
  entry_number: z.string().trim().max(50).optional(),
  voucher_type: z.literal('general').default('general'),
  attachment_count: z.number().int().min(0).max(10_000).default(0),
  attachment_urls: z.array(z.string().max(500)).max(50, '一张凭证最多50个附件').default([]),
  bank_transaction_id: ChosenId.optional(),
  invoice_id: ChosenId.optional(),
})
export type NewJournalEntry = z.input<typeof NewJournalEntry>

const Flag = z.enum(['true', 'false']).transform((text) => text === 'true')

/** Where something is posted at once below a divided account, and no name tells which part is meant. */
export interface AccountQuestion {
  role: string
  about: string
  accounts: { id: string; code: string; name: string }[]
}

export const accountsApi = {
  /** Whoever works with vouchers needs the accounts that they name. */
  list: endpoint('GET /api/accounts', ['accounts:view', 'entries:view'], {
    query: z.object({
      account_type: z.enum(valuesOf(AccountTypes)).optional(),
      is_active: Flag.optional(),
      is_system: Flag.optional(),
      level: z.coerce.number().int().optional(),
      parent_id: ChosenId.optional(),
      search: z.string().trim().optional(),
      limit: z.coerce.number().int().min(1).max(mostAccounts).optional(),
    }),
    mostRows: mostAccounts,
    reply: reply<Account[]>(),
  }),
  one: endpoint('GET /api/accounts/:id', ['accounts:view', 'entries:view'], { reply: reply<Account>() }),
  create: endpoint('POST /api/accounts', ['entries:edit', 'accounts:create'], {
    act: ['create', 'account'],
    body: NewAccount,
    reply: reply<Account>(),
  }),
  update: endpoint('PATCH /api/accounts/:id', ['entries:edit', 'accounts:edit'], {
    act: ['update', 'account'],
    body: AccountChanges.extend({ seen: Seen }),
    reply: reply<Account>(),
  }),
  replace: endpoint('PUT /api/accounts/:id', ['entries:edit', 'accounts:edit'], {
    act: ['update', 'account'],
    body: AccountChanges.extend({ seen: Seen }),
    reply: reply<Account>(),
  }),
  remove: endpoint('DELETE /api/accounts/:id', ['entries:delete', 'accounts:delete'], {
    act: ['delete', 'account'],
    reply: reply<{ success: true }>(),
  }),
  /** Answers an `AccountQuestion` for good; whoever was asked may. */
  choose: endpoint('PUT /api/account-choices', ['entries:edit', 'payroll:post', 'expense:approve'], {
    act: ['update', 'account'],
    body: z.object({ role: z.string().max(50), about: z.string().max(500), account_id: ChosenId }),
    reply: reply<{ success: true }>(),
  }),
  initialize: endpoint('POST /api/rpc/initialize_default_accounts', ['entries:edit', 'accounts:create'], {
    act: ['create', 'account'],
    reply: reply<{ success: true; created: number }>(),
  }),
}

export const journalEntriesApi = {
  list: endpoint('GET /api/journal-entries', 'entries:view', {
    query: JournalEntryFilter,
    reply: reply<JournalEntryList>(),
  }),
  /** The voucher of the opening balances has a line for each account. */
  one: endpoint('GET /api/journal-entries/:id', 'entries:view', {
    mostRows: mostAccounts,
    reply: reply<JournalEntry>(),
  }),
  create: endpoint('POST /api/journal-entries', ['entries:edit', 'entries:create'], {
    act: ['create', 'journal_entry'],
    largestBody: longBody,
    body: NewJournalEntry,
    reply: reply<JournalEntry>(),
  }),
  update: endpoint('PUT /api/journal-entries/:id', 'entries:edit', {
    act: ['update', 'journal_entry'],
    /** With `updated_at` as it was read, a change that somebody else made meanwhile isn't overwritten. */
    largestBody: longBody,
    body: VoucherContent.extend({ updated_at: z.iso.datetime().optional() }),
    reply: reply<JournalEntry>(),
  }),
  remove: endpoint('DELETE /api/journal-entries/:id', 'entries:delete', {
    act: ['delete', 'journal_entry'],
    reply: reply<{ success: true }>(),
  }),
  submit: endpoint('POST /api/journal-entries/:id/submit-review', 'entries:edit', {
    act: ['submit_review', 'journal_entry'],
    reply: reply<JournalEntry>(),
  }),
  approve: endpoint('POST /api/journal-entries/:id/approve', 'entries:approve', {
    act: ['approve', 'journal_entry'],
    reply: reply<JournalEntry>(),
  }),
  reject: endpoint('POST /api/journal-entries/:id/reject', 'entries:approve', {
    act: ['reject', 'journal_entry'],
    body: z.object({
      reason: z.string('请输入拒绝原因').trim().min(1, '请输入拒绝原因').max(500, '拒绝原因最多500个字符'),
    }),
    reply: reply<JournalEntry>(),
  }),
  post: endpoint('POST /api/journal-entries/:id/post', 'entries:post', {
    act: ['post', 'journal_entry'],
    reply: reply<JournalEntry>(),
  }),
  unpost: endpoint('POST /api/journal-entries/:id/unpost', 'entries:post', {
    act: ['unpost', 'journal_entry'],
    reply: reply<JournalEntry>(),
  }),
  /** Answers with the second voucher, which takes back the first. */
  reverse: endpoint('POST /api/journal-entries/:id/reverse', 'entries:post', {
    act: ['reverse', 'journal_entry'],
    reply: reply<JournalEntry>(),
  }),
  nextNumber: endpoint('POST /api/rpc/generate_entry_number', 'entries:view', {
    isLogged: false,
    body: z.object({ p_entry_date: Day }),
    reply: reply<string>(),
  }),
  /** The accounts that this company uses most. */
  defaults: endpoint('GET /api/ai/bookkeeping/defaults', 'entries:view', { reply: reply<BookkeepingDefaults>() }),
  /** Takes a voucher that is still being typed. */
  checkTax: endpoint('POST /api/tax-compliance/validate-entry', 'entries:view', {
    isLogged: false,
    largestBody: longBody,
    body: z.object({
      entry_date: z.string().max(30),
      lines: z
        .array(
          z.object({
            account_id: z.string().max(50),
            debit_amount: z.union([z.string().max(50), z.number()]),
            credit_amount: z.union([z.string().max(50), z.number()]),
          }),
        )
        .max(1000),
    }),
    reply: reply<{ warnings: TaxComplianceWarning[] }>(),
    isBackground: true,
  }),
}
