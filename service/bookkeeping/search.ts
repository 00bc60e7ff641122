import { and, asc, desc, eq, notInArray, or, sql } from 'drizzle-orm'
import { labelOfType } from '#domain/bookkeeping/accounts.ts'
import type { SearchHit } from '#domain/search/api.ts'
import { contains, startsWith } from '../core/matching.ts'
import { type Searchable, scoreOf } from '../search/index.ts'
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

export const voucherSearch: Searchable = {
  type: 'journal_entry',
  permission: 'entries:view',
  find: async (db, { text, limit }) => {
    const { id, entryNumber, description, entryDate } = journalEntries
    const steps = [
      eq(entryNumber, text),
      startsWith(entryNumber, text),
      or(contains(description, text), contains(entryNumber, text)),
    ]
    const found = new Map<string, Omit<SearchHit, 'type'>>()
    for (const step of steps) {
      if (found.size >= limit) break
      const entries = await db
        .select({ id, entryNumber, description, entryDate })
        .from(journalEntries)
        .where(and(step, notInArray(id, [...found.keys()])))
        .orderBy(desc(entryDate), desc(entryNumber))
        .limit(limit - found.size)
      for (const entry of entries) {
        found.set(entry.id, {
          id: entry.id,
          title: entry.entryNumber,
          subtitle: entry.description,
          metadata: entry.entryDate,
          href: `/journal-entries/detail?id=${entry.id}`,
          score: scoreOf(entry.entryNumber, text),
        })
      }
    }
    return [...found.values()]
  },
}
