import { sql } from 'drizzle-orm'
import { type Db, standingOf } from '../database/database.ts'
import { countUse, networkOf } from './attempts.ts'

const week = 7 * 86_400_000
const aDay = 1440
/** Enough for an office of thirty on its first day, and it takes several networks to leave others without. */
const mostOfOneNetwork = 1 / 4

interface Use {
  what: string
  /** Who does it; without one, the owner of the company that the transaction works for. */
  userId?: string | undefined
  /** For all newcomers together, in a day. */
  most: number
  amount?: number
}

/**
 * Accounts cost nothing, and a stranger may have hundreds of them. So those of the last week share what is set aside for
 * them, and nobody else goes short. Says how long to wait once it is used up.
 */
export async function countForNewcomers(
  db: Db,
  { what, userId, most, amount }: Use,
  now: Date,
): Promise<string | undefined> {
  const network = await networkOfNewcomer(db, userId, new Date(now.getTime() - week))
  if (network === undefined) return undefined
  const limits = { [`new ${what} ${network}`]: Math.ceil(most * mostOfOneNetwork), [`new ${what}`]: most }
  for (const [subject, share] of Object.entries(limits)) {
    const wait = await countUse(db, subject, { most: share, minutes: aDay }, now, amount)
    if (wait) return wait
  }
  return undefined
}

/** From where somebody has signed in last, which is known to jobs too; nothing for an account that is older. */
async function networkOfNewcomer(db: Db, userId: string | undefined, since: Date): Promise<string | undefined> {
  const owner = sql`(select user_id from workspace_members
    where workspace_id = ${standingOf(db).workspaceId ?? null} and role = 'owner')`
  const { rows } = await db.execute<{ address: string | null }>(sql`
    select (select address from sessions where user_id = u.id order by used_at desc limit 1) as address
    from users u where u.id = ${userId ?? owner} and u.created_at > ${since}`)
  return rows[0] && networkOf(rows[0].address ?? '')
}
