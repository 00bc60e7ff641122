import { sql } from 'drizzle-orm'
import type { Day } from '#domain/dates.ts'
import { absolute, type Cents } from '#domain/money.ts'
import type { Db } from '../core/database/database.ts'
import { family } from './lines.ts'

export interface CounterpartySum {
  name: string
  debit: Cents
  credit: Cents
  vouchers: number
  /** Some of them, the last written first. */
  entryIds: string[]
}

interface Row extends Record<string, unknown>, Omit<CounterpartySum, 'debit' | 'credit'> {
  debit: string
  credit: string
}

const mostVouchers = 20

/**
 * What each customer or supplier moved on an account with those below it up to a day, the largest balance first. A line
 * that names none belongs to the sub-account that it stands on, for many companies keep one for each customer.
 */
export async function sumsByCounterparty(db: Db, code: string, end: Day): Promise<CounterpartySum[]> {
  const { rows } = await db.execute<Row>(sql`
    with party as materialized (
      select account_id, partner_id, kind = 'opening' as is_opening, sum(debit) as debit, sum(credit) as credit,
        array_remove(array_agg(entry_id), null) as entries
      from ledger_lines where account_id = ${family(code)} and day <= ${end}
      group by 1, 2, 3
    )
    select case
        when partner.name is not null then partner.name
        when account.code <> ${code} then account.name
        when party.is_opening then '期初余额'
        else '未指定往来单位'
      end as name, party.debit, party.credit,
      (select count(distinct entry)::int from unnest(party.entries) entry) as vouchers,
      party.entries[greatest(cardinality(party.entries) - ${mostVouchers}::int + 1, 1):] as "entryIds"
    from party
    join accounts account on account.id = party.account_id
    left join partners partner on partner.id = party.partner_id`)
  const sums = new Map<string, CounterpartySum>()
  for (const { name, debit, credit, vouchers, entryIds } of rows) {
    const sum = sums.get(name) ?? { name, debit: 0n, credit: 0n, vouchers: 0, entryIds: [] }
    sum.debit += BigInt(debit)
    sum.credit += BigInt(credit)
    sum.vouchers += vouchers
    sum.entryIds = [...new Set([...entryIds.reverse(), ...sum.entryIds])].slice(0, mostVouchers)
    sums.set(name, sum)
  }
  const sizeOf = ({ debit, credit }: CounterpartySum) => absolute(debit - credit)
  return [...sums.values()].sort((one, other) => (sizeOf(one) < sizeOf(other) ? 1 : -1))
}
