/*
 * Loads payments with the evidence linked to them and works out what is paid, what is open and how
 * each one stands. readDuties does the loading: it takes SQL conditions and returns Duty objects
 * sorted by due date, from which the payloads for a contract's detail and for lists are built. The
 * `paid` subquery answers the question of payment within SQL, so that conditions can filter before
 * any evidence is loaded. Nothing here checks who is asking; callers have to put that into their
 * conditions or settle it beforehand.
 */
import { and, asc, eq, gte, inArray, isNull, lt, lte, notInArray, type SQL, sql } from 'drizzle-orm'
import { type Day, daysBetween } from '#domain/dates.ts'
import { groupBy } from '#domain/groups.ts'
import {
  type ContractObligation,
  type ContractProgress,
  type EvidenceLink,
  requiredEvidenceFor,
} from '#domain/legal/contracts/obligations.ts'
import { assessDuty, type DutyState } from '#domain/legal/duties/duty.ts'
import { lastDayOfDebt } from '#domain/legal/duties/one-debt.ts'
import { type Cents, smaller, sumOf, toDecimal } from '#domain/money.ts'
import { type Db, together } from '../../core/database/database.ts'
import { fields } from '../../core/fields.ts'
import { workspaces } from '../../core/tables.ts'
import { contracts } from '../contracts/tables.ts'
import { type Evidence, keyOf, standingEvidence } from './documents.ts'
import { isOwed } from './owed.ts'
import { sharesOf, takenOf } from './shares.ts'
import { contractEvidenceLinks, contractObligations } from './tables.ts'

type DutyRow = typeof contractObligations.$inferSelect
type LinkRow = typeof contractEvidenceLinks.$inferSelect

/**
 * A payment as readDuties puts it together. The contract carries only the columns selected there,
 * so another one has to be added in both places.
 */
export interface Duty {
  row: DutyRow
  contract: Pick<
    typeof contracts.$inferSelect,
    'id' | 'title' | 'contractNumber' | 'contractType' | 'partyB' | 'currency' | 'status'
  >
  required: ReturnType<typeof requiredEvidenceFor>
  state: DutyState
  /** Those that still count. */
  links: { row: LinkRow; evidence: Evidence; share: bigint | null }[]
}

/** By the same rule as for a single duty, since so many can't be worked out one by one for each look at a list. */
const paid = sql`(
  select duty.id from contract_obligations duty
  join contract_evidence_links link on link.obligation_id = duty.id
    and link.status = 'confirmed' and link.evidence_type = 'bank_transaction'
  join bank_transactions line on line.id = link.evidence_id and line.status <> 'ignored'
  group by duty.id, duty.planned_amount having sum(link.allocated_amount) >= duty.planned_amount)`

export const ofContracts = (ids: readonly string[]): SQL => inArray(contractObligations.contractId, [...ids])
export const dueBetween = (from: Day, to: Day): SQL | undefined =>
  and(gte(contractObligations.dueDate, from), lte(contractObligations.dueDate, to))

/** Nobody has paid them, nor said that nobody has to. */
export const isUnpaid = and(isNull(contractObligations.resolution), notInArray(contractObligations.id, paid))
/**
 * A payment due on the day itself isn't included. For 1000 planned, confirmed bank links of 600
 * and 400 make it paid, while 600 alone leaves it unpaid, as does having no link at all.
 */
export const unpaidBefore = (day: Day): SQL | undefined => and(lt(contractObligations.dueDate, day), isUnpaid)

