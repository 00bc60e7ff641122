/*
 * Lists overdue receivables with the amount still open, ready for a letter of demand. A first
 * query picks the ids of the newest ones by due date, readDuties then loads these with their
 * evidence, and openOf works out what is left of each. The other payments of the same contracts
 * are read as well, because last_due_date depends on them.
 */
import { and, desc, eq, inArray, ne, type SQL } from 'drizzle-orm'
import type { Day } from '#domain/dates.ts'
import { groupBy } from '#domain/groups.ts'
import type { OverdueDebt } from '#domain/legal/letters/debts.ts'
import { toDecimal } from '#domain/money.ts'
import type { Member } from '../../core/access/access.ts'
import type { Db } from '../../core/database/database.ts'
import { mayReadContracts, openContracts } from '../contracts/find.ts'
import { contracts } from '../contracts/tables.ts'
import { isOwed } from './owed.ts'
import { lastDayOf, ofContracts, openOf, readDuties, unpaidBefore } from './read-duties.ts'
import { contractObligations } from './tables.ts'

const most = 50

/** All payments of these contracts. */
async function plansOf(db: Db, contractIds: readonly string[]) {
  const rows = await db
    .select({ row: contractObligations })
    .from(contractObligations)
    .innerJoin(contracts, eq(contracts.id, contractObligations.contractId))
    .where(and(ofContracts(contractIds), isOwed))
  return groupBy(rows, ({ row }) => row.contractId)
}

/** Whom a letter may ask for money, the latest debt first. Letters demand yuan. */
export async function overdueDebts(db: Db, member: Member, today: Day): Promise<OverdueDebt[]> {
  // A member who may not read contracts gets an empty list, not a refusal.
  if (!mayReadContracts(member)) return []
  const { id, direction, dueDate } = contractObligations
  const isDebt: (SQL | undefined)[] = [
    eq(direction, 'receivable'),
    unpaidBefore(today),
    ne(contracts.status, 'draft'),
    eq(contracts.currency, 'CNY'),
    openContracts(member),
    isOwed,
  ]
  // The limit applies before the open amounts are known, so fewer than fifty debts may come back
  // even if more exist.
  const latest = await db
    .select({ id })
    .from(contractObligations)
    .innerJoin(contracts, eq(contracts.id, contractObligations.contractId))
    .where(and(...isDebt))
    .orderBy(desc(dueDate), desc(id))
    .limit(most)
  if (latest.length === 0) return []
  const ids = latest.map((duty) => duty.id)
  const duties = await readDuties(db, [inArray(id, ids)], today)
  // Several debts can belong to one contract, so its id is asked for once.
  const plans = await plansOf(db, [...new Set(duties.map(({ contract }) => contract.id))])
  // readDuties sorts by due date upwards, whatever order the ids came in, so the list is turned
  // round here.
  return duties.reverse().flatMap((duty) => {
    const { row, contract } = duty
    const open = openOf(duty)
    // A payment planned at 0 passes the query, since no bank link marks it as paid, but it leaves
    // nothing to demand.
    if (open <= 0n) return []
    return {
      obligation_id: row.id,
      debtor_name: contract.partyB,
      contract_title: contract.title,
      contract_number: contract.contractNumber,
      amount: toDecimal(open),
      due_date: row.dueDate,
      last_due_date: lastDayOf(duty, plans.get(contract.id) ?? []),
    }
  })
}
