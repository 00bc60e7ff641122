/*
 * Tests account security through HTTP requests against one running house: the second factor,
 * password reset and change, sign-in lifetime, the device list, the browser cookie and what a
 * workspace demands of its members. The tests share the house's database and its clock, which
 * moves only when later is called, so each makes people of its own. Several send requests in
 * parallel on purpose, to show that one-time things are spent once and that no session survives a
 * change that should end it.
 */
import { sql } from 'drizzle-orm'
import { TOTP } from 'otpauth'
import { describe, expect, it, vi } from 'vitest'
import { openHouse } from '../testing/house.ts'
import { isSignedIn, lastMail, password, personWithPassword, signIn } from '../testing/people.ts'

const house = await openHouse()
const { later } = house
const minute = 60_000
/**
 * Codes are made for the house's clock and not the real time, or they would stop matching after
 * the first call of later.
 */
const codeOf = (secret: string) => new TOTP({ secret }).generate({ timestamp: house.clock.now.getTime() })

describe('a second factor', () => {
  // Enrols a new person and gives back the secret and recovery codes. The confirming code is spent
  // by this, so a test that needs an app code has to move the clock first.
  const protectedPerson = async () => {
    const person = await personWithPassword(house)
    const { secret, otpauth_url } = (await house.request('POST /api/auth/mfa/setup', person)).body
    expect(otpauth_url).toContain(secret)
    expect((await signIn(house, person.email)).body.accessToken, 'a pending secret protects nothing').toBeTruthy()
    const { backup_codes } = (await house.request('POST /api/auth/mfa/verify-setup', person, { code: codeOf(secret) }))
      .body
    return { ...person, secret, backupCodes: backup_codes as string[] }
  }
  const verify = (mfa_token: string, code: string) =>
    house.request('POST /api/auth/mfa/verify', undefined, { mfa_token, code })

  it('stands between the password and the session, and takes each code once', async () => {
    const person = await protectedPerson()
    const first = (await signIn(house, person.email)).body
    expect(first).toEqual({ mfa_required: true, mfa_token: expect.any(String) })
    // The clock hasn't moved since the enrolment, so this is the very code that confirmed the app,
    // and its step is already stored as the last one used.
    expect((await verify(first.mfa_token, codeOf(person.secret))).status, 'spent at the enrolment').toBe(400)
    // A minute is two steps of 30 seconds, so the next code belongs to a later step than the
    // enrolment's.
    later(minute)
    const code = codeOf(person.secret)
    // Both requests carry the same token and the same code at once. Exactly one may get a session,
    // whichever comes first.
    const tries = await Promise.all([verify(first.mfa_token, code), verify(first.mfa_token, code)])
    expect(tries.map(({ status }) => status).sort()).toEqual([200, 400])
    expect(tries.find(({ status }) => status === 400)?.body.message).toMatch(/Invalid code|验证已超时/)
    const signedIn = tries.find(({ status }) => status === 200)
    expect(await isSignedIn(house, signedIn?.body.accessToken)).toBe(true)
    // An account that is already protected can't start a new enrolment, which would otherwise swap
    // the secret without a code.
    expect((await house.request('POST /api/auth/mfa/setup', person)).status).toBe(409)
  })

  it('replaces a recovery code as it is spent', async () => {
    const person = await protectedPerson()
    const [backup = ''] = person.backupCodes
    const used = await verify((await signIn(house, person.email)).body.mfa_token, backup)
    const { replacement_backup_code: replacement } = used.body
    // Eight groups of four hex digits: seven followed by a hyphen, then the last.
    expect(replacement).toMatch(/^([\da-f]{4}-){7}[\da-f]{4}$/)
    // The spent code was replaced, so the count is still the ten of the enrolment.
    expect((await house.request('GET /api/auth/mfa/backup-codes/remaining', person)).body).toEqual({ remaining: 10 })
    const { mfa_token } = (await signIn(house, person.email)).body
    expect((await verify(mfa_token, backup)).body.message).toBe('Invalid code')
    // The replacement works in its turn, also when typed in capitals. The wrong code just before
    // used up one try and left the challenge open.
    expect((await verify(mfa_token, replacement.toUpperCase())).status).toBe(200)
  })

  it('ends the second step after five wrong codes or five minutes', async () => {
    const person = await protectedPerson()
    later(minute)
    const { mfa_token } = (await signIn(house, person.email)).body
    // These use up all five tries of the one token.
    for (let tries = 0; tries < 5; tries++) expect((await verify(mfa_token, '000000')).status).toBe(400)
    // The code is right this time, but the sixth try is refused before any code is looked at.
    expect((await verify(mfa_token, codeOf(person.secret))).status).toBe(400)
    const next = (await signIn(house, person.email)).body.mfa_token
    // A new sign-in brings a new token with fresh tries, so here only the time can be the reason:
    // one millisecond past the five minutes.
    later(5 * minute + 1)
    expect((await verify(next, codeOf(person.secret))).status).toBe(400)
  })

  it('comes too late when the password has been changed meanwhile', async () => {
    const person = await protectedPerson()
    later(minute)
    const { mfa_token } = (await signIn(house, person.email)).body
    const change = { current_password: password, new_password: 'ein neues Passwort' }
    expect((await house.request('POST /api/auth/profile/change-password', person, change)).status).toBe(200)
    // The code is right and still unspent. The error code shows that the challenge itself is over
    // and not that the code was wrong.
    expect((await verify(mfa_token, codeOf(person.secret))).body.code).toBe('MFA_EXPIRED')
  })

  it('lets nobody stay who gets through while the owner ends all other sessions', async () => {
    const person = await protectedPerson()
    later(minute)
    const { mfa_token } = (await signIn(house, person.email)).body
    // Polls until exactly this many database connections wait for a lock. That makes the order of
    // the two requests certain without fixed pauses.
    const waiting = (count: number) =>
      vi.waitFor(async () => {
        const { rows } = await house.database.transact({}, (db) =>
          db.execute(sql`select 1 from pg_stat_activity
            where datname = current_database() and wait_event_type = 'Lock'`),
        )
        expect(rows).toHaveLength(count)
      })
    // The sign-in stops at its very last step.
    await house.superuser.query('begin; lock table audit_logs in exclusive mode')
    const entering = verify(mfa_token, codeOf(person.secret))
    await waiting(1)
    // The empty body names no session to keep. This request must be waiting too before the lock is
    // released, or it could run after the sign-in had finished and the race would go untested.
    const ending = house.request('DELETE /api/auth/profile/sessions', person, {})
    await waiting(2)
    // Ends the lock, and both requests run on.
    await house.superuser.query('commit')
    expect((await ending).status).toBe(200)
    // The sign-in may well have been given a token, but that token has to be dead once all
    // sessions are ended.
    expect(await isSignedIn(house, (await entering).body.accessToken)).toBe(false)
  })

  it('is switched off with a present code only', async () => {
    const person = await protectedPerson()
    later(minute)
    expect((await house.request('POST /api/auth/mfa/disable', person, { code: '000000' })).status).toBe(400)
    // The refused attempt must have left the protection in place.
    expect((await house.request('GET /api/auth/mfa/status', person)).body).toEqual({ mfa_enabled: true })
    expect((await house.request('POST /api/auth/mfa/disable', person, { code: codeOf(person.secret) })).status).toBe(
      200,
    )
    // An access token straight from the password shows that no second step is asked for any more.
    expect((await signIn(house, person.email)).body.accessToken).toBeTruthy()
  })
})

