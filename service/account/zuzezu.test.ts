/*
 * Tests the sign-in through an outside platform against a small HTTP server in the same process,
 * which plays the discovery document, the token endpoint and the user info. One house is given
 * that server's address and credentials, and a second one none, to show the answer when nothing is
 * configured.
 */
import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, expect, it } from 'vitest'
import { openHouse } from '../testing/house.ts'
import { isSignedIn } from '../testing/people.ts'

/** The platform's side: one code, one account. */
const platform = createServer(async (request, response) => {
  const { port } = platform.address() as AddressInfo
  let body = ''
  for await (const part of request) body += part
  const answers: Record<string, () => object | undefined> = {
    '/.well-known/openid-configuration': () => ({
      token_endpoint: `http://127.0.0.1:${port}/token`,
      userinfo_endpoint: `http://127.0.0.1:${port}/me`,
    }),
    '/token': () => (new URLSearchParams(body).get('code') === 'good' ? { access_token: 'theirs' } : undefined),
    '/me': () => (request.headers.authorization === 'Bearer theirs' ? { sub: 'zz-1' } : undefined),
  }
  // An unknown path, a wrong code and a wrong bearer token all end as undefined here and so as a
  // 400.
  const answer = answers[request.url ?? '']?.()
  response.writeHead(answer ? 200 : 400).end(JSON.stringify(answer ?? {}))
}).listen(0, '127.0.0.1')
// Port 0 lets the system choose, so the real port can be read only after this.
await once(platform, 'listening')
afterAll(() => void platform.close())

const { port } = platform.address() as AddressInfo
const house = await openHouse({
  ZUZEZU_URL: `http://127.0.0.1:${port}`,
  ZUZEZU_CLIENT_ID: 'zelmora',
  ZUZEZU_CLIENT_SECRET: 'shared',
})
const plain = await openHouse()

it('signs in the person whose account the platform names, and nobody else', async () => {
  const exchange = (at: typeof house, code: string) =>
    at.request('POST /api/auth/zuzezu/callback', undefined, { code, state: 'x' })
  expect((await exchange(plain, 'good')).body.message).toBe('ZuZezu 登录未配置')
  expect((await exchange(house, 'bad')).status).toBe(400)
  // The platform vouches for the account, but no user carries its id yet. Once the row does, the
  // same code works, since this platform never uses one up.
  expect((await exchange(house, 'good')).body.code).toBe('ZUZEZU_NOT_BOUND')
  const person = await house.person()
  await house.superuser.query(`update users set zuzezu_user_id = 'zz-1' where id = $1`, [person.id])
  expect(await isSignedIn(house, (await exchange(house, 'good')).body.accessToken)).toBe(true)
})
