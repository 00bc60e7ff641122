import { eq, or, type SQL, sql } from 'drizzle-orm'
import { acrossWorkspaces, type Db, within } from '../core/database/database.ts'
import { logError } from '../core/log.ts'
import { users } from '../core/tables.ts'
import { voucherSigners, vouchers } from './tables.ts'

/** As vouchers name the account `person`: those who made and checked them must be known for as long as they are kept. */
export const signedName: SQL = sql`coalesce(
  case when person.erased_at is not null then (select name from voucher_signers signer where signer.user_id = person.id) end,
  person.name)`

/** Before an account is closed, each company whose vouchers name its holder keeps the name, also one that they have left. */
export async function keepSigner(db: Db, userId: string, memberships: readonly string[]): Promise<void> {
  const [person] = await db.select({ name: users.name, email: users.email }).from(users).where(eq(users.id, userId))
  if (!person) return
  const name = person.name?.trim() || person.email.replace(/@.*/, '')
  const { createdBy, approvedBy, rejectedBy, postedBy, workspaceId: company } = vouchers
  const isNamed = or(...[createdBy, approvedBy, rejectedBy, postedBy].map((column) => eq(column, userId)))
  const find = () => db.selectDistinct({ company }).from(vouchers).where(isNamed)
  const signed = await acrossWorkspaces(db, find).catch((error: unknown) => {
    // A database without that view must not keep anybody from leaving.
    logError(error, { job: 'erasure' })
    return []
  })
  for (const workspaceId of new Set([...memberships, ...signed.map((row) => row.company)])) {
    await within(db, workspaceId, async () => {
      if ((await find()).length > 0) await db.insert(voucherSigners).values({ workspaceId, userId, name })
    })
  }
}
