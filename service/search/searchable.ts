import type { PermissionCode } from '#domain/permissions.ts'
import type { SearchHit, SearchType } from '#domain/search/api.ts'
import type { Member, SignedIn } from '../core/access/access.ts'
import type { Db } from '../core/database/database.ts'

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
  /** One of these is enough. */
  permission: PermissionCode | readonly PermissionCode[]
  find: (db: Db, wanted: Wanted) => Promise<Omit<SearchHit, 'type'>[]>
}

/** Hits are told apart by what matched: the whole number or code, its beginning, or something in the record. */
export const scoreOf = (key: string, text: string): number => (key === text ? 100 : key.startsWith(text) ? 80 : 50)
