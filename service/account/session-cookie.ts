/*
 * Reads, sets and clears the browser's session cookie, and renews it when cookieFor gives a new
 * value for the session in use.
 */
import type { Context } from 'hono'
import { deleteCookie, getCookie, setCookie } from 'hono/cookie'
import { cookieFor } from '../core/access/sessions.ts'
import type { Db } from '../core/database/database.ts'
import type { Settings } from '../core/settings.ts'

const name = 'zelm_session'
/**
 * Setting and clearing share these rules, because a browser removes a cookie only when path and
 * domain match those it was set with. The path keeps it out of requests outside /api/auth.
 */
const rulesFor = ({ COOKIE_DOMAIN }: Settings) =>
  ({ httpOnly: true, secure: true, sameSite: 'Lax', path: '/api/auth', domain: COOKIE_DOMAIN }) as const

export const sessionCookie = (http: Context): string | undefined => getCookie(http, name)
export const clearSessionCookie = (http: Context, settings: Settings) => deleteCookie(http, name, rulesFor(settings))
export const keepSessionCookie = (
  http: Context,
  settings: Settings,
  { cookie, expiresAt }: { cookie: string; expiresAt: Date },
) => setCookie(http, name, cookie, { ...rulesFor(settings), expires: expiresAt })

export async function renewSessionCookie(db: Db, http: Context, settings: Settings, sessionId: string): Promise<void> {
  const renewed = await cookieFor(db, sessionId, sessionCookie(http))
  // Without a new value the answer sets no cookie, and the browser keeps the one it has.
  if (renewed) keepSessionCookie(http, settings, renewed)
}
