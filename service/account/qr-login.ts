/*
 * Signs a computer in through a phone that already has a session. `initiate` stores a row and
 * gives the computer a code to show and a channel token to keep; `confirm` writes the phone's user
 * into the row and signals the channel; the socket then turns the row into a new session and sends
 * its tokens. The row carries all the state, first without a user, then confirmed, then collected.
 * Both moves are updates that demand the earlier state again, so one of two racing requests wins.
 */
import { and, eq, gt, isNotNull, isNull } from 'drizzle-orm'
import { qrSignInApi } from '#domain/account/api.ts'
import { QR_LOGIN_SECONDS } from '#domain/account/qr-login.ts'
import { countAttempt, networkOf } from '../core/access/attempts.ts'
import { openSession } from '../core/access/sessions.ts'
import { signal } from '../core/database/signals.ts'
import { apart, serve } from '../core/http/serve.ts'
import type { SocketKind, Visitor } from '../core/http/sockets.ts'
import { isId, newId } from '../core/ids.ts'
import { logError } from '../core/log.ts'
import { refuse } from '../core/refusal.ts'
import { hashOf, newSecret } from '../core/secrets.ts'
import { recordOwnAct } from './own-act.ts'
import { lockUser } from './sign-in.ts'
import { qrLogins } from './tables.ts'

const channelPrefix = 'qr_'
/**
 * Counted per network, since whoever asks for a code is not signed in yet.
 */
const codesFrom = { most: 300, minutes: 15 }
/**
 * In the WebSocket protocol 1008 is a policy violation and 1000 a normal closure, so a client can
 * tell a code that was no use on arrival from one that ran out while it waited.
 */
const noSuchCode = 1008
const codeExpired = 1000

export const qrRoutes = serve(qrSignInApi, {
  initiate: apart(async ({ now, origin, transact }) => {
    // A transaction of its own, so the attempt stays counted even when the insert below fails.
    await transact((db) => countAttempt(db, `qr-from:${networkOf(origin.address)}`, codesFrom, now))
    const [qrToken, channelToken] = [newId(now.getTime()), newSecret()]
    const expiresAt = new Date(now.getTime() + QR_LOGIN_SECONDS * 1000)
    // Only the hash is stored. The token itself leaves with the answer and has to come back in the
    // socket's query.
    await transact((db) => db.insert(qrLogins).values({ qrToken, channelHash: hashOf(channelToken), expiresAt }))
    return { qrToken, channelToken }
  }),

  confirm: async ({ db, user, body, now, record }) => {
    // This read picks the wording of a refusal. Used is tested before expired, so a code that is
    // both gets 409, not 410.
    const [code] = await db.select().from(qrLogins).where(eq(qrLogins.qrToken, body.qrToken))
    if (!code) throw refuse(404, 'QR_UNKNOWN', '二维码无效，请刷新电脑端二维码后重试')
    if (code.userId) throw refuse(409, 'QR_USED', '该二维码已被使用，请刷新电脑端二维码后重试')
    if (code.expiresAt <= now) throw refuse(410, 'QR_EXPIRED', '二维码已过期，请刷新电脑端二维码后重试')
    // Another phone may confirm after the read above. The loser then finds `userId` set, changes
    // no row and gets 409.
    const confirmed = await db
      .update(qrLogins)
      .set({ userId: user.id })
      .where(and(eq(qrLogins.qrToken, code.qrToken), isNull(qrLogins.userId)))
    if (confirmed.rowCount !== 1) throw refuse(409, 'QR_USED', '该二维码已被使用，请刷新电脑端二维码后重试')
    await signal(db, channelPrefix + code.qrToken)
    record({ action: 'confirm_qr_login', entityType: 'user', entityId: user.id })
    return { success: true }
  },
})

/** The code that the visitor shows, while it is of any use. */
const shownBy = ({ channel, query, service }: Visitor) =>
  and(
    eq(qrLogins.qrToken, channel.slice(channelPrefix.length)),
    eq(qrLogins.channelHash, hashOf(query('channelToken') ?? '')),
    gt(qrLogins.expiresAt, service.now()),
    isNull(qrLogins.collectedAt),
  )

/** Hands the confirmation over once. The session is the computer's, not the phone's that confirmed it. */
async function collect(visitor: Visitor) {
  const { origin, service } = visitor
  const now = service.now()
  // Used twice below: waiting for the user's lock takes time, and another socket may collect
  // meanwhile. The update then matches no row and no second session is opened.
  const confirmed = and(shownBy(visitor), isNotNull(qrLogins.userId))
  return service.database.transact({}, async (db) => {
    const [code] = await db.select().from(qrLogins).where(confirmed)
    const user = code?.userId ? await lockUser(db, code.userId) : undefined
    // Undefined means that there is nothing to send, be it that no phone has confirmed yet or that
    // the user is gone or banned. The socket stays open until the code expires.
    if (!user || user.bannedAt) return undefined
    const collected = await db.update(qrLogins).set({ collectedAt: now }).where(confirmed)
    if (collected.rowCount !== 1) return undefined
    const { accessToken, refreshToken } = await openSession(db, user.id, origin, service.settings, now)
    await recordOwnAct(db, user.id, 'login', origin, now)
    return { type: 'qr_confirmed', accessToken, refreshToken }
  })
}

/**
 * The phone may confirm before the computer listens: whoever opens the socket looks first, then waits. Only for as long
 * as the code lives, since nobody has to be signed in to wait here.
 */
export const qrSocket: SocketKind = {
  // The rest of the name must have the form of an id before it is compared with `qrToken` in a
  // query.
  answers: (channel) => channel.startsWith(channelPrefix) && isId(channel.slice(channelPrefix.length)),
  open: async (visitor) => {
    const { database, now } = visitor.service
    const [code] = await database.transact({}, (db) => db.select().from(qrLogins).where(shownBy(visitor)))
    if (!code) {
      visitor.close(noSuchCode)
      // Neither timer nor subscription exists yet, so there is nothing to release on closing.
      return {}
    }
    const look = async () => {
      const message = await collect(visitor)
      if (message) visitor.send(message)
    }
    // Subscribed before the first look, or a confirmation that falls between the two would go
    // unnoticed. If both find it, `collect` still hands it over once.
    const unsubscribe = database.subscribe(visitor.channel, () =>
      look().catch((error: unknown) => logError(error, { socket: 'qr' })),
    )
    const expiry = setTimeout(() => visitor.close(codeExpired), code.expiresAt.getTime() - now().getTime())
    await look()
    return {
      closed: () => {
        clearTimeout(expiry)
        unsubscribe()
      },
    }
  },
}
