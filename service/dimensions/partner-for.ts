import { eq, or, sql } from 'drizzle-orm'
import { type Db, together } from '../core/database/database.ts'
import { hold } from '../core/hold.ts'
import { newId } from '../core/ids.ts'
import { nextCode, partners, plainName } from './tables.ts'

interface Met {
  name: string
  creditCode?: string | undefined
  /** What the company is to us in this piece of business. */
  role: 'customer' | 'supplier'
}

type Row = typeof partners.$inferSelect

/** The customer or supplier that a document names, by its credit code, else by its name; a new one if we never met it. */
export async function partnerFor(db: Db, { name, creditCode: givenCode, role }: Met): Promise<string> {
  const creditCode = givenCode?.trim().toUpperCase() || null
  const [, namesakes] = await together(
    hold(db, 'partners'),
    db
      .select()
      .from(partners)
      .where(or(eq(plainName(partners.name), plainName(name)), eq(partners.unifiedSocialCreditCode, creditCode ?? '')))
      .orderBy(partners.code),
  )
  const known =
    namesakes.find((partner) => creditCode !== null && partner.unifiedSocialCreditCode === creditCode) ??
    // Another code means another company, whatever its name.
    namesakes.find((partner) => creditCode === null || partner.unifiedSocialCreditCode === null)
  return known ? complete(db, known, role, creditCode) : add(db, { name: name.trim(), role, creditCode })
}

async function complete(db: Db, partner: Row, role: Met['role'], creditCode: string | null): Promise<string> {
  const { id, partnerType, unifiedSocialCreditCode } = partner
  const isNews = ![role, 'both'].includes(partnerType) || (creditCode !== null && unifiedSocialCreditCode === null)
  if (isNews) {
    await db
      .update(partners)
      .set({
        partnerType: [role, 'both'].includes(partnerType) ? partnerType : 'both',
        unifiedSocialCreditCode: unifiedSocialCreditCode ?? creditCode,
        updatedAt: sql`now()`,
      })
      .where(eq(partners.id, id))
  }
  return id
}

async function add(db: Db, { name, role, creditCode }: Pick<Met, 'name' | 'role'> & { creditCode: string | null }) {
  const id = newId()
  await db.insert(partners).values({
    workspaceId: sql`current_setting('app.workspace')::uuid`,
    id,
    code: nextCode(partners),
    name,
    partnerType: role,
    unifiedSocialCreditCode: creditCode,
  })
  return id
}
