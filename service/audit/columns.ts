import { type SQL, sql } from 'drizzle-orm'
import { companyZone } from '../core/companies/company-day.ts'
import { addressNow, nameOnPapers } from '../core/named-people.ts'

/* What columns of a snapshot say, in words that people read. They are named, so that a query can't mix them up. */

export const column = (name: string): SQL => sql.raw(name)
export const time = (name: string): SQL =>
  sql`to_char(${column(name)} at time zone ${companyZone}, 'YYYY-MM-DD HH24:MI:SS')`
export const person = (id: string): SQL =>
  sql`(select coalesce(${nameOnPapers}, ${addressNow}) from users person where person.id = ${column(id)})`

/** A code in words. */
export const named = (name: string, labels: Readonly<Record<string, string>>): SQL =>
  sql`coalesce(${JSON.stringify(labels)}::jsonb ->> ${column(name)}, ${column(name)})`
