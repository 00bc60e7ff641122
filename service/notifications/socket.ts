import { eq } from 'drizzle-orm'
import { MAINTENANCE } from '#domain/access-denials.ts'
import { admit } from '../core/access/access.ts'
import { type ReadClaims, readAccessToken } from '../core/access/tokens.ts'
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

/** Why somebody may not listen, if so, as the code that closes their socket. */
async function objection(visitor: Visitor, claims: ReadClaims): Promise<number | undefined> {
  const { service, channel: workspaceId, origin } = visitor
  const now = service.now()
  return service.database.transact({ workspaceId, userId: claims.userId }, async (db) => {
    try {
      await admit(db, { access: 'member', claims, workspaceId, address: origin.address, now })
      return undefined
    } catch (error) {
      if (!(error instanceof Refusal)) throw error
      if (error.body.code === MAINTENANCE) return goneSilent
      if (error.status !== 401) return notWelcome
      const [user] = await db.select({ bannedAt: users.bannedAt }).from(users).where(eq(users.id, claims.userId))
      return user?.bannedAt ? notWelcome : renewYourToken
    }
  })
}

/** Tells the pages of a company's members that there is news for them; what it is they ask themselves. */
export const workspaceSocket: SocketKind = {
  answers: isId,
  open: async (visitor) => {
    const { query, service, send, close } = visitor
    const claims = await readAccessToken(query('token') ?? '', service.settings.TOKEN_SECRET, service.now())
    if (!claims) {
      close(renewYourToken)
      return {}
    }
    const check = async () => {
      const code = await objection(visitor, claims)
      if (code) close(code)
    }
    const checkAgain = () => void check().catch((error: unknown) => logError(error, { socket: 'workspace' }))
    const { subscribe } = service.database
    // Listening begins before the first look, so that nothing falls between the two.
    const unsubscribe = [
      subscribe(newsFor(claims.userId), () => send({ type: 'notification' })),
      subscribe(conversationsOf(claims.userId), () => send({ type: 'conversation' })),
      subscribe(`access ${claims.userId}`, checkAgain),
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
    return {
      heard: (text) => {
        silence.refresh()
        if (text === 'ping') send('pong')
      },
      closed,
    }
  },
}
