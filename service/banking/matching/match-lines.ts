import { and, eq, inArray, isNotNull, type SQL, sql } from 'drizzle-orm'
import { formatAmount } from '#domain/money.ts'
import type { Author } from '../../bookkeeping/index.ts'
import { vouchers } from '../../bookkeeping/tables.ts'
import { logAct } from '../../core/audit/audit.ts'
import type { Db } from '../../core/database/database.ts'
import { existingId, notFound, type Refusal, refuse } from '../../core/refusal.ts'
import { lineOf } from '../lines/read-lines.ts'
import { namePairedPartners } from '../paired-partners.ts'
import { dropContradicted } from '../settlement/confirmed-payments.ts'
import { bankTransactions, type MatchWay } from '../tables.ts'

export interface Pair {
  lineId: string
  entryId: string
}

interface Matching {
  author: Author
  how: MatchWay
  notes?: string | undefined
}

/**
 * What a voucher moves on a line's account, in the line's direction. A reversal only takes away from the first voucher.
 * Each is asked for by itself: joined, they would make the database read the whole account for every pair.
 */
const moved = sql`(select coalesce(sum((select sum(movement.amount) from bank_movements movement
    where movement.moved_by = member.id and movement.entry_id = pair.entry_id
      and movement.bank_account_id = line.bank_account_id and movement.transaction_type = line.transaction_type)), 0)
  from unnest(voucher_family(pair.entry_id)) member(id))`
const takenByOthers = sql`(select coalesce(sum(other.amount), 0) from bank_transactions other
  where other.matched_journal_entry_id = pair.entry_id and other.bank_account_id = line.bank_account_id
    and other.transaction_type = line.transaction_type)`

/** Of another voucher that was begun from the line: matched elsewhere, it could be neither posted nor sent back. */
const underWay = sql`(select voucher.entry_number from journal_entries voucher
  where voucher.workspace_id = line.workspace_id and voucher.bank_transaction_id = line.id
    and voucher.id <> pair.entry_id and voucher.status not in ('posted', 'voided') limit 1)`

const ofPairs = (pairs: readonly Pair[]) => {
  const [lines, voucherIds] = [pairs.map(({ lineId }) => lineId), pairs.map(({ entryId }) => entryId)]
  return sql`unnest(${sql.param(lines)}::uuid[], ${sql.param(voucherIds)}::uuid[]) pair(line_id, entry_id)`
}

/**
 * The only way in which a line gets its voucher, whoever wishes it. It is left alone where it is settled already, where
 * another voucher is under way for it, or where the voucher doesn't move as much on this account. In each direction a voucher stands in one pair at most.
 * Answers with the lines that were matched.
 */
export async function matchLines(
  db: Db,
  pairs: readonly Pair[],
  { author, how, notes }: Matching,
  now: Date,
): Promise<Set<string>> {
  if (pairs.length === 0) return new Set()
  await lockPairs(db, pairs)
  const { rows } = await db.execute<{ id: string }>(sql`
    update bank_transactions line set status = 'matched', matched_journal_entry_id = pair.entry_id,
      matched_how = ${how}, matched_by = ${author.userId}, matched_at = ${now}, updated_at = ${now},
      notes = coalesce(${notes ?? null}, line.notes)
    from ${ofPairs(pairs)}
    where line.id = pair.line_id and line.status = 'unmatched' and ${underWay} is null
      and line.amount + ${takenByOthers} <= ${moved}
    returning line.id`)
  const matched = rows.map(({ id }) => id)
  if (matched.length > 0) await dropContradicted(db, matched)
  return new Set(matched)
}

/** Vouchers first, then lines, each in one order: whoever posts or reverses a voucher holds it already. */
async function lockPairs(db: Db, pairs: readonly Pair[]): Promise<void> {
  const voucherIds = pairs.map(({ entryId }) => entryId)
  const lines = pairs.map(({ lineId }) => lineId)
  const idOf = { id: vouchers.id }
  await db.select(idOf).from(vouchers).where(inArray(vouchers.id, voucherIds)).orderBy(vouchers.id).for('update')
  await db
    .select({ id: bankTransactions.id })
    .from(bankTransactions)
    .where(inArray(bankTransactions.id, lines))
    .orderBy(bankTransactions.id)
    .for('update')
}

/** For a person, who learns why it can't be. */
export async function matchLine(db: Db, pair: Pair, matching: Matching, now: Date): Promise<void> {
  const matched = await matchLines(db, [pair], matching, now)
  if (!matched.has(pair.lineId)) throw (await obstacleTo(db, pair)) ?? settled()
  await logMatch(db, pair)
  await namePairedPartners(db, [pair.entryId])
}

export const logMatch = (db: Db, { lineId, entryId }: Pair): Promise<void> =>
  logAct(db, {
    action: 'match',
    entityType: 'bank_transaction',
    entityId: lineId,
    newValues: { status: 'matched', matched_journal_entry_id: entryId },
  })

const settled = () => refuse(409, 'BANK_TRANSACTION_BOOKED', '这笔银行流水已匹配或已忽略，请刷新后再操作')

interface Standing extends Record<string, unknown> {
  status: string
  amount: string
  currency: string
  room: string
  under_way: string | null
}

