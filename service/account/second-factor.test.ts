/*
 * Follows a second factor over HTTP from enrolment through sign-in and recovery codes to switching
 * off. Codes are generated from the house's clock, which the cases share and move forward. A code
 * works once and enrolment already spends one, so a case that needs another from the same secret
 * first lets a minute pass, longer than the usual 30-second step.
 */
import { TOTP } from 'otpauth'
import { describe, expect, it } from 'vitest'
import { openHouse } from '../testing/house.ts'
import { isSignedIn, password, personWithPassword, signIn } from '../testing/people.ts'

const house = await openHouse()
const { later } = house
const minute = 60_000
/**
 * Without the timestamp the library would take the real time, which drifts from the house's clock
 * with every `later`.
 */
const codeOf = (secret: string) => new TOTP({ secret }).generate({ timestamp: house.clock.now.getTime() })

describe('a second factor', () => {
  // Returns a person who is already enrolled, with the secret and recovery codes that the cases
  // need. On the way it checks that a sign-in between the two enrolment requests still passes with
  // the password alone.
  const protectedPerson = async () => {
    const person = await personWithPassword(house)
    const { secret, otpauth_url } = (await house.request('POST /api/auth/mfa/setup', person)).body
    expect(otpauth_url).toContain(secret)
    expect((await signIn(house, person.email)).body.accessToken, 'a pending secret protects nothing').toBeTruthy()
    const { backup_codes } = (await house.request('POST /api/auth/mfa/verify-setup', person, { code: codeOf(secret) }))
      .body
    return { ...person, secret, backupCodes: backup_codes as string[] }
  }
  // Sent without a person, because at this step the `mfa_token` takes the place of a session.
  const verify = (mfa_token: string, code: string) =>
    house.request('POST /api/auth/mfa/verify', undefined, { mfa_token, code })

  it('stands between the password and the session, and takes each code once', async () => {
    const person = await protectedPerson()
    const first = (await signIn(house, person.email)).body
    expect(first).toEqual({ mfa_required: true, mfa_token: expect.any(String) })
    // The refusal leaves the token usable: the same one succeeds below with a later code.
    expect((await verify(first.mfa_token, codeOf(person.secret))).status, 'spent at the enrolment').toBe(400)
    later(minute)
    const code = codeOf(person.secret)
    // Same token and same code at once. Which request wins is open, hence the sort, and the loser
    // may hear of a wrong code or of a challenge that is already over.
    const tries = await Promise.all([verify(first.mfa_token, code), verify(first.mfa_token, code)])
    expect(tries.map(({ status }) => status).sort()).toEqual([200, 400])
    expect(tries.find(({ status }) => status === 400)?.body.message).toMatch(/Invalid code|验证已超时/)
    const signedIn = tries.find(({ status }) => status === 200)
    expect(await isSignedIn(house, signedIn?.body.accessToken)).toBe(true)
    expect((await house.request('POST /api/auth/mfa/setup', person)).status).toBe(409)
  })

  it('replaces a recovery code as it is spent', async () => {
    const person = await protectedPerson()
    const [backup = ''] = person.backupCodes
    // No minute has to pass first, since a recovery code does not depend on the clock.
    const used = await verify((await signIn(house, person.email)).body.mfa_token, backup)
    const { replacement_backup_code: replacement } = used.body
    // Seven groups with a hyphen and one without make 32 hexadecimal digits.
    expect(replacement).toMatch(/^([\da-f]{4}-){7}[\da-f]{4}$/)
    // Back at ten, since the spent code was replaced at once.
    expect((await house.request('GET /api/auth/mfa/backup-codes/remaining', person)).body).toEqual({ remaining: 10 })
    const { mfa_token } = (await signIn(house, person.email)).body
    expect((await verify(mfa_token, backup)).body.message).toBe('Invalid code')
    // Handed out in lower case, but accepted in capitals too.
    expect((await verify(mfa_token, replacement.toUpperCase())).status).toBe(200)
  })

  it('ends the second step after five wrong codes or five minutes', async () => {
    const person = await protectedPerson()
    later(minute)
    const { mfa_token } = (await signIn(house, person.email)).body
    for (let tries = 0; tries < 5; tries++) expect((await verify(mfa_token, '000000')).status).toBe(400)
    // The code is right this time, so it is the token that has given out. That happens after five
    // tries, before the ten per person in the route are reached.
    expect((await verify(mfa_token, codeOf(person.secret))).status).toBe(400)
    const next = (await signIn(house, person.email)).body.mfa_token
    // One millisecond beyond the five minutes. The code is generated after the jump and therefore
    // current, so only the age of the token can be the reason for the refusal.
    later(5 * minute + 1)
    expect((await verify(next, codeOf(person.secret))).status).toBe(400)
  })

  it('comes too late when the password has been changed meanwhile', async () => {
    const person = await protectedPerson()
    later(minute)
    const { mfa_token } = (await signIn(house, person.email)).body
    const change = { current_password: password, new_password: 'ein neues Passwort' }
    expect((await house.request('POST /api/auth/profile/change-password', person, change)).status).toBe(200)
    // Here too the code is right. The change of password has ended the token, which the error code
    // tells apart from a wrong code.
    expect((await verify(mfa_token, codeOf(person.secret))).body.code).toBe('MFA_EXPIRED')
  })

  it('lets nobody stay who gets through while the owner ends all other sessions', async () => {
    const person = await protectedPerson()
    later(minute)
    const { mfa_token } = (await signIn(house, person.email)).body
    const waiting = (count: number) => expect.poll(house.countWaiting).toBe(count)
    // The sign-in stops at its very last step.
    await house.superuser.query('begin; lock table audit_logs in exclusive mode')
    // Not awaited, as it cannot finish while the table is locked. It hangs at its log entry with
    // its new session not yet committed.
    const entering = verify(mfa_token, codeOf(person.secret))
    await waiting(1)
    // Sent only once the sign-in is seen waiting, so the two surely overlap and the ending has to
    // deal with a session that it cannot see yet.
    const ending = house.request('DELETE /api/auth/profile/sessions', person, {})
    await waiting(2)
    // Ends the transaction begun above and with it the table lock, so both requests can run on.
    await house.superuser.query('commit')
    expect((await ending).status).toBe(200)
    expect(await isSignedIn(house, (await entering).body.accessToken)).toBe(false)
  })

  it('is switched off with a recovery code after the phone was lost, and a new one can be bound', async () => {
    const person = await protectedPerson()
    const [backup = ''] = person.backupCodes
    const off = await house.request('POST /api/auth/mfa/disable', person, { code: backup.toUpperCase() })
    expect(off.status).toBe(200)
    const { secret } = (await house.request('POST /api/auth/mfa/setup', person)).body
    // Needs no pause: the code comes from a new secret, none of whose codes has been spent.
    expect((await house.request('POST /api/auth/mfa/verify-setup', person, { code: codeOf(secret) })).status).toBe(200)
  })

  it('tells its recovery codes again when the answer was lost, and stores them nowhere in the open', async () => {
    const person = await personWithPassword(house)
    const { secret } = (await house.request('POST /api/auth/mfa/setup', person)).body
    // Both calls carry the same idempotency key, so the second gets the first answer again instead
    // of running the enrolment anew.
    const enable = () =>
      house.request('POST /api/auth/mfa/verify-setup', person, { code: codeOf(secret) }, { 'idempotency-key': 'once' })
    const { backup_codes: codes } = (await enable()).body
    expect(codes).toHaveLength(10)
    expect((await enable()).body).toEqual({ backup_codes: codes })
    const { rows } = await house.superuser.query('select answer from idempotency_keys where user_id = $1', [person.id])
    // The answer is kept so that it can be repeated, yet the raw row must not show a recovery code
    // in readable form.
    expect(JSON.stringify(rows)).not.toContain(codes[0])
  })

  it('is switched off with a present code only', async () => {
    const person = await protectedPerson()
    later(minute)
    expect((await house.request('POST /api/auth/mfa/disable', person, { code: '000000' })).status).toBe(400)
    // A wrong code must leave the protection as it was.
    expect((await house.request('GET /api/auth/mfa/status', person)).body).toEqual({ mfa_enabled: true })
    expect((await house.request('POST /api/auth/mfa/disable', person, { code: codeOf(person.secret) })).status).toBe(
      200,
    )
    // With the factor gone, the password alone yields an access token again.
    expect((await signIn(house, person.email)).body.accessToken).toBeTruthy()
  })
})
