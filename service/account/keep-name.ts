import { eq, sql } from 'drizzle-orm'
import { displayNameOf } from '#domain/account/display-name.ts'
import { acrossWorkspaces, type Db, within } from '../core/database/database.ts'
import { logError } from '../core/log.ts'
import { keptNames, users } from '../core/tables.ts'

/** Before an account is closed, each company whose papers name its holder keeps the name, also one that they have left. */
export async function keepName(db: Db, userId: string, memberships: readonly string[]): Promise<void> {
  const [person] = await db.select({ name: users.name, email: users.email }).from(users).where(eq(users.id, userId))
  if (!person) return
  const name = displayNameOf(person)
  const naming = await acrossWorkspaces(db, () => companiesNaming(db, userId)).catch((error: unknown) => {
    // A database without that view must not keep anybody from leaving.
    logError(error, { job: 'erasure' })
    return memberships
  })
  for (const workspaceId of naming) {
    await within(db, workspaceId, () => db.insert(keptNames).values({ workspaceId, userId, name }))
  }
}

/** Whose log or papers name somebody. The log is asked company by company, since its indexes begin with the company. */
async function companiesNaming(db: Db, userId: string): Promise<string[]> {
  const { rows } = await db.execute<{ id: string }>(sql`
    select id from workspaces company
    where exists (select from audit_logs where workspace_id = company.id and user_id = ${userId})
    union select workspace_id from journal_entries where ${userId} in (created_by, approved_by, rejected_by, posted_by)
    union select workspace_id from accounting_periods where closed_by = ${userId}
    union select workspace_id from expense_claims where created_by = ${userId}
    union select workspace_id from expense_approvals where user_id = ${userId}`)
  return rows.map(({ id }) => id)
}