describe('a password', () => {
  const forgot = (email: string) => house.request('POST /api/auth/forgot-password', undefined, { email })
  const reset = (token: string, chosen = 'ein neues Passwort') =>
    house.request('POST /api/auth/reset-password', undefined, { token, password: chosen })
  // Takes the token out of the link in the last mail to this address, or an empty string when
  // there is none.
  const tokenFor = async (email: string) => /token=([\w-]+)/.exec(await lastMail(house, email))?.[1] ?? ''

  it('is reset once by a mailed link, which ends all sessions and other links', async () => {
    const person = await personWithPassword(house)
    // Both answers must be the same, or the form would tell strangers which addresses have an
    // account.
    expect((await forgot(person.email)).body).toEqual((await forgot('nobody@example.com')).body)
    expect(await lastMail(house, 'nobody@example.com')).toBe('')
    // Has to be read before the second request, because only the latest mail can be looked up.
    const older = await tokenFor(person.email)
    await forgot(person.email)
    const token = await tokenFor(person.email)
    // The same link is used twice at once, and only one of the two may set a password.
    const statuses = (await Promise.all([reset(token), reset(token)])).map(({ status }) => status)
    expect(statuses.sort()).toEqual([200, 400])
    // The older link was never used, but the reset through the newer one has ended it.
    expect((await reset(older)).status).toBe(400)
    expect(await isSignedIn(house, person.token)).toBe(false)
    expect((await signIn(house, person.email)).status).toBe(400)
    expect((await signIn(house, person.email, 'ein neues Passwort')).status).toBe(200)
  })

  it('once replaced, leaves nobody in who knew the old one', async () => {
    const person = await personWithPassword(house)
    await forgot(person.email)
    const token = await tokenFor(person.email)
    // Twelve sign-ins with the old password race against the reset. Some may still get a token and
    // others are refused, depending on who comes first.
    const answers = await Promise.all([reset(token), ...Array.from({ length: 12 }, () => signIn(house, person.email))])
    for (const { body } of answers) {
      // Only sign-ins that got through are checked. Whichever side of the reset they fell on,
      // their session must be over by now.
      if (body.accessToken) expect(await isSignedIn(house, body.accessToken)).toBe(false)
    }
  })

  it('is not reset by a link older than an hour', async () => {
    const person = await personWithPassword(house)
    await forgot(person.email)
    // One minute more than the hour that a link lasts.
    later(61 * minute)
    expect((await reset(await tokenFor(person.email))).status).toBe(400)
  })

  it('is changed by whoever knows it, and signs all other devices out', async () => {
    const person = await personWithPassword(house)
    const other = (await signIn(house, person.email)).body.accessToken
    const change = (current_password: string) =>
      house.request('POST /api/auth/profile/change-password', person, {
        current_password,
        new_password: 'ein neues Passwort',
      })
    expect((await change('falsch')).status).toBe(400)
    // A wrong current password must change nothing, so the other device is still signed in.
    expect(await isSignedIn(house, other)).toBe(true)
    // Both know the old password when they start, but once one has replaced it the other's current
    // password is wrong.
    const atOnce = await Promise.all([change(password), change(password)])
    expect(atOnce.map(({ status }) => status).sort()).toEqual([200, 400])
    expect(await isSignedIn(house, other)).toBe(false)
    // The device that made the change stays signed in.
    expect(await isSignedIn(house, person.token)).toBe(true)
  })
})

