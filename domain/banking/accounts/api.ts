/*
 * Declares the endpoints for bank accounts, each pairing a method and path with a permission, its
 * input schema and its reply type. Reading needs `entries:view`, while changing, deleting and
 * parsing need `entries:edit`. An update takes the form of a new account plus `seen`.
 */
import { z } from 'zod'
import { endpoint, reply } from '../../endpoint.ts'
import { Seen } from '../../seen.ts'
import type { BankAccount } from './account.ts'
import { BankAccountFormSchema } from './account-form.ts'
import type { ParsedBankAccount } from './parsed-account.ts'

/**
 * The text to parse is trimmed before its length is checked, so blanks alone are refused.
 */
export const bankAccountsApi = {
  list: endpoint('GET /api/bank-accounts', 'entries:view', {
    query: z.object({ is_active: z.enum(['true', 'false']).optional() }),
    reply: reply<BankAccount[]>(),
  }),
  create: endpoint('POST /api/bank-accounts', 'entries:edit', {
    act: ['create', 'bank_account'],
    body: BankAccountFormSchema,
    reply: reply<BankAccount>(),
  }),
  /** Nothing of the text is kept. */
  parse: endpoint('POST /api/bank-accounts/ai-parse', 'entries:edit', {
    isLogged: false,
    body: z.object({
      text: z.string('请粘贴账户资料').trim().min(1, '请粘贴账户资料').max(20_000, '文字过长，请只粘贴账户资料'),
    }),
    reply: reply<ParsedBankAccount>(),
  }),
  update: endpoint('PATCH /api/bank-accounts/:id', 'entries:edit', {
    act: ['update', 'bank_account'],
    body: BankAccountFormSchema.extend({ seen: Seen }),
    reply: reply<BankAccount>(),
  }),
  /** Its lines and records go with it; the vouchers stay. */
  remove: endpoint('DELETE /api/bank-accounts/:id', 'entries:edit', {
    act: ['delete', 'bank_account'],
    reply: reply<{ id: string }>(),
  }),
}
