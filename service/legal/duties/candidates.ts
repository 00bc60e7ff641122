/*
 * Proposes documents that may prove a duty. Each kind of amount evidence has its own query, which
 * yields ids alone; those already linked are dropped, the rest are read again as they stand now,
 * and what is taken of them is subtracted. What has something left is scored and sorted together
 * with the contract's files; what other contracts have used up goes to the end with its uses. The
 * vouchers that book linked documents must be known first, since both the search and the scores
 * depend on them.
 */
import { type SQL, sql } from 'drizzle-orm'
import { addDays, daysBetween } from '#domain/dates.ts'
import { type AmountEvidenceType, AmountEvidenceTypes } from '#domain/legal/duties/duty.ts'
import type { EvidenceCandidate } from '#domain/legal/duties/evidence.ts'
import { notBelowZero, smaller, toDecimal } from '#domain/money.ts'
import type { PermissionCode } from '#domain/permissions.ts'
import { plainName as plain } from '#domain/text.ts'
import { can, type Member } from '../../core/access/access.ts'
import type { Db } from '../../core/database/database.ts'
import { plannedAnew } from '../../core/database/query-plans.ts'
import { plainName } from '../../dimensions/tables.ts'
import { type Evidence, type EvidenceKey, filesOfContract, keyOf, standingEvidence } from './documents.ts'
import type { Duty } from './read-duties.ts'
import { takenOf, usesElsewhere } from './shares.ts'

const most = 20

/** Around the due day: people pay in advance, and late. */
const [daysAhead, daysLate] = [120, 400]
/**
 * In days, both ends included: for a due day of 2026-12-20 the lines of vouchers dated 2026-10-21
 * to 2027-02-18 are searched.
 */
const nearby = 60

/**
 * Every query ends with its order, because look appends a limit. Exact amounts come before mere
 * matches of the name, so the limit cuts the weaker ones first; vouchers that book linked
 * documents come before both.
 */
const lookUps: Record<AmountEvidenceType, (wanted: Wanted) => SQL> = {
  bank_transaction: ({ from, to, currency, isReceivable, amount, name }) => sql`
    select id from bank_transactions
    where transaction_date between ${from} and ${to} and currency = ${currency} and status <> 'ignored'
      and transaction_type = ${isReceivable ? 'credit' : 'debit'}
      and (amount = ${amount} or ${plainName(sql`coalesce(counterparty, '')`)} = ${name})
    order by amount = ${amount} desc, transaction_date desc, id desc`,
  vat_invoice: ({ from, to, isReceivable, amount, name }) => sql`
    select id from business_vat_invoices
    where issue_date between ${from} and ${to} and status = 'normal' and direction = ${isReceivable ? 'output' : 'input'}
      and (amount_incl_tax = ${amount} or ${plainName(isReceivable ? sql`buyer_name` : sql`seller_name`)} = ${name})
    order by amount_incl_tax = ${amount} desc, issue_date desc, id desc`,
  // Looking into the lines takes long, so only around the due day.
  journal_entry: ({ from, to, dueDate, currency, amount, name, vouchers }) => sql`
    select ${plannedAnew} id from journal_entries entry
    where entry_date between ${from} and ${to} and status = 'posted' and voucher_type <> 'opening'
      and (total_debit = ${amount} or id = any(${sql.param([...vouchers])}::uuid[])
        or entry_date between ${addDays(dueDate, -nearby)} and ${addDays(dueDate, nearby)} and exists (
          select from journal_entry_lines line left join partners partner on partner.id = line.partner_id
          where line.entry_id = entry.id and (${plainName(sql`partner.name`)} = ${name}
            or line.transaction_currency = ${currency}
              and ${amount} in (line.transaction_debit, line.transaction_credit))))
    order by id = any(${sql.param([...vouchers])}::uuid[]) desc, total_debit = ${amount} desc, entry_date desc, id desc`,
}

interface Wanted {
  from: string
  to: string
  dueDate: string
  currency: string
  isReceivable: boolean
  /** What the duty still lacks of this kind. */
  amount: bigint
  /** Of the partner, as names are compared. */
  name: string
  /** Those that book what is linked already. */
  vouchers: ReadonlySet<string>
}

