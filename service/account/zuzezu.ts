/*
 * Signs a user in by an account on an outside OpenID Connect platform. The code from the browser
 * is traded for an access token, the token for the platform's id of the person, and that id must
 * stand on a user's row. From there enterOrChallenge takes over, so bans and second factors count
 * here too.
 */
import { eq } from 'drizzle-orm'
import { zuzezuApi } from '#domain/account/api.ts'
import { apart, serve } from '../core/http/serve.ts'
import { refuse } from '../core/refusal.ts'
import { publicAddress, type Settings } from '../core/settings.ts'
import { users } from '../core/tables.ts'
import { enterOrChallenge } from './sign-in.ts'

/** The outside AI platform, as far as signing in needs it: whose code is it? */
type Platform = (code: string) => Promise<string>

/**
 * Milliseconds for each request. A sign-in makes three in turn, so it may wait about thirty
 * seconds in all.
 */
const patience = 10_000
const refused = () => refuse(400, 'ZUZEZU_REFUSED', 'ZuZezu 拒绝了这次登录，请重新授权')

async function ask(address: unknown, init: RequestInit = {}): Promise<Record<string, unknown>> {
  // A failed connection or a timeout becomes undefined and is refused just like an error status.
  const answer = await fetch(String(address), { ...init, signal: AbortSignal.timeout(patience) }).catch(() => undefined)
  if (!answer?.ok) throw refused()
  return (await answer.json()) as Record<string, unknown>
}

/** Speaks OpenID Connect; its addresses are read from the platform itself. */
function platformOf(settings: Settings): Platform | undefined {
  const { ZUZEZU_URL: origin, ZUZEZU_CLIENT_ID: client_id, ZUZEZU_CLIENT_SECRET: client_secret } = settings
  // With one of the three settings absent the whole sign-in counts as not configured.
  if (!origin || !client_id || !client_secret) return undefined
  return async (code) => {
    const { token_endpoint, userinfo_endpoint } = await ask(new URL('/.well-known/openid-configuration', origin))
    // OAuth wants the same redirect address here as in the request that produced the code.
    const redirect_uri = publicAddress(settings, '/auth/zuzezu/callback')
    const form = { grant_type: 'authorization_code', code, redirect_uri, client_id, client_secret }
    const { access_token: token } = await ask(token_endpoint, { method: 'POST', body: new URLSearchParams(form) })
    const { sub } = await ask(userinfo_endpoint, { headers: { authorization: `Bearer ${token}` } })
    // The id decides which user is let in, so anything but a non-empty string is refused before
    // the lookup.
    if (typeof sub !== 'string' || !sub) throw refused()
    return sub
  }
}

export const zuzezuRoutes = serve(zuzezuApi, {
  exchange: apart(async ({ body, http, origin, service, now, transact }) => {
    const whose = platformOf(service.settings)
    if (!whose) throw refuse(400, 'ZUZEZU_NOT_CONFIGURED', 'ZuZezu 登录未配置')
    // The platform is asked before the transaction begins, so a slow answer keeps no row locked.
    const zuzezuUserId = await whose(body.code)
    return transact(async (db) => {
      // Locked as in lockUser, so that a ban or a new password cannot slip in between this read
      // and the new session.
      const [user] = await db.select().from(users).where(eq(users.zuzezuUserId, zuzezuUserId)).for('share')
      if (!user) throw refuse(403, 'ZUZEZU_NOT_BOUND', '该 ZuZezu 账号尚未绑定，请使用邮箱和密码登录')
      return enterOrChallenge(db, user, { http, origin, service, now })
    })
  }),
})
