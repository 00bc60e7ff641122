/*
 * Connects the bank account API with the functions that read, save and parse. Each change follows
 * one pattern: the save function does the work and returns the account as the API shows it, and
 * the audit record is built from that answer. Parsing gets a way to open transactions instead of
 * an open one, and records nothing.
 */
import { eq } from 'drizzle-orm'
import type { AuditAction } from '#domain/audit/labels.ts'
import type { BankAccount } from '#domain/banking/accounts/account.ts'
import { bankAccountsApi } from '#domain/banking/accounts/api.ts'
import type { Act } from '../../core/audit/audit.ts'
import { apart, serve } from '../../core/http/serve.ts'
import { checkSeen } from '../../core/seen.ts'
import { bankAccounts } from '../tables.ts'
import { parseBankAccount } from './parse-account.ts'
import { readBankAccounts, typedFields } from './read-accounts.ts'
import { changeBankAccount, createBankAccount, removeBankAccount } from './save-account.ts'

/**
 * The balance is added by hand because typedFields leaves it out.
 */
const factsOf = (account: BankAccount) => ({
  ...typedFields.pick(account),
  current_balance: account.current_balance,
})

const actOn = (action: AuditAction, { id, account_name }: BankAccount): Act => ({
  action,
  entityType: 'bank_account',
  entityId: id,
  entityDescription: account_name,
})

export const bankAccountRoutes = serve(bankAccountsApi, {
  // The filter arrives as text, so 'false' selects inactive accounts and a missing one selects
  // both. One row beyond mostRows is fetched, which tells a full list from one that goes on.
  list: ({ db, now, query: { is_active } }) =>
    readBankAccounts(db, now, {
      where: is_active ? eq(bankAccounts.isActive, is_active === 'true') : undefined,
      limit: bankAccountsApi.list.mostRows + 1,
    }),

  create: async ({ db, member, body, now, record }) => {
    const account = await createBankAccount(db, member.workspaceId, body, now)
    record({ ...actOn('create', account), newValues: factsOf(account) })
    return account
  },

  parse: apart(({ service, transact, member, body }) =>
    parseBankAccount(service.settings, transact, member, body.text),
  ),

  update: async ({ db, params, body, now, record }) => {
    const { before, after } = await changeBankAccount(db, params.id, body, now)
    const [oldValues, newValues] = [factsOf(before), factsOf(after)]
    // The new values are known only once the change is written, so the comparison with what the
    // member saw comes after it.
    checkSeen('该银行账户', body.seen, oldValues, newValues)
    record({ ...actOn('update', after), oldValues, newValues })
    return after
  },

  // The answer was read before the deletion, so the record can still tell what the account held.
  remove: async ({ db, params, now, record }) => {
    const account = await removeBankAccount(db, params.id, now)
    record({ ...actOn('delete', account), oldValues: factsOf(account) })
    return { id: account.id }
  },
})