/** Why the two can't be matched as things stand. */
export async function obstacleTo(db: Db, pair: Pair): Promise<Refusal | undefined> {
  const { rows } = await db.execute<Standing>(sql`
    select line.status, line.amount, line.currency, ${moved} - ${takenByOthers} as room,
      ${underWay} as under_way
    from ${ofPairs([pair])} join bank_transactions line on line.id = pair.line_id`)
  const [line] = rows
  if (!line) return notFound('银行流水')
  const [voucher] = await db
    .select({ number: vouchers.entryNumber, status: vouchers.status })
    .from(vouchers)
    .where(eq(vouchers.id, existingId(pair.entryId, '凭证')))
  if (!voucher) return notFound('凭证')
  if (line.status !== 'unmatched') return settled()
  if (line.under_way) {
    const message = `凭证 ${line.under_way} 正据这笔流水记账，请先将它过账或删除，再匹配其他凭证`
    return refuse(409, 'BANK_TRANSACTION_UNDER_WAY', message)
  }
  if (voucher.status !== 'posted') {
    return refuse(422, 'JOURNAL_ENTRY_NOT_POSTED', `凭证 ${voucher.number} 尚未过账，请过账后再匹配`)
  }
  const [amount, room] = [BigInt(line.amount), BigInt(line.room)]
  if (amount <= room) return undefined
  const inWords = (cents: bigint) => formatAmount(cents, line.currency)
  return refuse(
    422,
    'BANK_MATCH_AMOUNT',
    `流水金额 ${inWords(amount)}，而凭证 ${voucher.number} 在该账户同方向可匹配的金额为 ${inWords(room)}，请选择其他凭证`,
  )
}

const free = {
  status: 'unmatched',
  matchedJournalEntryId: null,
  matchedHow: null,
  matchedBy: null,
  matchedAt: null,
} as const

/** Takes back a match, whoever made it. A voucher that was made for the line forgets that. */
export async function unmatchLine(db: Db, lineId: string, now: Date): Promise<void> {
  const { id, matchedJournalEntryId: entryId } = await lineOf(db, lineId)
  if (entryId) {
    await lockPairs(db, [{ lineId: id, entryId }])
    const freed = await db
      .update(bankTransactions)
      .set({ ...free, updatedAt: now })
      .where(and(eq(bankTransactions.id, id), eq(bankTransactions.matchedJournalEntryId, entryId)))
    if (freed.rowCount === 1) {
      await forgetLine(db, and(eq(vouchers.id, entryId), eq(vouchers.bankTransactionId, id)))
      const oldValues = { status: 'matched', matched_journal_entry_id: entryId }
      await logAct(db, { action: 'unmatch', entityType: 'bank_transaction', entityId: id, oldValues })
      return namePairedPartners(db, [entryId])
    }
  }
  throw refuse(409, 'BANK_TRANSACTION_NOT_MATCHED', '这笔银行流水的匹配已被取消或更改，请刷新后再操作')
}

const forgetLine = (db: Db, where: SQL | undefined) => db.update(vouchers).set({ bankTransactionId: null }).where(where)

/** A voucher that doesn't fit the line for which it was made lets go of it. */
export const forgetLineOf = (db: Db, entryId: string) => forgetLine(db, eq(vouchers.id, entryId))

/** For a voucher that counts no more: all its lines wait for another one, and remember this one. */
export const freeLinesOf = (db: Db, entryId: string, now: Date) =>
  db
    .update(bankTransactions)
    .set({
      ...free,
      earlierJournalEntryIds: sql`array_append(${bankTransactions.earlierJournalEntryIds}, ${entryId}::uuid)`,
      updatedAt: now,
    })
    .where(eq(bankTransactions.matchedJournalEntryId, entryId))

/**
 * When a reversal begins or ends to count, so does what the first voucher of its row had moved: the right voucher can
 * then be made for its lines. The row's lock keeps those away who match at the same moment.
 */
export async function releaseReversed(db: Db, reversal: string, reverses: string, now: Date): Promise<void> {
  const { rows } = await db.execute<{ id: string }>(sql`
    select id from journal_entries where id = (select id from original_voucher(${reversal}, ${reverses})) for update`)
  const [first] = rows
  if (!first) return
  await freeLinesOf(db, first.id, now)
  await forgetLineOf(db, first.id)
}

/**
 * For a bank account that has lost one of its ledger accounts: a voucher that moves nothing on the others was never what
 * its lines paid, now or earlier. They wait for the right one again.
 */
export async function freeStrayLines(db: Db, bankAccountId: string): Promise<void> {
  const isStray = (entry: SQL) => sql`not exists (select from bank_movements movement
    where movement.entry_id = ${entry} and movement.bank_account_id = ${bankAccountId})`
  const { earlierJournalEntryIds: earlier, matchedJournalEntryId: matched, bankAccountId: account } = bankTransactions
  await db
    .update(bankTransactions)
    .set({ earlierJournalEntryIds: sql`array(select id from unnest(${earlier}) id where not (${isStray(sql`id`)}))` })
    .where(and(eq(account, bankAccountId), sql`cardinality(${earlier}) > 0`))
  const isOfStray = and(eq(account, bankAccountId), isNotNull(matched), isStray(sql`${matched}`))
  const lines = await db.select({ id: bankTransactions.id }).from(bankTransactions).where(isOfStray)
  const ids = lines.map(({ id }) => id)
  if (ids.length === 0) return
  await forgetLine(db, inArray(vouchers.bankTransactionId, ids))
  await db.update(bankTransactions).set(free).where(inArray(bankTransactions.id, ids))
  await logAct(db, { action: 'unmatch', entityType: 'bank_transaction', affectedRows: ids.length })
}
