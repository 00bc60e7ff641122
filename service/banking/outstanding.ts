import { type SQL, sql } from 'drizzle-orm'
import {
  type OutstandingEntries,
  type OutstandingGroup,
  type OutstandingItem,
  type OutstandingKind,
  OutstandingKinds,
} from '#domain/banking/reconciliation/api.ts'
import type { Day } from '#domain/dates.ts'
import { type Cents, toDecimal } from '#domain/money.ts'
import type { Db } from '../core/database/database.ts'
import { plannedAnew } from '../core/database/query-plans.ts'

/** The voucher that a row of reversals began with; most vouchers are their own. */
const rootOf = (entry: SQL) => sql`case when ${entry}.reverses_entry_id is null then ${entry}.id
  else (original_voucher(${entry}.id, ${entry}.reverses_entry_id)).id end`

interface Listed extends Record<string, unknown> {
  id: string
  day: Day
  description: string
  counterparty: string | null
  amount: string
  /** Of its kind, with those that aren't listed. */
  items: number
  total: string
}
type Row = Listed & { kind: OutstandingKind }

/**
 * What one side held at the end of a day and the other didn't, whatever has been matched or reversed since.
 *
 * Books and bank are compared from the month in which the account's lines begin. Of what was booked before, only that was
 * still on its way which a later line has paid. From then on each voucher stands with what it has moved by that day, less
 * the lines that were there by then.
 * What one voucher takes from the account and gives back, such as a move between its ledger accounts, is nothing to the bank.
 * Lines from before the opening balances stand in these, unless a voucher came for them later.
 * Of each kind the oldest are listed, at most so many; the total holds all.
 */
export async function outstandingOn(
  db: Db,
  bankAccountId: string,
  end: Day,
  most = Number.MAX_SAFE_INTEGER,
): Promise<OutstandingEntries> {
  const { rows } = await db.execute<Row>(sql`
    with own as materialized (
      select line.id, line.transaction_date as day, line.transaction_type, line.amount, line.description,
        line.counterparty, line.earlier_journal_entry_ids, ${rootOf(sql`entry`)} as entry_id,
        line.transaction_date <= ${end} and coalesce(entry.entry_date <= ${end}, false) as is_settled
      from bank_transactions line left join journal_entries entry on entry.id = line.matched_journal_entry_id
      where line.bank_account_id = ${bankAccountId} and line.status <> 'ignored'
    ),
    began as materialized (select date_trunc('month', min(day))::date as day from own),
    older as (
      select entry_id, transaction_type, least(sum(amount), (
        select sum(movement.amount) from bank_movements movement
        where movement.moved_by = any(voucher_family(line.entry_id)) and movement.bank_account_id = ${bankAccountId}
          and movement.transaction_type = line.transaction_type
          and movement.day < (select day from began) and movement.day <= ${end}
      )) as amount
      from (
        select id, entry_id, transaction_type, amount from own where entry_id is not null
        union
        select own.id, ${rootOf(sql`entry`)}, own.transaction_type, own.amount
        from own cross join unnest(own.earlier_journal_entry_ids) earlier(id)
        join journal_entries entry on entry.id = earlier.id
      ) line
      where (select entry_date from journal_entries entry where entry.id = line.entry_id) < (select day from began)
      group by entry_id, transaction_type
    ),
    left_over as (
      select entry_id, transaction_type, sum(amount) as amount, count(*) over (partition by entry_id, sum(amount)) as ways,
        (array_agg(moved_by order by day desc) filter (where moved_by is not null))[1] as last_moved_by
      from (
        select entry_id, transaction_type, amount, null::uuid as moved_by, null::date as day from older
        union all
        select entry_id, transaction_type, amount, moved_by, day from bank_movements
        where bank_account_id = ${bankAccountId} and day between (select day from began) and ${end}
        union all
        select entry_id, transaction_type, -amount, null, null from own where is_settled
      ) moved
      group by entry_id, transaction_type having sum(amount) <> 0
    )
    select * from (
      select *, row_number() over (partition by kind order by day, id) as place,
        count(*) over (partition by kind)::int as items, sum(amount) over (partition by kind) as total
      from (
        select case when (left_over.transaction_type = 'credit') = (left_over.amount > 0) then 'companyRecordedBankNot'
            else 'companyPaidBankNot' end as kind,
          entry.id, entry.entry_date as day, entry.description, null as counterparty, abs(left_over.amount) as amount
        from left_over
        join journal_entries entry on entry.id = case when left_over.amount < 0 then coalesce(last_moved_by, entry_id)
          else entry_id end
        where ways = 1
        union all
        select case transaction_type when 'credit' then 'bankRecordedCompanyNot' else 'bankPaidCompanyNot' end,
          id, day, description, counterparty, amount
        from own where day <= ${end} and not is_settled and (entry_id is not null
          or day > coalesce((select opening_date from books), '-infinity'))
      ) item
    ) item where place <= ${most}::bigint order by day, id ${plannedAnew}`)
  return groupsOf(rows)
}

const mostIgnored = 100

/** Lines until a day that somebody has set aside: the bank counts them, the statement doesn't. */
export async function ignoredUntil(db: Db, bankAccountId: string, end: Day): Promise<OutstandingGroup | undefined> {
  const { rows } = await db.execute<Listed>(sql`
    select *, count(*) over ()::int as items, sum(amount) over () as total from (
      select id, transaction_date as day, description, counterparty,
        case transaction_type when 'credit' then amount else -amount end as amount
      from bank_transactions
      where bank_account_id = ${bankAccountId} and status = 'ignored' and transaction_date <= ${end}
        and transaction_date > coalesce((select opening_date from books), '-infinity')
    ) line order by day desc, id limit ${mostIgnored}`)
  return rows.length > 0 ? groupOf(rows) : undefined
}

function groupsOf(rows: readonly Row[]): OutstandingEntries {
  const groups = OutstandingKinds.map((kind) => {
    return [kind, groupOf(rows.filter((row) => row.kind === kind))]
  })
  return Object.fromEntries(groups)
}

function groupOf(rows: readonly Listed[]): OutstandingGroup {
  const [first] = rows
  const unlisted = (first?.items ?? 0) - rows.length
  const totalAmount = toDecimal(BigInt(first?.total ?? 0))
  return { transactions: rows.map(toItem), totalAmount, ...(unlisted > 0 && { unlisted }) }
}

const centsOf = ({ amount }: Listed): Cents => BigInt(amount)

const toItem = (row: Listed): OutstandingItem => ({
  id: row.id,
  transaction_date: row.day,
  description: row.description,
  counterparty: row.counterparty,
  amount: toDecimal(centsOf(row)),
})
