import { accounts, type JournalEntry, journalEntries } from '#domain/bookkeeping/api.ts'
import type { VoucherStep } from '#domain/bookkeeping/vouchers.ts'
import type { SignedIn } from '../core/access.ts'
import type { Act } from '../core/audit.ts'
import type { Db } from '../core/database.ts'
import { serve } from '../core/serve.ts'
import { listAccounts } from './accounts.ts'
import { previewNextNumber } from './numbers.ts'
import { listEntries, readEntry } from './read-entries.ts'
import { moveVoucher, writeVoucher } from './vouchers.ts'

const act = (action: string, entry: JournalEntry): Act => ({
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
  now: Date
  record: (act: Act) => void
}

const take =
  (step: VoucherStep, action: string) =>
  async ({ params, db, user, now, record }: StepCall): Promise<JournalEntry> => {
    const entry = await moveVoucher(db, params.id, step, user.id, now)
    record(act(action, entry))
    return entry
  }

export const accountRoutes = serve(accounts, {
  list: ({ db }) => listAccounts(db),
})

export const journalEntryRoutes = serve(journalEntries, {
  list: ({ query, db }) => listEntries(db, query),
  one: ({ params, db }) => readEntry(db, params.id),
  create: async ({ body, db, user, member, now, record }) => {
    const author = { workspaceId: member.workspaceId, userId: user.id }
    const entry = await writeVoucher(db, author, body, 'manual', now)
    record(act('create', entry))
    return entry
  },
  submit: take('submit', 'submit_review'),
  approve: take('approve', 'approve'),
  post: take('post', 'post'),
  nextNumber: ({ body, db }) => previewNextNumber(db, body.p_entry_date),
})
