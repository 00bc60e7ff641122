/*
 * Fills in the missing partners on a voucher's lines from three sources in turn: the linked
 * invoice, the counterparty of the bank line, and the words of the voucher. The first source that
 * knows a partner wins, because the later ones take up just the lines still without one. The
 * invoice may name any line of the voucher, while the other two touch only those on the accounts
 * in `debts`.
 */
import { and, eq, inArray, isNull, sql } from 'drizzle-orm'
import { AccountCodes } from '#domain/bookkeeping/chart-roles.ts'
import { accounts, voucherLines as lines } from '../bookkeeping/tables.ts'
import type { Db } from '../core/database/database.ts'
import { partnerFor } from '../dimensions/index.ts'
import { partners, plainName } from '../dimensions/tables.ts'
import { bankTransactions } from './tables.ts'

/**
 * People write whom a voucher is about, but choose no partner for its lines. What settles a debt has to stand with the
 * customer or supplier who has it, or their ledgers would never come to an end.
 */
export async function namePartners(db: Db, entryId: string, bankLineId: string | null): Promise<void> {
  // Has to come before `openDebts`, whose list leaves out the lines named here; `ofBankLine`
  // trusts that list and doesn't look again whether a line has a partner.
  await ofInvoice(db, entryId)
  const open = await openDebts(db, entryId)
  if (open.length === 0) return
  if (bankLineId) await ofBankLine(db, entryId, bankLineId, open)
  // Reads afresh which lines lack a partner, so it needs no list. Names of three characters or
  // fewer don't count, and where the words hold two partners' names, neither is taken.
  await mentioned(db, entryId)
}

/** Who sent or received the invoice is whom the voucher is about. */
const ofInvoice = (db: Db, entryId: string) =>
  db.execute(sql`
    update journal_entry_lines line set partner_id = invoice.partner_id
    from invoice_entry_links link
    join business_vat_invoices invoice on invoice.workspace_id = link.workspace_id and invoice.id = link.invoice_id
    where link.entry_id = ${entryId} and line.workspace_id = link.workspace_id and line.entry_id = link.entry_id
      and line.partner_id is null`)

/**
 * These are compared with the first four characters of an account's code, so an account below one
 * of them counts as well: 220201 is taken as 2202. Each role has two, one for what is owed and one
 * for what was paid ahead.
 */
export const debts = {
  customer: [AccountCodes.receivables, AccountCodes.advancesReceived],
  supplier: [AccountCodes.prepayments, AccountCodes.payables],
} as const
export const roles = ['customer', 'supplier'] as const
const kindOfDebt = sql<string>`left(${accounts.code}, 4)`

interface Debt {
  line: number
  kind: string
}

const openDebts = (db: Db, entryId: string): Promise<Debt[]> =>
  db
    .select({ line: lines.lineOrder, kind: kindOfDebt })
    .from(lines)
    .innerJoin(accounts, eq(accounts.id, lines.accountId))
    .where(
      and(
        eq(lines.entryId, entryId),
        isNull(lines.partnerId),
        inArray(
          kindOfDebt,
          roles.flatMap((role) => debts[role]),
        ),
      ),
    )

/**
 * A voucher may hold debts of both roles. Each role then gets its own partner under the same name,
 * and a role without open lines asks for none.
 */
async function ofBankLine(db: Db, entryId: string, bankLineId: string, open: readonly Debt[]): Promise<void> {
  const [bankLine] = await db
    .select({ name: bankTransactions.counterparty })
    .from(bankTransactions)
    .where(eq(bankTransactions.id, bankLineId))
  // A bank line without a counterparty, or with a blank one, settles nothing; the words of the
  // voucher are still tried afterwards.
  if (!bankLine?.name?.trim()) return
  for (const role of roles) {
    const own = open.filter(({ kind }) => debts[role].some((code) => code === kind)).map(({ line }) => line)
    if (own.length === 0) continue
    const partnerId = await partnerFor(db, { name: bankLine.name, role })
    await db
      .update(lines)
      .set({ partnerId })
      .where(and(eq(lines.entryId, entryId), inArray(lines.lineOrder, own)))
  }
}

/** The one partner whom the voucher's words name in full. */
const mentioned = (db: Db, entryId: string) =>
  db.execute(sql`
    with words as (
      select ${plainName(sql`concat(entry.description, string_agg(line.description, ' '))`)} as said
      from journal_entries entry join journal_entry_lines line on line.entry_id = entry.id
      where entry.id = ${entryId} group by entry.id, entry.description
    ), named as (
      select min(${partners.id}::text)::uuid as id from ${partners}, words
      where length(${partners.name}) > 3 and position(${plainName(partners.name)} in words.said) > 0
      having count(*) = 1
    )
    update journal_entry_lines line set partner_id = named.id from named, accounts account
    where line.entry_id = ${entryId} and line.partner_id is null and account.id = line.account_id
      and left(account.code, 4) = any(${sql.param(roles.flatMap((role) => debts[role]))}::text[])`)
