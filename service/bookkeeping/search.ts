import { asc, or, sql } from 'drizzle-orm'
import { labelOfType } from '#domain/bookkeeping/accounts.ts'
import { contains, startsWith } from '../core/matching.ts'
import { type Searchable, scoreOf } from '../search/index.ts'
import { vouchersWith } from './find-vouchers.ts'
import { accounts, journalEntries } from './tables.ts'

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

type Found = Record<'id' | 'entry_number' | 'description' | 'entry_date', string>

export const voucherSearch: Searchable = {
  type: 'journal_entry',
  permission: 'entries:view',
  find: async (db, { text, limit }) => {
    const begins = startsWith(journalEntries.entryNumber, text)
    const { rows } = await db.execute<Found>(sql`
      select id, entry_number, description, entry_date from ${await vouchersWith(db, text, undefined, limit)}
      order by entry_number = ${text} desc, ${begins} desc, entry_date desc, entry_number desc limit ${limit}`)
    return rows.map((entry) => ({
      id: entry.id,
      title: entry.entry_number,
      subtitle: entry.description,
      metadata: entry.entry_date,
      href: `/journal-entries/detail?id=${entry.id}`,
      score: scoreOf(entry.entry_number, text),
    }))
  },
}
