import { createHmac, timingSafeEqual } from 'node:crypto'
import type { Context } from 'hono'
import { getCookie, setCookie } from 'hono/cookie'
import { hashOf, newSecret } from '../core/secrets.ts'
import type { Settings } from '../core/settings.ts'

const year = 365 * 24 * 3600

/** Several people may sign in with one browser. */
const nameFor = (email: string): string => `zelm_known_${hashOf(email).slice(0, 12)}`

const signatureOf = ({ TOKEN_SECRET }: Settings, email: string, id: string): string =>
  createHmac('sha256', TOKEN_SECRET).update(`browser ${id} ${email}`).digest('base64url')

/** The name of a browser in which this person has signed in before. A stranger can't have it, whatever they guess. */
export function knownBrowser(http: Context, settings: Settings, email: string): string | undefined {
  const [id = '', signature = ''] = getCookie(http, nameFor(email))?.split('.') ?? []
  const [right, given] = [Buffer.from(signatureOf(settings, email, id)), Buffer.from(signature)]
  return id && given.length === right.length && timingSafeEqual(given, right) ? id : undefined
}

export function rememberBrowser(http: Context, settings: Settings, email: string): void {
  const id = knownBrowser(http, settings, email) ?? newSecret()
  setCookie(http, nameFor(email), `${id}.${signatureOf(settings, email, id)}`, {
    httpOnly: true,
    secure: true,
    sameSite: 'Lax',
    path: '/api/auth',
    maxAge: year,
  })
}
