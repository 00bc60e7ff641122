/*
 * Drives the account routes over HTTP through one shared house, whose clock `later` moves on, so
 * that lifetimes run out without waiting. The tests cover how long a sign-in lasts, how sessions
 * are grouped and ended, what the security log shows to whom, and which session the cookie stands
 * for. The clock isn't set back between tests, so each one makes its own people and signs them in
 * afresh.
 */
import { expect, it } from 'vitest'
import { openHouse } from '../testing/house.ts'
import { isSignedIn, password, personWithPassword, signIn } from '../testing/people.ts'

const house = await openHouse()
const { later } = house
const minute = 60_000

it('lets a sign-in last as long as the person, the platform or the product says', async () => {
  const person = await personWithPassword(house)
  const lifetime = async () => (await house.request('GET /api/auth/me/token-expiration', person)).body
  expect(await lifetime()).toMatchObject({ override: null, effective: 30, globalDefault: null })
  await house.superuser.query(`insert into system_settings values ('token_expires_days', '14')`)
  expect(await lifetime()).toMatchObject({ override: null, effective: 14, globalDefault: 14 })
  // Takes `unknown`, so that values of the wrong type can be sent as well.
  const choose = (days: unknown) => house.request('PUT /api/auth/me/token-expiration', person, { days })
  // 0 and 366 are out of range, 1.5 isn't whole and '7' is a string.
  for (const wrong of [0, 366, 1.5, '7']) expect((await choose(wrong)).status).toBeGreaterThanOrEqual(400)
  expect((await choose(1)).body).toMatchObject({ override: 1, effective: 1 })
  const { refreshToken } = (await signIn(house, person.email)).body
  // One day is 86,400,000 ms, and this goes one further. The platform's 14 days would still let
  // the token through, so the 401 shows that the person's own choice wins.
  later(24 * 60 * minute + 1)
  expect((await house.request('POST /api/auth/refresh', undefined, { token: refreshToken })).status).toBe(401)
})

it('shows the devices that are signed in, and ends them one by one or all but one', async () => {
  const person = await personWithPassword(house)
  const stranger = await personWithPassword(house)
  const phone =
    'Mozilla/5.0 (iPhone; CPU iPhone OS 18_0 like Mac OS X) AppleWebKit/605 Version/18.0 Mobile Safari/604.1'
  const enter = async (device: string) => {
    // Without this second between them the sign-ins would share one time, and their order in the
    // list would be left to chance.
    later(1000)
    const login = { email: person.email, password }
    return (await house.request('POST /api/auth/login', undefined, login, { 'user-agent': device })).body
  }
  const [first, second, third] = [await enter(phone), await enter(phone), await enter('')]
  const list = async () =>
    (await house.request('GET /api/auth/profile/sessions?group_by=device&limit=1&page=2', person)).body
  const { groups, pagination } = await list()
  // The last sign-in sent no user agent, so its group is the newest and fills page 1. The two from
  // the phone make up the second group, on page 2.
  expect(pagination).toEqual({ page: 2, limit: 1, total: 2, total_pages: 2 })
  expect(groups[0]).toMatchObject({ device_label: 'Safari · iPhone', session_count: 2 })

  // Newest first, so ids[0] is the second sign-in and ids[1] the first.
  const { session_ids: ids } = groups[0]
  // Ids that belong to somebody else match nothing, yet the answer is still 200. Only the next
  // check shows that the session lives on.
  expect((await house.request('DELETE /api/auth/profile/sessions/batch', stranger, { ids })).status).toBe(200)
  expect(await isSignedIn(house, first.accessToken), "a stranger can't end it").toBe(true)
  await house.request(`DELETE /api/auth/profile/sessions/${ids[0]}`, person)
  expect(await isSignedIn(house, second.accessToken)).toBe(false)
  // The request comes with person.token, but the refresh token names the third session as the one
  // to keep, so the asking session ends too.
  await house.request('DELETE /api/auth/profile/sessions', person, { refresh_token: third.refreshToken })
  expect(
    await Promise.all([first.accessToken, person.token, third.accessToken].map((t) => isSignedIn(house, t))),
  ).toEqual([false, false, true])
})

it('shows people what was done to their own account, and to nobody else’s', async () => {
  const [one, other] = [await personWithPassword(house), await personWithPassword(house)]
  await signIn(house, one.email)
  later(minute)
  const change = (current_password: string) =>
    house.request('POST /api/auth/profile/change-password', one, {
      current_password,
      new_password: 'ein neues Passwort',
    })
  // The refused try is expected in the log as well, with is_refused set.
  expect((await change('falsch')).status).toBe(400)
  later(minute)
  expect((await change(password)).status).toBe(200)
  later(minute)
  const { body } = await signIn(house, one.email, 'ein neues Passwort')
  const events = await house.request('GET /api/auth/profile/security-events', { id: one.id, token: body.accessToken })
  expect(events.body.slice(0, 4)).toMatchObject([
    { action: 'login', is_refused: false },
    { action: 'change_password', is_refused: false },
    { action: 'change_password', is_refused: true },
    { action: 'login', is_refused: false },
  ])
  expect((await house.request('GET /api/auth/profile/security-events', other)).body).toEqual([])
})

it('gives the browser a cookie for the session that its page works with', async () => {
  const [one, other] = [await personWithPassword(house), await personWithPassword(house)]
  // Gives the name and value without the attributes, or '' when the answer sets no cookie.
  const cookieOf = (answer: { headers: Headers }) => answer.headers.get('set-cookie')?.split(';')[0] ?? ''
  const old = cookieOf(await signIn(house, one.email))
  // The token is of one person and the cookie of another. The token decides, and the answer
  // replaces the cookie; once the two agree, no new one is set.
  const renewed = cookieOf(await house.request('GET /api/auth/profile', other, undefined, { cookie: old }))
  expect(cookieOf(await house.request('GET /api/auth/profile', other, undefined, { cookie: renewed }))).toBe('')
  const { accessToken } = (await house.request('GET /api/auth/session', undefined, undefined, { cookie: renewed })).body
  expect((await house.request('GET /api/auth/profile', { id: '', token: accessToken })).body.id).toBe(other.id)
})
