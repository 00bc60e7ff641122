/*
 * Books the confirmed vouchers of a draft as journal entries and keeps in draftBookings which
 * draft entry became which voucher. bookAll first takes its holds, on the draft, its invoices, the
 * periods and the numbers, and then runs book for one voucher after another. book refuses what is
 * booked already, whose accounts have changed or whose invoices stand in vouchers the plan didn't
 * tell of, before it writes anything. The links it leaves behind stop a second booking, and a
 * recalled draft gets its voucher numbers from them.
 */
import { eq, inArray } from 'drizzle-orm'
import type { JournalEntry } from '#domain/bookkeeping/api.ts'
import type { draftsRecalled, Working } from '../agent/index.ts'
import type { Db } from '../core/database/database.ts'
import { insertRows } from '../core/database/insert-rows.ts'
import type { AnswerTo } from '../core/events.ts'
import { hold } from '../core/hold.ts'
import { Refusal, refuse } from '../core/refusal.ts'
import { joinPeriods } from '../period/index.ts'
import { checkInvoices, holdInvoices, rememberInvoices } from './booked-invoices.ts'
import type { PlannedVoucher } from './drafts.ts'
import { holdNumbers } from './numbers.ts'
import { accounts, draftBookings, vouchers } from './tables.ts'
import { linkPapers, writeVoucher } from './vouchers.ts'

export const notInitialized = 'JOURNAL_ENTRY_PERIOD_NOT_INITIALIZED'

/** Which entries of a draft have become vouchers, by the voucher's number. */
export async function bookingsOf(db: Db, draft: string): Promise<Map<string, string>> {
  // The inner join passes on only bookings whose voucher still exists; an entry without one counts
  // as not booked.
  const rows = await db
    .select({ id: draftBookings.draftEntryId, number: vouchers.entryNumber })
    .from(draftBookings)
    .innerJoin(vouchers, eq(vouchers.id, draftBookings.entryId))
    .where(eq(draftBookings.draftSessionId, draft))
  return new Map(rows.map(({ id, number }) => [id, number]))
}

/**
 * Fills the maps it is handed in place; an entry without a voucher gets no number.
 */
export const nameBookings: AnswerTo<typeof draftsRecalled> = async (db, drafts) => {
  for (const [draft, numbers] of drafts) {
    for (const [id, number] of await bookingsOf(db, draft)) numbers.set(id, number)
  }
}

export const alreadyBooked = (number = '') =>
  refuse(409, 'JOURNAL_ENTRY_ALREADY_BOOKED', `该业务已记入凭证 ${number}，如需修改请在凭证管理中编辑`)

/** Of two plans for one draft or one invoice, the second sees what the first has booked. Before periods and numbers. */
export async function holdDraft(working: Working, draft: string, vouchers: readonly PlannedVoucher[]): Promise<void> {
  // Whoever books the same draft waits here, before any invoice is held. holdInvoices sorts the
  // invoice numbers, so two plans with the invoices A, B and B, A both start with A and can't
  // block each other.
  await hold(working.db, `draft ${draft}`)
  await holdInvoices(working, vouchers)
}

export async function book(working: Working, draft: string, voucher: PlannedVoucher): Promise<JournalEntry> {
  const { db, member, userId, now } = working
  const { workspaceId } = member
  const { source_entry_ids: entryIds, source } = voucher
  // Read anew for each voucher, so that it also shows what earlier vouchers of the same plan have
  // just booked.
  const booked = await bookingsOf(db, draft)
  const earlier = entryIds.find((id) => booked.has(id))
  if (earlier !== undefined) throw alreadyBooked(booked.get(earlier))
  await checkBinding(db, voucher)
  // Numbers from this draft count as known. If its first voucher became 0007 and the second shares
  // an invoice with it, 0007 is no reason to refuse the second.
  await checkInvoices(working, voucher, booked.values())
  const content = { ...voucher, date: voucher.entry_date }
  const written = await writeVoucher(db, { workspaceId, userId }, content, { source }, now)
  // One row for each source entry: a voucher made of the entries a and b blocks both, so a later
  // plan with b alone is refused.
  const bookings = entryIds.map((draftEntryId) => ({ draftSessionId: draft, draftEntryId, entryId: written.id }))
  await insertRows(
    db,
    draftBookings,
    bookings.map((booking) => ({ ...booking, workspaceId, createdAt: now })),
  )
  await linkPapers(db, { user: { id: userId }, member }, written)
  await rememberInvoices(working, written)
  return written
}

interface ItemOutcome {
  id: string
  status: 'completed' | 'failed'
  journalId?: string
  entryNumber?: string
  errorCode?: string
  errorMessage?: string
}

/** Each voucher stands or fails alone; they are numbered in order of date. Only if none could be booked, the plan fails. */
export async function bookAll(working: Working, draft: string, vouchers: PlannedVoucher[]): Promise<unknown> {
  const { db } = working
  await holdDraft(working, draft, vouchers)
  await joinPeriods(db)
  await holdNumbers(
    db,
    vouchers.map((voucher) => voucher.entry_date),
  )
  // Keyed by the voucher itself, because booking goes by date while the answer keeps the order of
  // the plan: with 03-09 before 03-02, the second is booked first but still listed second.
  const outcomes = new Map<PlannedVoucher, ItemOutcome>()
  const refusals: Refusal[] = []
  for (const voucher of vouchers.toSorted((one, other) => one.entry_date.localeCompare(other.entry_date))) {
    const { id } = voucher
    try {
      const written = await db.transaction(() => book(working, draft, voucher))
      outcomes.set(voucher, { id, status: 'completed', journalId: written.id, entryNumber: written.entry_number })
    } catch (error) {
      // Only a refusal counts as the outcome of one voucher; any other error ends the whole plan.
      if (!(error instanceof Refusal)) throw error
      const { code: errorCode, message: errorMessage } = error.body
      refusals.push(error)
      outcomes.set(voucher, { id, status: 'failed', errorCode, errorMessage })
    }
  }
  // A period that isn't initialized goes before other reasons, even if a voucher of an earlier
  // date was refused for something else; without one, the first refusal by date is thrown.
  if (refusals.length === vouchers.length) {
    throw refusals.find(({ body }) => body.code === notInitialized) ?? refusals[0]
  }
  const items = vouchers.map((voucher) => outcomes.get(voucher))
  return { status: refusals.length > 0 ? 'partially_completed' : 'completed', items }
}

/** What was confirmed named these accounts; since then somebody may have given the code or the name to another one. */
async function checkBinding(db: Db, { lines }: PlannedVoucher): Promise<void> {
  const ids = lines.map(({ account_id }) => account_id)
  const present = await db
    .select({ id: accounts.id, code: accounts.code, name: accounts.name })
    .from(accounts)
    .where(inArray(accounts.id, ids))
  const names = new Map(present.map(({ id, code, name }) => [id, `${code} ${name}`]))
  // An account that the query didn't find has no name here and so never matches: it is refused
  // like a renamed one.
  if (
    lines.every(({ account_id: id, account_code, account_name }) => names.get(id) === `${account_code} ${account_name}`)
  )
    return
  throw refuse(409, 'JOURNAL_ENTRY_ACCOUNT_BINDING_CHANGED', '科目信息已变化，请重新生成凭证方案')
}