/**
 * The ids of links of every kind go into both halves; one that is neither a bank line nor an
 * invoice matches nothing. A voucher that books both comes out once, through the union.
 */
async function vouchersOf(db: Db, { links }: Duty): Promise<Set<string>> {
  const ids = links.map(({ evidence }) => evidence.id)
  if (ids.length === 0) return new Set()
  const { rows } = await db.execute<{ id: string }>(sql`
    select matched_journal_entry_id as id from bank_transactions
    where id = any(${sql.param(ids)}::uuid[]) and matched_journal_entry_id is not null
    union select entry_id from invoice_entry_links where invoice_id = any(${sql.param(ids)}::uuid[])`)
  return new Set(rows.map(({ id }) => id))
}

/** More than are shown: some turn out to be used up. */
const mostLookedAt = 60

/** Nobody finds out here what the lists of these documents keep from them. */
const readers: Record<AmountEvidenceType, readonly PermissionCode[]> = {
  bank_transaction: ['entries:view'],
  journal_entry: ['entries:view'],
  vat_invoice: ['invoices:view', 'entries:view'],
}

/**
 * Gives keys only; whether a document still counts, and with what amount, is left to
 * standingEvidence. A kind is skipped when it isn't required, when nothing of it is lacking, or
 * when the member holds none of its permissions.
 */
async function look(db: Db, member: Member, duty: Duty, vouchers: ReadonlySet<string>): Promise<EvidenceKey[]> {
  const { row, contract, state, required } = duty
  const { direction, dueDate, plannedAmount } = row
  const found = await Promise.all(
    AmountEvidenceTypes.map(async (type) => {
      // Of 1000.00 planned with 600.00 allocated, a document of 400.00 is wanted. Where more is
      // allocated than planned, this is 0 and the kind is not searched.
      const amount = notBelowZero(plannedAmount - state.allocated[type])
      if (amount === 0n || !required.includes(type) || !readers[type].some((code) => can(member, code))) return []
      const wanted: Wanted = {
        from: addDays(dueDate, -daysAhead),
        to: addDays(dueDate, daysLate),
        dueDate,
        currency: contract.currency,
        isReceivable: direction === 'receivable',
        amount,
        name: plain(contract.partyB),
        vouchers,
      }
      const { rows } = await db.execute<{ id: string }>(sql`${lookUps[type](wanted)} limit ${mostLookedAt}`)
      return rows.map(({ id }) => ({ type, id }))
    }),
  )
  return found.flat()
}

const closeBy = 15

/**
 * Adds up the points of the signs that hold. All five would make 150, hence the cap at 100;
 * amount, partner and date together make 80. Reasons keep the order of the signs.
 */
function rate(
  evidence: Evidence,
  { row, contract }: Duty,
  { open, isBooking }: { open: bigint; isBooking: boolean },
): { reasons: string[]; score: number } {
  const isNamed = (evidence.description ?? '').includes(contract.title)
  // The planned amount counts beside the open one, so a single document for the whole payment
  // still scores after a part has been linked.
  const signs: [boolean, string, number][] = [
    [isBooking, '已关联流水或发票的凭证', 60],
    [evidence.amount === open || evidence.amount === row.plannedAmount, '金额一致', 40],
    [evidence.counterparty !== null && plain(evidence.counterparty) === plain(contract.partyB), '相对方一致', 30],
    [Math.abs(daysBetween(row.dueDate, evidence.day)) <= closeBy, '日期接近', 10],
    [isNamed, '摘要含合同名称', 10],
  ]
  const holding = signs.filter(([holds]) => holds)
  return {
    reasons: holding.map(([, reason]) => reason),
    score: Math.min(
      100,
      holding.reduce((sum, [, , points]) => sum + points, 0),
    ),
  }
}

/**
 * A document without a number bears its day as name, so a name equal to the day is not passed on
 * as a reference number. Optional fields are left out rather than set to null.
 */
