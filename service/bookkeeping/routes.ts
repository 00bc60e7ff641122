import type { AuditAction } from '#domain/audit/labels.ts'
import { type Account, accountsApi, type JournalEntry, journalEntriesApi } from '#domain/bookkeeping/api.ts'
import type { VoucherStep } from '#domain/bookkeeping/vouchers.ts'
import { toDecimal } from '#domain/money.ts'
import type { Member, SignedIn } from '../core/access/access.ts'
import { type Act, changedValues } from '../core/audit/audit.ts'
import type { Db } from '../core/database/database.ts'
import { serve } from '../core/http/serve.ts'
import { existingId } from '../core/refusal.ts'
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
import './tell-reviewers.ts'
import { authorOf, changeVoucher, linkPapers, removeVoucher, writeVoucher } from './vouchers.ts'

const act = (action: AuditAction, entry: JournalEntry): Act => ({
  action,
  entityType: 'journal_entry',
  entityId: entry.id,
  entityDescription: `${entry.entry_number} ${entry.description}`,
  newValues: { status: entry.status, date: entry.entry_date, total: entry.total_debit },
})

interface StepCall {
  params: { id: string }
  db: Db
  user: SignedIn
  member: Member
  now: Date
  record: (act: Act) => void
  body?: { reason: string } | undefined
}

const take =
  (step: VoucherStep, action: AuditAction) =>
  async (call: StepCall): Promise<JournalEntry> => {
    const { params, db, now, record, body } = call
    const entry = await moveVoucher(db, authorOf(call), params.id, step, now, body?.reason)
    record(act(action, entry))
    return entry
  }

const accountAct = (action: AuditAction, { id, code, name }: Account): Act => ({
  action,
  entityType: 'account',
  entityId: id,
  entityDescription: `${code} ${name}`,
})

interface AccountChange {
  params: { id: string }
  body: { name?: string | undefined; description?: string | null | undefined; is_active?: boolean | undefined }
  db: Db
  now: Date
  record: (act: Act) => void
}

async function saveAccount({ params, body, db, now, record }: AccountChange): Promise<Account> {
  const { before, after } = await changeAccount(db, existingId(params.id, '科目'), body, now)
  record({ ...accountAct('update', after), ...changedValues(before, after) })
  return after
}

export const accountRoutes = serve(accountsApi, {
  list: ({ db, query }) => listAccounts(db, query),
  one: ({ db, params }) => readAccount(db, params.id),
  create: async ({ db, member, body, now, record }) => {
    const account = await createAccount(db, member.workspaceId, body, now)
    record(accountAct('create', account))
    return account
  },
  update: saveAccount,
  replace: saveAccount,
  remove: async ({ db, params, record }) => {
    record(accountAct('delete', await removeAccount(db, params.id)))
    return { success: true }
  },
  initialize: async ({ db, member, record }) => {
    const created = await addDefaultAccounts(db, member.workspaceId)
    record({ action: 'create', entityType: 'account', entityDescription: '默认会计科目', affectedRows: created })
    return { success: true, created }
  },
})

export const voucherRoutes = serve(journalEntriesApi, {
  list: ({ query, db }) => listVouchers(db, query),
  one: ({ params, db }) => readVoucher(db, params.id),
  create: async ({ body, db, user, member, now, record }) => {
    const entry = await writeVoucher(db, authorOf({ user, member }), body, { source: 'manual' }, now)
    await linkPapers(db, { user, member }, entry)
    record(act('create', entry))
    return entry
  },
  update: async ({ params, body, db, user, member, now, record }) => {
    const { before, after } = await changeVoucher(db, authorOf({ user, member }), params.id, body, now)
    const { status, entryDate: date, description, totalDebit } = before
    const oldValues = { status, date, description, total: toDecimal(totalDebit) }
    const newValues = { ...act('update', after).newValues, description: after.description }
    record({ ...act('update', after), ...changedValues(oldValues, newValues) })
    return after
  },
  remove: async ({ params, db, user, member, now, record }) => {
    const gone = await removeVoucher(db, authorOf({ user, member }), params.id, now)
    record({
      action: 'delete',
      entityType: 'journal_entry',
      entityId: gone.id,
      entityDescription: `${gone.entryNumber} ${gone.description}`,
      oldValues: { status: gone.status, date: gone.entryDate, total: toDecimal(gone.totalDebit) },
    })
    return { success: true }
  },
  submit: take('submit', 'submit_review'),
  approve: take('approve', 'approve'),
  reject: take('reject', 'reject'),
  post: take('post', 'post'),
  unpost: take('unpost', 'unpost'),
  reverse: async ({ params, db, user, member, now, record }) => {
    const reversal = await reverseVoucher(db, authorOf({ user, member }), params.id, now)
    record(act('reverse', reversal))
    return reversal
  },
  nextNumber: ({ body, db }) => previewNextNumber(db, body.p_entry_date),
  defaults: ({ db, now }) => usualAccounts(db, now),
  checkTax: async ({ db, body }) => ({ warnings: await taxWarnings(db, body) }),
})
