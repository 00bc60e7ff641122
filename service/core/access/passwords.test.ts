/*
 * Checks that reading an access token doesn't have to wait for a crowd of password checks started
 * before it.
 */
import { expect, it } from 'vitest'
import { hashPassword, isPassword } from './passwords.ts'
import { readAccessToken, signAccessToken } from './tokens.ts'

it('lets a request in while many people sign in at once', async () => {
  const now = new Date()
  const token = await signAccessToken({ userId: 'ann', sessionId: 'one' }, 'secret', now)
  const hash = await hashPassword('一个相当长的密码')
  let signedIn = 0
  const people = Array.from({ length: 16 }, async () => {
    expect(await isPassword('一个相当长的密码', hash)).toBe(true)
    signedIn += 1
  })
  // One round of the event loop lets the sixteen checks get under way; fewer than eight may be
  // done once the token is read.
  await new Promise(setImmediate)
  expect(await readAccessToken(token, 'secret', now)).toMatchObject({ userId: 'ann' })
  expect(signedIn).toBeLessThan(8)
  await Promise.all(people)
})
