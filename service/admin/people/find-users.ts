import { and, isNotNull, isNull, or, sql } from 'drizzle-orm'
import { isMessagingAppAccount } from '#domain/account/rules.ts'
import type { PlatformUserFilter, PlatformUserList } from '#domain/admin/people/users.ts'
import { acrossWorkspaces, type Db } from '../../core/database/database.ts'
import { contains } from '../../core/database/matching.ts'
import { users } from '../../core/tables.ts'

const matching = ({ search = '', status }: PlatformUserFilter) => {
  const text = search.trim()
  return and(
    isNull(users.erasedAt),
    text ? or(contains(users.email, text), contains(users.name, text)) : undefined,
    status && (status === 'banned' ? isNotNull(users.bannedAt) : isNull(users.bannedAt)),
  )
}

interface Found extends Record<string, unknown> {
  id: string
  email: string
  name: string | null
  is_super_admin: boolean
  is_banned: boolean
  has_password: boolean
  created_at: string
  workspace_count: number
  active_sessions: number
}

/** Only for the page at hand it is counted where people belong and are signed in. */
export async function findUsers(db: Db, filter: PlatformUserFilter, now: Date): Promise<PlatformUserList> {
  const { page, limit } = filter
  const wanted = matching(filter)
  // The newest come first: an id begins with the time at which it was made.
  const { rows } = await acrossWorkspaces(db, () =>
    db.execute<Found>(sql`
      select id, email, name, is_super_admin, banned_at is not null as is_banned, password_hash is not null as has_password,
        created_at,
        (select count(*)::int from workspace_members where user_id = chosen.id) as workspace_count,
        (select count(*)::int from sessions where user_id = chosen.id and ended_at is null and expires_at > ${now}) as active_sessions
      from (select * from ${users} where ${wanted} order by ${users.id} desc limit ${limit} offset ${(page - 1) * limit}) as chosen
      order by id desc`),
  )
  // A page that isn't full is the last one, and a search needn't go through all accounts again to count them.
  const isLast = rows.length < limit && (rows.length > 0 || page === 1)
  return {
    users: rows.map((row) => ({
      ...row,
      has_wechat: isMessagingAppAccount(row.email),
      created_at: new Date(row.created_at).toISOString(),
    })),
    total: isLast ? (page - 1) * limit + rows.length : await db.$count(users, wanted),
    page,
    limit,
  }
}
