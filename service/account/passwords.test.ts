/*
 * Checks how a password is replaced, by a mailed link or by somebody who knows the present one,
 * and what becomes of sessions and links afterwards. Tokens are read from the last mail to an
 * address, so a test must fetch one before it causes another mail. Several requests are sent at
 * once on purpose, to show that the outcome doesn't depend on who comes first.
 */
import { describe, expect, it } from 'vitest'
import { openHouse } from '../testing/house.ts'
import { isSignedIn, lastMail, password, personWithPassword, signIn } from '../testing/people.ts'

const house = await openHouse()
const { later } = house
const minute = 60_000

describe('a password', () => {
  const forgot = (email: string) => house.request('POST /api/auth/forgot-password', undefined, { email })
  const reset = (token: string, chosen = 'ein neues Passwort') =>
    house.request('POST /api/auth/reset-password', undefined, { token, password: chosen })
  // Gives '' when no mail with a link has come.
  const tokenFor = async (email: string) => /token=([\w-]+)/.exec(await lastMail(house, email))?.[1] ?? ''

  it('is reset once by a mailed link, which ends all sessions and other links', async () => {
    const person = await personWithPassword(house)
    // The same answer for an unknown address, so nobody can learn here who has an account.
    expect((await forgot(person.email)).body).toEqual((await forgot('nobody@example.com')).body)
    expect(await lastMail(house, 'nobody@example.com')).toBe('')
    const older = await tokenFor(person.email)
    await forgot(person.email)
    const token = await tokenFor(person.email)
    // Refused for the weak password, but the link isn't spent: the same token works below.
    expect((await reset(token, 'password1')).body.message).toContain('很容易被猜到')
    const statuses = (await Promise.all([reset(token), reset(token)])).map(({ status }) => status)
    // Whichever request comes second finds the link used. The order isn't fixed, hence the sort.
    expect(statuses.sort()).toEqual([200, 400])
    expect((await reset(older)).status).toBe(400)
    expect(await isSignedIn(house, person.token)).toBe(false)
    expect((await signIn(house, person.email)).status).toBe(400)
    expect((await signIn(house, person.email, 'ein neues Passwort')).status).toBe(200)
  })

  it('once replaced, leaves nobody in who knew the old one', async () => {
    const person = await personWithPassword(house)
    await forgot(person.email)
    const token = await tokenFor(person.email)
    // Twelve sign-ins with the old password race against the reset. Some may still get a token,
    // but it must be dead once all have answered.
    const answers = await Promise.all([reset(token), ...Array.from({ length: 12 }, () => signIn(house, person.email))])
    for (const { body } of answers) {
      if (body.accessToken) expect(await isSignedIn(house, body.accessToken)).toBe(false)
    }
  })

  it('is not reset by a link older than an hour', async () => {
    const person = await personWithPassword(house)
    await forgot(person.email)
    // A minute past the hour.
    later(61 * minute)
    expect((await reset(await tokenFor(person.email))).status).toBe(400)
  })

  it('can be reset however many mails strangers have asked for, and other mails still come', async () => {
    const person = await personWithPassword(house)
    const cookie = (await signIn(house, person.email)).headers.get('set-cookie') ?? ''
    // Counts whatever mail the outbox holds for the address, not links alone.
    const countLinks = async () =>
      (await house.superuser.query('select from outbox where recipient = $1', [person.email])).rowCount
    for (let asked = 0; asked < 12; asked++) expect((await forgot(person.email)).status).toBe(200)
    // Twelve asked and all were answered with 200, but only ten mails went out, so the limit stays
    // hidden from whoever asks.
    expect(await countLinks()).toBe(10)
    // Signing in left this cookie in the browser. With it the person gets an eleventh mail,
    // although strangers have used up the ten.
    const known = /zelm_known_[^=;]+=[^;]+/.exec(cookie)?.[0] ?? ''
    await house.request('POST /api/auth/forgot-password', undefined, { email: person.email }, { cookie: known })
    expect(await countLinks()).toBe(11)
    const token = await tokenFor(person.email)
    const { email } = person
    expect((await house.request('POST /api/auth/send-register-code', undefined, { email })).status).toBe(200)

    // Of the ten, none works any more.
    expect((await reset(token)).status).toBe(200)
    await forgot(person.email)
    expect(await countLinks()).toBe(13)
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
    // A wrong try signs nobody out.
    expect(await isSignedIn(house, other)).toBe(true)
    // Both name the old password, but after the first change it is no longer right, so the other
    // gets 400.
    const atOnce = await Promise.all([change(password), change(password)])
    expect(atOnce.map(({ status }) => status).sort()).toEqual([200, 400])
    expect(await isSignedIn(house, other)).toBe(false)
    // The session that made the change goes on.
    expect(await isSignedIn(house, person.token)).toBe(true)
  })
})
