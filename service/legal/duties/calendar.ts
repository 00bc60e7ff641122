/*
 * Feeds the payment duties of contracts into the shared calendar. Each duty becomes an item of its
 * own as long as they fit; beyond that, the unpaid ones are summed up as one item a day. Both ways
 * start from the same conditions on period, draft contracts and what the member may see.
 */
import { and, asc, eq, ne, or, type SQL, sql } from 'drizzle-orm'
import { addressOfContract } from '#domain/legal/address.ts'
import { EvidenceTypeLabels } from '#domain/legal/contracts/obligations.ts'
import { contractReaders } from '#domain/legal/readers.ts'
import { toDecimal } from '#domain/money.ts'
import { companyDay } from '../../core/companies/company-day.ts'
import type { Db } from '../../core/database/database.ts'
import { plannedAnew } from '../../core/database/query-plans.ts'
import type { CalendarSource } from '../../tax/index.ts'
import { openContracts } from '../contracts/find.ts'
import { contracts } from '../contracts/tables.ts'
import { isOwed } from './owed.ts'
import { type Duty, dueBetween, isUnpaid, readDuties, unpaidBefore } from './read-duties.ts'
import { contractObligations } from './tables.ts'

type Item = Awaited<ReturnType<CalendarSource['find']>>[number]

/** The calendar holds a number of items, with those of all other areas. */
const mostItems = 2000

const toItem = ({ row, contract, state }: Duty): Item => {
  // Only an overdue payment or missing evidence is passed on as a risk; for other states the key
  // is left out altogether.
  const { state: risk, resolved, missingEvidenceTypes = [] } = state.risk
  const missing = missingEvidenceTypes.map((type) => EvidenceTypeLabels[type])
  return {
    id: `contract_obligation:${row.id}`,
    title: `${row.direction === 'receivable' ? '应收' : '应付'}：${contract.title} ${row.title}`,
    source_id: row.id,
    category: 'contract',
    due_date: row.dueDate,
    status: state.status,
    amount: toDecimal(row.plannedAmount),
    currency: contract.currency,
    ...((risk === 'overdue' || risk === 'missing_evidence') && { risk: { state: risk, resolved } }),
    deep_link: addressOfContract(contract.id, row.id),
    ...(missing.length > 0 && { rule_required_docs: missing.join('、') }),
  }
}

/** How many payments are still to be made. */
async function itemPerDay(db: Db, which: (SQL | undefined)[]): Promise<Item[]> {
  const { dueDate } = contractObligations
  const days = await db
    .select({ day: dueDate, number: sql<number>`${plannedAnew} count(*)::int` })
    .from(contractObligations)
    .innerJoin(contracts, eq(contracts.id, contractObligations.contractId))
    .where(and(...which, isOwed, isUnpaid))
    .groupBy(dueDate)
    .orderBy(asc(dueDate))
  // An item stands for many duties, so the day takes the place of the duty's id, and the link
  // names no contract.
  return days.map(({ day, number }) => ({
    id: `contract_obligation:${day}`,
    title: `${number} 笔合同收付款`,
    source_id: day,
    category: 'contract',
    due_date: day,
    status: 'pending',
    deep_link: addressOfContract(),
  }))
}

export const dutySource: CalendarSource = {
  type: 'contract_obligation',
  permissions: contractReaders,
  find: async (db, { from, to, withOverdue, member, now }) => {
    // Overdue means unpaid and due before the period. For June, an unpaid duty of 20 May is added
    // when asked for, but a paid one of that day is not.
    const which = [
      withOverdue ? or(dueBetween(from, to), unpaidBefore(from)) : dueBetween(from, to),
      ne(contracts.status, 'draft'),
      openContracts(member),
    ]
    // Skips 2,000 matches and asks for one more: with 2,000 nothing comes back, with 2,001 one row
    // does. Only its existence matters, so no order is needed, and the duties aren't loaded just
    // to be counted.
    const oneTooMany = await db
      .select({ id: contractObligations.id })
      .from(contractObligations)
      .innerJoin(contracts, eq(contracts.id, contractObligations.contractId))
      .where(and(...which, isOwed))
      .offset(mostItems)
      .limit(1)
    if (oneTooMany.length > 0) return itemPerDay(db, which)
    return (await readDuties(db, which, await companyDay(db, now))).map(toItem)
  },
}
