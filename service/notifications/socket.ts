import { eq } from 'drizzle-orm'
import { MAINTENANCE } from '#domain/access-denials.ts'
import type { AuditEntityType } from '#domain/audit/labels.ts'
import { admit, type Member } from '../core/access/access.ts'
import { type ReadClaims, readAccessToken } from '../core/access/tokens.ts'
import { type Changes, changesIn } from '../core/database/changes.ts'
import type { SocketKind, Visitor } from '../core/http/sockets.ts'
import { isId } from '../core/ids.ts'
import { logError } from '../core/log.ts'
import { conversationsOf, newsFor } from '../core/news/notify.ts'
import { Refusal } from '../core/refusal.ts'
import { users } from '../core/tables.ts'

const renewYourToken = 4401
const notWelcome = 1008
const goneSilent = 1001
const longestSilence = 90_000

/** The listener as they stand now, or the code that closes their socket. */
async function admission(visitor: Visitor, claims: ReadClaims): Promise<Member | number> {
  const { service, channel: workspaceId, origin } = visitor
  const now = service.now()
  return service.database.transact({ workspaceId, userId: claims.userId }, async (db) => {
    try {
      const { member } = await admit(db, { access: 'member', claims, workspaceId, address: origin.address, now })
      return member ?? notWelcome
    } catch (error) {
      if (!(error instanceof Refusal)) throw error
      if (error.body.code === MAINTENANCE) return goneSilent
      if (error.status !== 401) return notWelcome
      const [user] = await db.select({ bannedAt: users.bannedAt }).from(users).where(eq(users.id, claims.userId))
      return user?.bannedAt ? notWelcome : renewYourToken
    }
  })
}

/** The families of answers that rest on these kinds of records, or on any, as far as somebody may read them. */
type FamiliesFor = (member: Member, kinds?: readonly AuditEntityType[]) => string[]

/**
 * Tells the pages of a company's members that there is news for them, and which of their answers have changed; what it is
 * they ask themselves.
 */
export const workspaceSocket = (familiesFor: FamiliesFor): SocketKind => ({
  answers: isId,
  open: async (visitor) => {
    const { query, service, send, close, channel: workspaceId } = visitor
    const claims = await readAccessToken(query('token') ?? '', service.settings.TOKEN_SECRET, service.now())
    if (!claims) {
      close(renewYourToken)
      return {}
    }
    let member: Member | undefined
    const check = async () => {
      const found = await admission(visitor, claims)
      member = typeof found === 'number' ? undefined : found
      if (typeof found === 'number') close(found)
    }
    const checkAgain = () => void check().catch((error: unknown) => logError(error, { socket: 'workspace' }))
    const early: (string | undefined)[] = []
    const tellChanges = (details?: string) => {
      if (!member) return void early.push(details)
      const { kinds, requests }: Partial<Changes> = details ? JSON.parse(details) : {}
      const families = familiesFor(member, kinds)
      if (families.length > 0) send({ type: 'changed', families, ...(requests && { requests }) })
    }
    const { subscribe } = service.database
    // Listening begins before the first look, so that nothing falls between the two.
    const unsubscribe = [
      subscribe(newsFor(claims.userId), () => send({ type: 'notification' })),
      subscribe(conversationsOf(claims.userId), () => send({ type: 'conversation' })),
      subscribe(`access ${claims.userId}`, checkAgain),
      subscribe(changesIn(workspaceId), tellChanges),
    ]
    const expiry = setTimeout(() => close(renewYourToken), claims.expiresAt.getTime() - service.now().getTime())
    const silence = setTimeout(() => close(goneSilent), longestSilence)
    const closed = () => {
      for (const end of unsubscribe) end()
      clearTimeout(expiry)
      clearTimeout(silence)
    }
    await check().catch((error: unknown) => {
      closed()
      throw error
    })
    // What has changed before it was known who listens.
    for (const details of early.splice(0)) tellChanges(details)
    return {
      heard: (text) => {
        silence.refresh()
        if (text === 'ping') send('pong')
      },
      closed,
    }
  },
})
