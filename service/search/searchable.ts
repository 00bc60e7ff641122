import { type SQL, type SQLWrapper, sql } from 'drizzle-orm'
import type { PermissionCode } from '#domain/permissions.ts'
import type { SearchHit, SearchType } from '#domain/search/api.ts'
import type { Member, SignedIn } from '../core/access.ts'
import type { Db } from '../core/database.ts'

export interface Wanted {
  text: string
  limit: number
  member: Member
  user: SignedIn
}

/**
 * How an area's records are found. It keeps to the rights of the area's own list: the permission, and whatever rows
 * that list leaves out for the member. Best hits first.
 */
export interface Searchable {
  type: SearchType
  permission: PermissionCode
  find: (db: Db, wanted: Wanted) => Promise<Omit<SearchHit, 'type'>[]>
}

/** Comparing letters of either case takes twice as long, and most searches have none. */
export function contains(column: SQLWrapper, text: string): SQL {
  const pattern = `%${text.replace(/[\\%_]/g, '\\$&')}%`
  return text.toLowerCase() === text.toUpperCase() ? sql`${column} like ${pattern}` : sql`${column} ilike ${pattern}`
}

/** Unlike a pattern, this finds its way through an index in spite of the policies that keep companies apart. */
export const startsWith = (column: SQLWrapper, text: string): SQL => sql`${column} ^@ ${text}`

/** Hits are told apart by what matched: the whole number or code, its beginning, or something in the record. */
export const scoreOf = (key: string, text: string): number => (key === text ? 100 : key.startsWith(text) ? 80 : 50)
