/*
 * Connects the endpoints for accounts and vouchers with the functions that do the work. Handlers
 * are matched by key with the entries of the two api definitions, take what they need from the
 * call and pass on its database and time. Where a voucher is written, moved or removed, authorOf
 * first makes the author out of user and member. Functions whose result is not passed on are
 * answered with a plain success.
 */
import { type Account, accountsApi, type JournalEntry, journalEntriesApi } from '#domain/bookkeeping/api.ts'
import type { VoucherStep } from '#domain/bookkeeping/vouchers.ts'
import type { Member, SignedIn } from '../core/access/access.ts'
import type { Db } from '../core/database/database.ts'
import { type CallOf, serve } from '../core/http/serve.ts'
import { existingId } from '../core/refusal.ts'
import { chooseAccount } from './account-roles.ts'
import {
  addDefaultAccounts,
  changeAccount,
  createAccount,
  listAccounts,
  readAccount,
  removeAccount,
} from './accounts.ts'
import { previewNextNumber } from './numbers.ts'
import { listVouchers, readVoucher } from './read-vouchers.ts'
import { reverseVoucher } from './reversal.ts'
import { moveVoucher } from './steps.ts'
import { taxWarnings, usualAccounts } from './voucher-help.ts'
import { authorOf, changeVoucher, linkPapers, removeVoucher, writeVoucher } from './vouchers.ts'

/**
 * The part of a call that all steps share. The body may be missing, and moveVoucher then gets
 * undefined as the reason.
 */
interface StepCall {
  params: { id: string }
  db: Db
  user: SignedIn
  member: Member
  now: Date
  body?: { reason: string } | undefined
}

/**
 * Makes the handler for one step, so that the five step routes differ in nothing but the name of
 * the step.
 */
const take =
  (step: VoucherStep) =>
  (call: StepCall): Promise<JournalEntry> =>
    moveVoucher(call.db, authorOf(call), call.params.id, step, call.now, call.body?.reason)

/**
 * Serves both update and replace, so the two behave alike.
 */
const saveAccount = ({ params, body, db, now }: CallOf<typeof accountsApi.update>): Promise<Account> =>
  changeAccount(db, existingId(params.id, '科目'), body, now)

export const accountRoutes = serve(accountsApi, {
  list: ({ db, query }) => listAccounts(db, query),
  one: ({ db, params }) => readAccount(db, params.id),
  create: ({ db, member, body, now }) => createAccount(db, member.workspaceId, body, now),
  update: saveAccount,
  replace: saveAccount,
  remove: async ({ db, params }) => {
    await removeAccount(db, params.id)
    return { success: true }
  },
  choose: async ({ db, member, body }) => {
    await chooseAccount(db, member.workspaceId, body)
    return { success: true }
  },
  // Recorded after the accounts are added, since only then is their number known. If adding fails,
  // nothing is recorded.
  initialize: async ({ db, member, record }) => {
    const created = await addDefaultAccounts(db, member.workspaceId)
    record({ action: 'create', entityType: 'account', entityDescription: '默认会计科目', affectedRows: created })
    return { success: true, created }
  },
})

export const voucherRoutes = serve(journalEntriesApi, {
  list: ({ query, db }) => listVouchers(db, query),
  one: ({ params, db }) => readVoucher(db, params.id),
  // The source is set here and not taken from the body. Papers can be linked only once the voucher
  // is stored, and the answer is the voucher as writeVoucher returned it.
  create: async ({ body, db, user, member, now }) => {
    const voucher = await writeVoucher(db, authorOf({ user, member }), body, { source: 'manual' }, now)
    await linkPapers(db, { user, member }, voucher)
    return voucher
  },
  update: ({ params, body, db, user, member, now }) =>
    changeVoucher(db, authorOf({ user, member }), params.id, body, now),
  remove: async ({ params, db, user, member, now }) => {
    await removeVoucher(db, authorOf({ user, member }), params.id, now)
    return { success: true }
  },
  submit: take('submit'),
  approve: take('approve'),
  reject: take('reject'),
  post: take('post'),
  unpost: take('unpost'),
  // Answers with the reversing voucher, so the id returned is not the one in the path.
  reverse: ({ params, db, user, member, now }) => reverseVoucher(db, authorOf({ user, member }), params.id, now),
  nextNumber: ({ body, db }) => previewNextNumber(db, body.p_entry_date),
  defaults: ({ db, now }) => usualAccounts(db, now),
  checkTax: async ({ db, body }) => ({ warnings: await taxWarnings(db, body) }),
})