/** Duties as they stand today, with what proves them: always the same few questions, however many there are. */
export async function readDuties(db: Db, which: (SQL | undefined)[], today: Day): Promise<Duty[]> {
  // The conditions in `which` go into two queries that both join payments and contracts, so they
  // may refer to columns of these two tables but not to others.
  const { id, title, contractNumber, contractType, partyB, currency, status } = contracts
  const duties = db
    .select({
      row: contractObligations,
      contract: { id, title, contractNumber, contractType, partyB, currency, status },
    })
    .from(contractObligations)
    .innerJoin(contracts, eq(contracts.id, contractObligations.contractId))
    .where(and(...which, isOwed))
    .orderBy(asc(contractObligations.dueDate), asc(contractObligations.sequenceNo), asc(contractObligations.id))
  // Repeats the conditions of the query above, so that the links fit the payments it finds. A
  // change to one has to be made in the other.
  const linked = db
    .select({ link: contractEvidenceLinks })
    .from(contractEvidenceLinks)
    .innerJoin(contractObligations, eq(contractObligations.id, contractEvidenceLinks.obligationId))
    .innerJoin(contracts, eq(contracts.id, contractObligations.contractId))
    .where(and(eq(contractEvidenceLinks.status, 'confirmed'), ...which, isOwed))
    .orderBy(asc(contractEvidenceLinks.createdAt), asc(contractEvidenceLinks.id))
  const companies = db.select({ profile: workspaces.jurisdictionProfile }).from(workspaces)
  const [rows, links, [company]] = await together(duties, linked, companies)
  // Without payments the evidence isn't looked up at all.
  if (rows.length === 0) return []
  const linksOf = groupBy(
    links.map(({ link }) => link),
    ({ obligationId }) => obligationId,
  )
  const wanted = links.map(({ link }) => wantedBy(link))
  // These two lookups don't depend on each other and run side by side, but sharesOf needs both
  // results and has to wait.
  const [evidence, taken] = await Promise.all([standingEvidence(db, wanted), takenOf(db, wanted, '')])
  const shareOf = await sharesOf(db, evidence, taken)
  return rows.map(({ row, contract }) => {
    // Which evidence is required depends on the type of contract and on the company's
    // jurisdiction; without a workspace row it falls back to CN.
    const required = requiredEvidenceFor(contract.contractType, company?.profile.jurisdiction ?? 'CN')
    const holding = (linksOf.get(row.id) ?? []).flatMap((link) => {
      // A link whose evidence standingEvidence didn't return is dropped, although the link itself
      // is confirmed. It then neither counts as proof nor appears among the links.
      const found = evidence.get(keyOf(wantedBy(link)))
      return found ? [{ row: link, evidence: found, share: shareOf(link) }] : []
    })
    const proofs = holding.map(({ share, evidence: { type, amount, day, counterparty } }) => ({
      type,
      allocated: share,
      amount,
      day,
      counterparty,
    }))
    const { plannedAmount: planned, dueDate, resolution } = row
    const facts = { planned, dueDate, resolution, counterparty: contract.partyB, required, proofs }
    // The state is worked out afresh for `today` on each read, so the same payment can change its
    // state overnight without a write.
    return { row, contract, required, links: holding, state: assessDuty(facts, today) }
  })
}

/**
 * Used both to ask for the evidence and to build the key it is found by, so the two can't drift
 * apart.
 */
const wantedBy = ({ evidenceType: type, evidenceId: id, currency }: LinkRow) => ({ type, id, currency })

/**
 * An amount of null stays null in the payload, so that an unknown amount doesn't look like zero.
 */
const toLink = ({ row, evidence, share }: Duty['links'][number]): EvidenceLink => ({
  id: row.id,
  status: row.status,
  evidence_type: row.evidenceType,
  allocated_amount: share === null ? null : toDecimal(share),
  evidence_amount: evidence.amount === null ? null : toDecimal(evidence.amount),
  currency: row.currency,
  name: evidence.name,
  counterparty: evidence.counterparty,
  source_url: evidence.url,
})

const obligationFields = fields('id sequence_no title due_date planned_amount percentage terms')

/**
 * Amounts leave as decimals, while the Duty itself keeps them in cents.
 */
