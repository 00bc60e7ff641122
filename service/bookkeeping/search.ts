/*
 * Finds accounts and vouchers for the common search, each as hits of one shape with a link and a
 * score. Accounts are all read and matched in memory, while vouchers are matched and ranked by the
 * database. Both score by code or number alone, whatever else made them fit.
 */
import { asc, desc, sql } from 'drizzle-orm'
import { labelOfType } from '#domain/bookkeeping/accounts.ts'
import { accountFinder } from '#domain/bookkeeping/find-accounts.ts'
import { formatAmount } from '#domain/money.ts'
import { bookCurrencyOf } from '../core/companies/book-currency.ts'
import { isAmount, startsWith } from '../core/database/matching.ts'
import { type Searchable, scoreOf } from '../search/index.ts'
import { vouchersWith } from './find-vouchers.ts'
import { accounts, vouchers } from './tables.ts'

export const accountSearch: Searchable = {
  type: 'account',
  permission: 'accounts:view',
  find: async (db, { text, limit }) => {
    const fits = accountFinder(text)
    const { id, code, name, accountType } = accounts
    // Read in order of code, which the later sort by fit keeps among equals because sorting is
    // stable.
    const all = await db.select({ id, code, name, accountType }).from(accounts).orderBy(asc(code))
    return all
      .map((account) => ({ ...account, fit: fits(account) }))
      .filter(({ fit }) => fit > 0)
      .sort((one, other) => other.fit - one.fit)
      .slice(0, limit)
      .map((account) => ({
        id: account.id,
        title: `${account.code} ${account.name}`,
        subtitle: labelOfType(account.accountType),
        href: `/accounts?id=${account.id}`,
        score: scoreOf(account.code, text),
      }))
  },
}

export const voucherSearch: Searchable = {
  type: 'journal_entry',
  permission: 'entries:view',
  find: async (db, { text, limit }) => {
    const begins = startsWith(vouchers.entryNumber, text)
    const { id, entryNumber, description, entryDate, totalDebit } = vouchers
    // vouchersWith already stops at the limit, so the order below ranks the hits it chose and
    // brings in no others. A number equal to the text comes first, then an equal amount, then a
    // number that begins with it, and within each the newest first, as true sorts before false
    // when descending.
    const found = await db
      .select({ id, entryNumber, description, entryDate, totalDebit })
      .from(vouchers)
      .where(sql`${id} = any(${sql.param(await vouchersWith(db, text, undefined, limit))})`)
      .orderBy(
        sql`${entryNumber} = ${text} desc`,
        desc(isAmount(totalDebit, text)),
        sql`${begins} desc`,
        desc(entryDate),
        desc(entryNumber),
      )
      .limit(limit)
    const currency = await bookCurrencyOf(db)
    return found.map((voucher) => ({
      id: voucher.id,
      title: voucher.entryNumber,
      subtitle: voucher.description,
      metadata: `${formatAmount(voucher.totalDebit, currency)} · ${voucher.entryDate}`,
      href: `/journal-entries/detail?id=${voucher.id}`,
      score: scoreOf(voucher.entryNumber, text),
    }))
  },
}
