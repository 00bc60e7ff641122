import { asc, desc, or, sql } from 'drizzle-orm'
import { labelOfType } from '#domain/bookkeeping/accounts.ts'
import { contains, startsWith } from '../core/database/matching.ts'
import { type Searchable, scoreOf } from '../search/index.ts'
import { vouchersWith } from './find-vouchers.ts'
import { accounts, vouchers } from './tables.ts'

export const accountSearch: Searchable = {
  type: 'account',
  permission: 'accounts:view',
  find: async (db, { text, limit }) => {
    const begins = or(startsWith(accounts.code, text), startsWith(accounts.name, text))
    const found = await db
      .select()
      .from(accounts)
      .where(contains(sql`${accounts.code} || ' ' || ${accounts.name}`, text))
      .orderBy(sql`${accounts.code} = ${text} desc`, sql`(${begins}) desc`, asc(accounts.code))
      .limit(limit)
    return found.map(({ id, code, name, accountType }) => ({
      id,
      title: `${code} ${name}`,
      subtitle: labelOfType(accountType),
      href: `/accounts?id=${id}`,
      score: scoreOf(code, text),
    }))
  },
}

export const voucherSearch: Searchable = {
  type: 'journal_entry',
  permission: 'entries:view',
  find: async (db, { text, limit }) => {
    const begins = startsWith(vouchers.entryNumber, text)
    const { id, entryNumber, description, entryDate } = vouchers
    const found = await db
      .select({ id, entryNumber, description, entryDate })
      .from(vouchers)
      .where(sql`${id} = any(${sql.param(await vouchersWith(db, text, undefined, limit))})`)
      .orderBy(sql`${entryNumber} = ${text} desc`, sql`${begins} desc`, desc(entryDate), desc(entryNumber))
      .limit(limit)
    return found.map((voucher) => ({
      id: voucher.id,
      title: voucher.entryNumber,
      subtitle: voucher.description,
      metadata: voucher.entryDate,
      href: `/journal-entries/detail?id=${voucher.id}`,
      score: scoreOf(voucher.entryNumber, text),
    }))
  },
}
