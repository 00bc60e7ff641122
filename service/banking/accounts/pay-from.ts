/*
 * Chooses a ledger account with one query over the basic accounts and falls back on the one
 * bookkeeping names for 'bank'.
 */
import { and, asc, eq } from 'drizzle-orm'
import { accountFor } from '../../bookkeeping/index.ts'
import { accounts, isLeaf } from '../../bookkeeping/tables.ts'
import { bookCurrencyOf } from '../../core/companies/book-currency.ts'
import type { Db } from '../../core/database/database.ts'
import { bankAccounts } from '../tables.ts'

/** Where the money stands that the company pays wages, taxes and claims with: its basic account, else any deposit. */
export async function accountToPayFrom(db: Db): Promise<string> {
  // The bank account and its ledger account must both be active, and the latter a leaf. Of several
  // the oldest wins; the id settles equal times, so the choice stays the same from call to call.
  const [basic] = await db
    .select({ id: bankAccounts.ledgerAccountId })
    .from(bankAccounts)
    .innerJoin(accounts, eq(accounts.id, bankAccounts.ledgerAccountId))
    .where(
      and(
        eq(bankAccounts.accountType, 'basic'),
        eq(bankAccounts.isActive, true),
        eq(bankAccounts.currency, await bookCurrencyOf(db)),
        eq(accounts.isActive, true),
        isLeaf,
      ),
    )
    .orderBy(asc(bankAccounts.createdAt), asc(bankAccounts.id))
    .limit(1)
  return basic?.id ?? (await accountFor(db, 'bank')).id
}