const toCandidate = (
  { type, id, name, day, counterparty, description, amount, url }: Evidence,
  currency: string,
  rest: Omit<EvidenceCandidate, 'evidence'>,
): EvidenceCandidate => ({
  evidence: {
    id,
    type,
    ...(name !== day && { referenceNumber: name }),
    date: day,
    ...(counterparty && { counterpartyName: counterparty }),
    ...(description && { description }),
    ...(amount !== null && { amount: toDecimal(amount), currency }),
    ...(url && { sourceUrl: url }),
  },
  ...rest,
})

/** Of those that other contracts have used up: enough to find a wrong link. */
const mostUsedUp = 3

const byScore = (one: EvidenceCandidate, other: EvidenceCandidate) => other.score - one.score

async function usedElsewhere(
  db: Db,
  member: Member,
  contractId: string,
  usedUp: readonly EvidenceCandidate[],
): Promise<EvidenceCandidate[]> {
  const ids = usedUp.map(({ evidence }) => evidence.id)
  const uses = await usesElsewhere(db, member, contractId, ids)
  // Filtering comes before the cut, so a document without a known use elsewhere takes none of the
  // three places.
  return usedUp
    .flatMap((candidate) => {
      const usedFor = uses.get(candidate.evidence.id)
      return usedFor ? [{ ...candidate, usedFor }] : []
    })
    .sort(byScore)
    .slice(0, mostUsedUp)
}

/** What may prove an open duty, the likeliest first, and last what would if no other contract took all of it. */
export async function candidatesFor(db: Db, member: Member, duty: Duty): Promise<EvidenceCandidate[]> {
  const { row, contract, state } = duty
  const { currency } = contract
  const isReceivable = row.direction === 'receivable'
  const linked = new Set(duty.links.map(({ evidence }) => keyOf(evidence)))
  const vouchers = await vouchersOf(db, duty)
  const keys = (await look(db, member, duty, vouchers)).filter((key) => !linked.has(keyOf(key)))
  // The queries don't check everything: documents without a positive amount in the contract's
  // currency drop out here. The order of the keys is kept, and the stable sort at the end keeps it
  // among equal scores.
  const standing = await standingEvidence(
    db,
    keys.map((key) => ({ ...key, currency })),
  )
  const taken = await takenOf(db, keys, currency)
  const fitting = [...standing.values()].flatMap((evidence) => {
    const { amount: used, isInOtherCurrency } = taken(evidence)
    // Null fits both directions, so only a known opposite direction excludes a document.
    const isTurned = evidence.isIncome !== null && evidence.isIncome !== isReceivable
    if (isInOtherCurrency || isTurned) return []
    // Of a line of 700.00 with 400.00 taken, 300.00 are free; for a duty that lacks 1000.00 the
    // suggestion is the smaller of the two, 300.00.
    const free = notBelowZero((evidence.amount ?? 0n) - used)
    const open = notBelowZero(row.plannedAmount - state.allocated[evidence.type as AmountEvidenceType])
    const rest = {
      ...rate(evidence, duty, { open, isBooking: vouchers.has(evidence.id) }),
      remainingAllocatableAmount: toDecimal(free),
      suggestedAllocationAmount: toDecimal(smaller(free, open)),
    }
    return [{ evidence, isFree: free > 0n, candidate: toCandidate(evidence, currency, rest) }]
  })
  const documents = fitting.flatMap(({ isFree, candidate }) => (isFree ? [candidate] : []))
  const usedUp = fitting.flatMap(({ isFree, candidate }) => (isFree ? [] : [candidate]))
  const elsewhere = await usedElsewhere(db, member, contract.id, usedUp)
  // Once the performance is proved in full, files are no longer proposed.
  const files = state.completion.performance === 1 ? [] : await filesOfContract(db, contract.id)
  const papers = files
    .filter((file) => !linked.has(keyOf(file)))
    .map((file) =>
      toCandidate(file, currency, {
        reasons: ['本合同的文件'],
        score: 10,
        remainingAllocatableAmount: null,
        suggestedAllocationAmount: null,
      }),
    )
  // Used-up documents stay last whatever their score, and their places are set aside before the
  // others are cut: with 3 of them, 17 remain.
  return [...[...documents, ...papers].sort(byScore).slice(0, most - elsewhere.length), ...elsewhere]
}
