/*
 * Serves sign-in, token refresh, sign-in by cookie and sign-out. A sign-in counts the attempt in
 * one transaction, checks the password outside any, and opens the session or asks for the next
 * step in another. A wrong password therefore leaves its attempt counted, and the slow check holds
 * no transaction open.
 */
import { eq } from 'drizzle-orm'
import { sessionApi } from '#domain/account/api.ts'
import { sessionEnded } from '../core/access/access.ts'
import { clearAttempts, countAttempt, forgiveAttempt, networkOf } from '../core/access/attempts.ts'
import { isPassword } from '../core/access/passwords.ts'
import { accessByCookie, endSessionOf, renewSession } from '../core/access/sessions.ts'
import { apart, serve } from '../core/http/serve.ts'
import { refuse } from '../core/refusal.ts'
import { users } from '../core/tables.ts'
import { knownBrowser } from './known-browser.ts'
import { clearSessionCookie, sessionCookie } from './session-cookie.ts'
import { enterOrChallenge, lockUser, refuseBanned, signInAttempts } from './sign-in.ts'
import { askForOwnPassword } from './typed-password.ts'

/**
 * Attempts are counted per visitor, per account and per network, each over 15 minutes.
 */
const perVisitor = { most: 20, minutes: 15 }
/** Far more than one visitor has, or a stranger could lock the owner out. */
const perAccount = { most: 200, minutes: 15 }
const perAddress = { most: 200, minutes: 15 }

export const sessionRoutes = serve(sessionApi, {
  login: apart(async ({ body, now, origin, service, http, transact }) => {
    const address = `login-from:${networkOf(origin.address)}`
    const browser = knownBrowser(http, service.settings, body.email)
    const refused = () => refuse(400, 'INVALID_CREDENTIALS', 'Invalid credentials')
    const { user, own, visitor, account } = await transact(async (db) => {
      const [user] = await db.select().from(users).where(eq(users.email, body.email))
      const { visitor, account } = signInAttempts(body.email, user?.passwordHash, origin.address)
      // However often strangers guess, the owner's own browser keeps its tries, and with a new password gets new ones.
      const own = browser && `login:${browser} ${user?.passwordHash}`
      // The attempt is counted before the password is looked at, so parallel guesses can't all
      // slip in under the limit. A known browser uses only its own count and isn't held up by the
      // others.
      if (own) await countAttempt(db, own, perVisitor, now)
      else {
        await countAttempt(db, visitor, perVisitor, now)
        await countAttempt(db, account, perAccount, now)
        await countAttempt(db, address, perAddress, now)
      }
      return { user, own, visitor, account }
    })
    const whose = { address: networkOf(origin.address) }
    // The check also runs for an unknown address, with no hash, and ends in the same refusal as a
    // wrong password.
    if (!(await isPassword(body.password, user?.passwordHash, whose)) || !user) throw refused()
    return transact(async (db) => {
      const present = await lockUser(db, user.id)
      // The password may have been changed since it was checked. The hash is compared again under
      // the lock, so the old one can't open a session after a reset.
      if (present?.passwordHash !== user.passwordHash) throw refused()
      if (own) await clearAttempts(db, own)
      else {
        await clearAttempts(db, visitor)
        await clearAttempts(db, account)
        // This count is shared with sign-ins to other accounts from the same network, so it isn't
        // cleared as the two above are.
        await forgiveAttempt(db, address)
      }
      refuseBanned(present)
      if (present.isPasswordTyped) return askForOwnPassword(db, present, now)
      return enterOrChallenge(db, present, { http, origin, service, now })
    })
  }),

  refresh: apart(async ({ body, now, service, transact }) => {
    const renewed = await transact((db) => renewSession(db, body.token, service.settings, now))
    // Thrown only after the transaction is done, so whatever renewSession wrote while refusing a
    // token isn't undone by the error.
    if (!renewed) throw sessionEnded()
    return renewed
  }),

  shared: async ({ db, now, service, http }) => ({
    accessToken: await accessByCookie(db, sessionCookie(http), service.settings, now),
  }),

  logout: async ({ body, db, now, http, service }) => {
    // The body is optional: the session can be named by its token or by the cookie, so a sign-out
    // needs no valid access token.
    await endSessionOf(db, { token: body?.token, cookie: sessionCookie(http) }, now)
    clearSessionCookie(http, service.settings)
    return { success: true }
  },
})