const toObligation = ({ row, contract, required, state, links }: Duty): ContractObligation => ({
  ...obligationFields.toPayload(row),
  obligation_type: row.direction,
  status: state.status,
  currency: contract.currency,
  financial_completion: state.completion.bank_transaction,
  accounting_completion: state.completion.journal_entry,
  tax_evidence_completion: state.completion.vat_invoice,
  performance_completion: state.completion.performance,
  allocation_summary: {
    financial_allocated_amount: toDecimal(state.allocated.bank_transaction),
    accounting_allocated_amount: toDecimal(state.allocated.journal_entry),
    tax_evidence_allocated_amount: toDecimal(state.allocated.vat_invoice),
  },
  evidence_links: links.map(toLink),
  evidence_policy: { requiredEvidenceTypes: required },
  risk: state.risk,
})

/** For a contract's detail, in the order of its plan. */
export async function obligationsOf(db: Db, contractId: string, today: Day): Promise<ContractObligation[]> {
  const duties = await readDuties(db, [ofContracts([contractId])], today)
  // readDuties sorts by due date first, which can differ from the plan's own numbering, so the
  // list is sorted again.
  return duties.map(toObligation).sort((one, other) => one.sequence_no - other.sequence_no)
}

/**
 * A payment that somebody declared fulfilled counts as paid in full, whatever the bank links say.
 * Otherwise the paid amount is capped: 1200 allocated to a planned 1000 counts as 1000, so openOf
 * doesn't fall below zero. Waived payments get no special treatment here, and callers have to
 * leave them out first.
 */
const paidOf = ({ row: { plannedAmount, resolution }, state }: Duty): Cents =>
  resolution === 'fulfilled' ? plannedAmount : smaller(state.allocated.bank_transaction, plannedAmount)

/** What is still to be paid. */
export const openOf = (duty: Duty): Cents => duty.row.plannedAmount - paidOf(duty)

/** Of the debt that a payment belongs to, by all payments of its contract. */
export const lastDayOf = ({ row, contract }: Pick<Duty, 'row' | 'contract'>, all: readonly Pick<Duty, 'row'>[]): Day =>
  lastDayOfDebt(
    contract.contractType,
    all.flatMap((other) => (other.row.direction === row.direction ? other.row.dueDate : [])),
    row.dueDate,
  )

function progressIn(duties: readonly Duty[], today: Day): ContractProgress {
  // Waived payments leave both sides of the sum, so they neither hold a contract below 100 percent
  // nor push it up.
  const owed = duties.filter(({ state }) => state.status !== 'waived')
  const planned = sumOf(owed.map(({ row }) => row.plannedAmount))
  // Takes the first open payment, which is the earliest only because the duties come in the order
  // of readDuties.
  const next = owed.find((duty) => openOf(duty) > 0n)
  // The share is cut, not rounded, to four places: 1000 of 3000 gives 3333 and then 0.3333. So
  // `settled` reaches 1 only when everything is paid, even if just one cent is missing from a
  // large sum. With nothing planned it is null, as there is nothing to divide by. days_late stays
  // 0 for a payment that isn't due yet.
  return {
    settled: planned > 0n ? Number((sumOf(owed.map(paidOf)) * 10_000n) / planned) / 10_000 : null,
    next: next
      ? {
          direction: next.row.direction,
          amount: toDecimal(openOf(next)),
          due_date: next.row.dueDate,
          last_due_date: lastDayOf(next, owed),
          days_late: Math.max(0, daysBetween(next.row.dueDate, today)),
        }
      : null,
  }
}

/** For the rows of a list: how much of each contract is paid, and what is due next. */
export async function progressOf(
  db: Db,
  contractIds: readonly string[],
  today: Day,
): Promise<Map<string, ContractProgress>> {
  if (contractIds.length === 0) return new Map()
  // One read serves all contracts, however long the list. A contract without payments that are
  // owed gets no entry in the map, so whoever looks it up has to expect undefined.
  const duties = groupBy(await readDuties(db, [ofContracts(contractIds)], today), ({ contract }) => contract.id)
  return new Map([...duties].map(([id, own]) => [id, progressIn(own, today)]))
}
