/*
 * Signs and checks short-lived HS256 tokens that carry the user id as subject and the session id
 * as `sid`. Both directions share one cache of imported keys, and the caller passes the clock. No
 * session is looked up here, so a token reads as valid until it expires.
 */
import { webcrypto } from 'node:crypto'
import { jwtVerify, SignJWT } from 'jose'

export const accessTokenMinutes = 15

export interface AccessClaims {
  userId: string
  sessionId: string
}

export interface ReadClaims extends AccessClaims {
  expiresAt: Date
}

const keys = new Map<string, Promise<webcrypto.CryptoKey>>()
/** Made once for each secret: every request checks a token. */
function keyOf(secret: string): Promise<webcrypto.CryptoKey> {
  const kept = keys.get(secret)
  if (kept) return kept
  const algorithm = { name: 'HMAC', hash: 'SHA-256' }
  const made = webcrypto.subtle.importKey('raw', new TextEncoder().encode(secret), algorithm, false, ['sign', 'verify'])
  // The promise is kept, not the key, so calls that arrive during the import share it.
  keys.set(secret, made)
  return made
}

export const signAccessToken = async (claims: AccessClaims, secret: string, now: Date): Promise<string> => {
  // JWT times are whole seconds: signed at 10:00:00.900, a token ends at 10:15:00.
  const seconds = Math.floor(now.getTime() / 1000)
  return new SignJWT({ sid: claims.sessionId })
    .setProtectedHeader({ alg: 'HS256' })
    .setSubject(claims.userId)
    .setIssuedAt(seconds)
    .setExpirationTime(seconds + accessTokenMinutes * 60)
    .sign(await keyOf(secret))
}

export async function readAccessToken(token: string, secret: string, now: Date): Promise<ReadClaims | undefined> {
  try {
    const { payload } = await jwtVerify(token, await keyOf(secret), { algorithms: ['HS256'], currentDate: now })
    const { sub: userId, sid: sessionId, exp } = payload
    if (!userId || typeof sessionId !== 'string' || !exp) return undefined
    return { userId, sessionId, expiresAt: new Date(exp * 1000) }
  } catch {
    // Expired, forged and malformed tokens all look alike to the caller.
    return undefined
  }
}