it('lets a sign-in last as long as the person, the platform or the product says', async () => {
  const person = await personWithPassword(house)
  const lifetime = async () => (await house.request('GET /api/auth/me/token-expiration', person)).body
  // With nothing chosen by the person or set for the platform, the product's 30 days apply.
  expect(await lifetime()).toMatchObject({ override: null, effective: 30, globalDefault: null })
  // The platform's value replaces the product's default, and the person's own choice further down
  // replaces both.
  await house.superuser.query(`insert into system_settings values ('token_expires_days', '14')`)
  expect(await lifetime()).toMatchObject({ override: null, effective: 14, globalDefault: 14 })
  const choose = (days: unknown) => house.request('PUT /api/auth/me/token-expiration', person, { days })
  // Zero, more than 365, a fraction and a number sent as text are all refused.
  for (const wrong of [0, 366, 1.5, '7']) expect((await choose(wrong)).status).toBeGreaterThanOrEqual(400)
  expect((await choose(1)).body).toMatchObject({ override: 1, effective: 1 })
  // Signs in after the choice of one day, so that this refresh token is subject to it.
  const { refreshToken } = (await signIn(house, person.email)).body
  // One millisecond more than 24 hours.
  later(24 * 60 * minute + 1)
  expect((await house.request('POST /api/auth/refresh', undefined, { token: refreshToken })).status).toBe(401)
})

it('shows the devices that are signed in, and ends them one by one or all but one', async () => {
  const person = await personWithPassword(house)
  const stranger = await personWithPassword(house)
  const phone =
    'Mozilla/5.0 (iPhone; CPU iPhone OS 18_0 like Mac OS X) AppleWebKit/605 Version/18.0 Mobile Safari/604.1'
  const enter = async (device: string) => {
    // Gives each sign-in a time of its own, so that the order of the devices is certain.
    later(1000)
    const login = { email: person.email, password }
    return (await house.request('POST /api/auth/login', undefined, login, { 'user-agent': device })).body
  }
  const [first, second, third] = [await enter(phone), await enter(phone), await enter('')]
  // One device per page, so the second page holds the device group used less recently.
  const list = async () =>
    (await house.request('GET /api/auth/profile/sessions?group_by=device&limit=1&page=2', person)).body
  const { groups, pagination } = await list()
  // There are two groups: both phone sign-ins make one, and the sign-in with an empty user agent
  // belongs to the other.
  expect(pagination).toEqual({ page: 2, limit: 1, total: 2, total_pages: 2 })
  expect(groups[0]).toMatchObject({ device_label: 'Safari · iPhone', session_count: 2 })

  const { session_ids: ids } = groups[0]
  // The answer is 200 although the ids are another person's, so only the check after it shows that
  // nothing was ended.
  expect((await house.request('DELETE /api/auth/profile/sessions/batch', stranger, { ids })).status).toBe(200)
  expect(await isSignedIn(house, first.accessToken), "a stranger can't end it").toBe(true)
  await house.request(`DELETE /api/auth/profile/sessions/${ids[0]}`, person)
  // The first id belongs to the later of the two phone sign-ins, so the list runs from new to old.
  expect(await isSignedIn(house, second.accessToken)).toBe(false)
  // The refresh token names the one session to keep. All others end, including the one that makes
  // this request.
  await house.request('DELETE /api/auth/profile/sessions', person, { refresh_token: third.refreshToken })
  expect(
    await Promise.all([first.accessToken, person.token, third.accessToken].map((t) => isSignedIn(house, t))),
  ).toEqual([false, false, true])
})

