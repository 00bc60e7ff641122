/*
 * Tests how a session begins, renews and ends, through requests to a house set up behind a proxy
 * with a cookie domain and one allowed client origin. The forwarded address lets a test act as
 * visitors from different networks, which the limits on sign-in attempts are counted by. Attempts
 * and the clock carry over from test to test, so each test works with accounts of its own or moves
 * the time on.
 */
import { describe, expect, it } from 'vitest'
import { hashPassword } from '../core/access/passwords.ts'
import { type Answer, openHouse } from '../testing/house.ts'
import { password, personWithPassword } from '../testing/people.ts'

const house = await openHouse({
  TRUST_PROXY: '1',
  COOKIE_DOMAIN: 'example.com',
  CLIENT_ORIGINS: 'https://site.example.com',
})
const { later } = house
const minute = 60_000
const signIn = (email: string, typed = password, address = '203.0.113.1'): Promise<Answer> =>
  house.request('POST /api/auth/login', undefined, { email, password: typed }, { 'x-forwarded-for': address })
const renew = (token: string): Promise<Answer> => house.request('POST /api/auth/refresh', undefined, { token })
const profile = (accessToken: string) => house.request('GET /api/auth/profile', { id: '', token: accessToken })

describe('a session', () => {
  it('says the same to a wrong password and an unknown address, and in the end nothing more', async () => {
    await personWithPassword(house, 'wang@example.com')
    // Both answers must have the same body, or the sign-in would reveal which addresses have an
    // account.
    const [wrong, unknown] = [await signIn('wang@example.com', 'x'), await signIn('nobody@example.com', 'x')]
    expect(wrong).toMatchObject({ status: 400, body: { message: 'Invalid credentials' } })
    expect(unknown.body).toEqual(wrong.body)
    // A visitor has 20 tries and one is already gone, so at most 19 of these 30 get an answer
    // about the password. The others are turned away unanswered.
    const tries = await Promise.all(Array.from({ length: 30 }, () => signIn('wang@example.com', 'x')))
    expect(tries.filter(({ status }) => status === 400).length).toBeLessThan(20)
    // Even the right password is refused here, or a guesser would still learn from the answer that
    // it fits.
    expect((await signIn('wang@example.com')).status).toBe(429)
    expect((await signIn('wang@example.com', password, '203.0.113.2')).status, 'the owner, elsewhere').toBe(200)
    // One minute more than the 15 minutes that attempts are counted for.
    later(16 * minute)
    expect((await signIn('wang@example.com')).status).toBe(200)
  })

  it('is open to its owner in a browser of theirs, however many strangers guess from wherever', async () => {
    await personWithPassword(house, 'sun@example.com')
    // Keeps the name and value of each cookie from a successful sign-in, as a browser would send
    // them back. They are what marks this browser as known.
    const known = (await signIn('sun@example.com', password, '203.0.113.9')).headers
      .getSetCookie()
      .map((cookie) => cookie.split(';')[0])
      .join('; ')
    const guess = (address: string) => signIn('sun@example.com', 'x', address)
    // 25 different addresses of one IPv6 network count as a single visitor, so 20 get through and
    // 5 don't.
    const oneNetwork = Array.from({ length: 25 }, (_, host) => guess(`2001:db8:1:2::${host + 1}`))
    expect((await Promise.all(oneNetwork)).filter(({ status }) => status === 429)).toHaveLength(5)
    // Ten rounds of 19 addresses make 190 guesses, one from each address, so no visitor reaches
    // the limit of 20. Together with the 20 before, they go beyond the 200 that the account
    // allows.
    for (let round = 0; round < 10; round += 1)
      await Promise.all(Array.from({ length: 19 }, (_, visitor) => guess(`198.51.${round}.${visitor}`)))
    expect((await signIn('sun@example.com', password, '203.0.113.9')).status, 'elsewhere').toBe(429)
    const login = { email: 'sun@example.com', password }
    // With the cookies the sign-in is counted apart from the strangers' guesses, so it works while
    // the account is closed to others.
    expect((await house.request('POST /api/auth/login', undefined, login, { cookie: known })).status).toBe(200)
    const other = { email: 'wang@example.com', password: 'x' }
    // The browser is known for one account only. For another its guess is an ordinary wrong one.
    expect((await house.request('POST /api/auth/login', undefined, other, { cookie: known })).status).toBe(400)

    // Who has forgotten the password tries too often, and gets in with the new one.
    const inKnown = (typed: string) =>
      house.request('POST /api/auth/login', undefined, { ...login, password: typed }, { cookie: known })
    // One more than the 20 tries that a known browser has.
    for (let tries = 0; tries < 21; tries += 1) await inKnown('x')
    expect((await inKnown(password)).status).toBe(429)
    // Changing the stored hash is enough, because the browser's count is kept under that hash and
    // a new one starts from zero.
    const changed = [await hashPassword('eine neue Parole'), login.email]
    await house.superuser.query('update users set password_hash = $1 where email = $2', changed)
    expect((await inKnown('eine neue Parole')).status).toBe(200)
  })

  it("is not begun by a form on another website, whose visitor would work in a stranger's books", async () => {
    await personWithPassword(house, 'qian@example.com')
    const form = (headers: Record<string, string>) => {
      const login = { email: 'qian@example.com', password }
      // A plain HTML form can send text/plain to another site without the browser asking that site
      // first, so this content type has to be covered.
      return house.request('POST /api/auth/login', undefined, login, { 'content-type': 'text/plain', ...headers })
    }
    const foreign = await form({ 'sec-fetch-site': 'cross-site', origin: 'https://elsewhere.example.com' })
    // Besides the refusal, no cookie may be set, or the visitor would be signed in all the same.
    expect([foreign.status, foreign.headers.get('set-cookie')]).toEqual([403, null])
    // Also from another site, but from an origin listed in CLIENT_ORIGINS.
    expect((await form({ 'sec-fetch-site': 'cross-site', origin: 'https://site.example.com' })).status).toBe(200)
    expect((await form({ 'sec-fetch-site': 'same-origin' })).status).toBe(200)
  })

  it('rotates its refresh token, forgives a lost answer, and ends when an old token comes back', async () => {
    await personWithPassword(house, 'zhao@example.com')
    const first = (await signIn('zhao@example.com')).body
    const renewed = (await renew(first.refreshToken)).body
    expect(renewed.refreshToken).not.toBe(first.refreshToken)
    // The old token comes again right away, as from a client that never got its answer. It
    // receives the same new token and not a third one.
    expect((await renew(first.refreshToken)).body.refreshToken).toBe(renewed.refreshToken)
    // From here on the old token is too old to be forgiven.
    later(2 * minute)
    expect((await profile(renewed.accessToken)).status).toBe(200)
    expect((await renew(first.refreshToken)).status).toBe(401)
    // The old token's return has ended the whole session, so the newer token and its access token
    // are refused as well.
    expect((await renew(renewed.refreshToken)).status).toBe(401)
    expect((await profile(renewed.accessToken)).status).toBe(401)
    expect((await renew(`${'-'.repeat(36)}.made-up`)).status).toBe(401)
  })

  it('ends at once with a sign-out, also by a dead access token, and its cookie with it', async () => {
    await personWithPassword(house, 'chen@example.com')
    const signedIn = await signIn('chen@example.com')
    const cookie = { cookie: signedIn.headers.get('set-cookie')?.split(';')[0] ?? '' }
    expect(signedIn.headers.get('set-cookie')).toMatch(/Domain=example\.com.*HttpOnly.*Secure.*SameSite=Lax/i)
    expect((await house.request('GET /api/auth/session', undefined, undefined, cookie)).body.accessToken).toBeTruthy()
    // By now the access token has expired, but the refresh token can still end the session.
    later(20 * minute)
    expect((await profile(signedIn.body.accessToken)).status).toBe(401)
    expect(
      (await house.request('POST /api/auth/logout', undefined, { token: signedIn.body.refreshToken })).status,
    ).toBe(200)
    expect((await renew(signedIn.body.refreshToken)).status).toBe(401)
    // The test sends the old cookie itself, so the 401 shows that the session is over on the
    // server and not merely that the browser lost its cookie.
    expect((await house.request('GET /api/auth/session', undefined, undefined, cookie)).status).toBe(401)
  })
})
