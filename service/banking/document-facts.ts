import { type SQL, sql } from 'drizzle-orm'
import { codePattern, MoneyRoles } from '#domain/bookkeeping/chart-roles.ts'
import type { Day } from '#domain/dates.ts'
import type { Db } from '../core/database/database.ts'

export type DocumentKind = 'journal_entry' | 'vat_invoice' | 'bank_transaction'

export interface DocumentFacts {
  /** As people know it; a bank line may have none. */
  number: string | null
  day: Day
  description: string | null
  /** In whole cents; below zero for a red invoice. */
  amount: bigint
  currency: string
  /** What the lines of a voucher say in other currencies than that of the books. */
  foreign: Partial<Record<string, bigint>>
  /** Whether it brings money or costs some; null for a voucher that doesn't tell. */
  isIncome: boolean | null
  /** Null where it isn't known, or where a voucher is about several. */
  counterparty: string | null
  /** Whether it counts: not yet, now, or no more. */
  state: 'pending' | 'valid' | 'void'
}

const tables = {
  journal_entry: sql.identifier('journal_entries'),
  vat_invoice: sql.identifier('business_vat_invoices'),
  bank_transaction: sql.identifier('bank_transactions'),
}

/** By the money that a voucher moves, else by who owes it. */
const voucherIsIncome = sql`(select case sign(sum(line.debit - line.credit) filter (where account.code ~ ${codePattern(...MoneyRoles)}))
    when 1 then true when -1 then false else case
      when bool_or(line.debit > 0 and account.code ~ ${codePattern('receivables', 'otherReceivables')}) then true
      when bool_or(line.credit > 0 and account.code ~ ${codePattern('payables', 'otherPayables', 'wages')}) then false end end
  from journal_entry_lines line join accounts account on account.id = line.account_id where line.entry_id = document.id)`

const facts: Record<DocumentKind, SQL> = {
  journal_entry: sql`entry_number as number, entry_date::text as day, description, total_debit as amount,
    (select json_object_agg(currency, amount) from (
      select transaction_currency as currency, greatest(sum(transaction_debit), sum(transaction_credit))::text as amount
      from journal_entry_lines where entry_id = document.id and transaction_currency is not null group by 1) paid) as foreign_amounts,
    ${voucherIsIncome} as is_income,
    (select jurisdiction_profile ->> 'functional_currency' from workspaces where id = document.workspace_id) as currency,
    (select case count(distinct partner.id) when 1 then min(partner.name) end
      from journal_entry_lines line join partners partner on partner.id = line.partner_id
      where line.entry_id = document.id) as counterparty,
    case when status = 'voided' then 'void'
      when exists (select from journal_entries reversal where reversal.reverses_entry_id = document.id)
        and is_taken_back(document.id) then 'void'
      when status = 'posted' then 'valid' else 'pending' end as state`,
  vat_invoice: sql`invoice_number as number, issue_date::text as day, remarks as description, direction = 'output' as is_income,
    amount_incl_tax as amount, 'CNY' as currency,
    case direction when 'output' then buyer_name else seller_name end as counterparty,
    case status when 'normal' then 'valid' else 'void' end as state`,
  bank_transaction: sql`reference_number as number, transaction_date::text as day, description,
    transaction_type = 'credit' as is_income, amount, currency, counterparty,
    case status when 'ignored' then 'void' else 'valid' end as state`,
}

type Plain = Omit<DocumentFacts, 'amount' | 'foreign' | 'isIncome'>

interface Row extends Plain {
  id: string
  amount: string
  foreign_amounts?: Record<string, string> | null
  is_income: boolean | null
}

const toFacts = ({ id, amount, foreign_amounts, is_income, ...others }: Row): [string, DocumentFacts] => {
  const foreign = Object.entries(foreign_amounts ?? {}).map(([code, cents]) => [code, BigInt(cents)])
  return [id, { ...others, amount: BigInt(amount), foreign: Object.fromEntries(foreign), isIncome: is_income }]
}

/**
 * What other areas may know of vouchers, invoices and bank lines, by their ids; what doesn't exist is missing. Held, they
 * stay as they are until the transaction ends.
 */
export async function documentFacts(
  db: Db,
  kind: DocumentKind,
  ids: readonly string[],
  { isHeld = false } = {},
): Promise<Map<string, DocumentFacts>> {
  const these = sql`${tables[kind]} document where id = any(${sql.param(ids)}::uuid[])`
  // Apart, since what stands beside a row is read as it was before the wait for it.
  if (isHeld) await db.execute(sql`select id from ${these} order by id for update`)
  const { rows } = await db.execute<Row & Record<string, unknown>>(sql`select id, ${facts[kind]} from ${these}`)
  return new Map(rows.map(toFacts))
}