it('gives the browser a cookie for the session that its page works with', async () => {
  const [one, other] = [await personWithPassword(house), await personWithPassword(house)]
  const cookieOf = (answer: { headers: Headers }) => answer.headers.get('set-cookie')?.split(';')[0] ?? ''
  const old = cookieOf(await signIn(house, one.email))
  // The browser still holds the cookie of one person while its page works as another, so the
  // answer has to bring a new cookie.
  const renewed = cookieOf(await house.request('GET /api/auth/profile', other, undefined, { cookie: old }))
  // The cookie now matches the session, so no further one is set.
  expect(cookieOf(await house.request('GET /api/auth/profile', other, undefined, { cookie: renewed }))).toBe('')
  // Asks for a session with the cookie alone. The profile behind its access token shows that the
  // cookie now stands for the second person.
  const { accessToken } = (await house.request('GET /api/auth/session', undefined, undefined, { cookie: renewed })).body
  expect((await house.request('GET /api/auth/profile', { id: '', token: accessToken })).body.id).toBe(other.id)
})

describe('what a company asks of its members', () => {
  const secured = async (security: object) => {
    // Writes the settings straight into the database, so that a test can start with rules that
    // would already shut its own people out.
    const owner = await house.owner()
    const settings = JSON.stringify({ security })
    await house.superuser.query('update workspaces set settings = $2 where id = $1', [owner.workspaceId, settings])
    return { owner, member: await house.memberOf(owner.workspaceId, 'member') }
  }

  it('ends a session after the set time without a person at work', async () => {
    const { member } = await secured({ session_timeout_minutes: 5 })
    const work = () => house.request('GET /api/accounts', member)
    // The limit is five minutes since the last work. Work at minute 4 keeps the session alive, so
    // minute 8 is still within it; the last call at minute 14 comes six minutes after the work at
    // minute 8.
    later(4 * minute)
    expect((await work()).status).toBe(200)
    later(4 * minute)
    expect((await house.request('GET /api/auth/profile', member)).status, 'asked by the page itself').toBe(200)
    expect((await work()).status, 'work counts').toBe(200)
    later(6 * minute)
    expect((await house.request('GET /api/workspace-members/me', member)).status).toBe(401)
    expect(await isSignedIn(house, member.token)).toBe(false)
  })

  it('keeps people of other addresses out, but for those who can mend a wrong entry', async () => {
    const { owner, member } = await secured({ ip_whitelist: ['10.0.0.0/24'] })
    expect((await house.request('GET /api/accounts', owner)).body.code).toBe('ADDRESS_NOT_ALLOWED')
    // The owner is kept from the accounts but still reaches what is needed to correct the list.
    // The member is refused in both places below.
    expect((await house.request('GET /api/workspace-members/me', owner)).status).toBe(200)
    expect((await house.request('GET /api/workspace-members/me', member)).status).toBe(403)
    const mend = { settings: { security: { ip_whitelist: ['127.0.0.1'] } } }
    expect((await house.request(`PATCH /api/workspaces/${owner.workspaceId}`, member, mend)).status).toBe(403)
    expect((await house.request(`PATCH /api/workspaces/${owner.workspaceId}`, owner, mend)).status).toBe(200)
    expect((await house.request('GET /api/accounts', member)).status).toBe(200)
    const open = await secured({ ip_whitelist: ['10.0.0.0/24', 'localhost'] })
    expect((await house.request('GET /api/accounts', open.member)).status).toBe(200)
  })
})
