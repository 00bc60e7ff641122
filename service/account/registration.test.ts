/*
 * Drives registration over HTTP and reads the six-digit code back from the last mail to an
 * address. The cases share one house and its clock, so each uses mail addresses of its own.
 * `register` names its visitor in a forwarded header, which lets a case guess from one address and
 * succeed from another.
 */
import { expect, it } from 'vitest'
import { openHouse } from '../testing/house.ts'
import { lastMail, password, signIn } from '../testing/people.ts'

const house = await openHouse({ TRUST_PROXY: '1' })
const minute = 60_000
const ask = async (email: string) =>
  (await house.request('POST /api/auth/send-register-code', undefined, { email })).status
const mailedCode = async (email: string) => /\d{6}/.exec(await lastMail(house, email))?.[0]
const register = async (email: string, code: string | undefined, address = '203.0.113.1') => {
  const details = { email, code, password, name: '李会计', terms_accepted: true }
  const from = { 'x-forwarded-for': address }
  return (await house.request('POST /api/auth/register', undefined, details, from)).status
}
const countMails = async (email: string) =>
  (await house.superuser.query('select from outbox where recipient = $1', [email])).rowCount
/**
 * Zeros are a wrong code unless they happen to be the one that was mailed.
 */
const otherThan = (code: string | undefined) => (code === '000000' ? '000001' : '000000')

it('needs the code that was mailed to the address', async () => {
  const email = 'li@example.com'
  // Spaces and capitals do not make another address: this request and the next count as two for
  // one mailbox and lead to one mail.
  expect(await ask(' Li@Example.com ')).toBe(200)
  expect(await ask(email)).toBe(200)
  expect(await countMails(email), 'in one minute').toBe(1)
  const code = await mailedCode(email)
  expect(await register(email, otherThan(code))).toBe(400)
  expect(await register(email, code)).toBe(200)
  const { accessToken: token } = (await signIn(house, 'LI@example.com')).body
  expect((await house.request('GET /api/auth/profile', { id: '', token })).body).toMatchObject({
    email,
    name: '李会计',
  })
  // The code was spent by the registration, and it is checked before the insert. Hence 400 and not
  // the 409 of a taken address.
  expect(await register(email, code)).toBe(400)
})

it('takes a code for ten minutes, and no more than five guesses at all that are valid', async () => {
  const [guessed, late] = ['guessed@example.com', 'late@example.com']
  for (const email of [guessed, late]) await ask(email)
  const code = await mailedCode(guessed)
  for (let tries = 0; tries < 5; tries++) expect(await register(guessed, otherThan(code))).toBe(400)
  house.later(minute)
  await ask(guessed)
  // The limit follows the guesser, not the code: both codes fail from the first address, while the
  // older one still passes from another.
  for (const sent of [code, await mailedCode(guessed)]) expect(await register(guessed, sent)).toBe(429)
  expect(await register(guessed, code, '203.0.113.2'), 'the owner of the mailbox, elsewhere').toBe(200)
  // With the minute above this makes ten, so the code for `late` has just run out.
  house.later(9 * minute)
  expect(await register(late, await mailedCode(late))).toBe(400)
})

it('lets people register however often strangers ask for codes, without flooding them', async () => {
  const [early, late] = ['early@example.com', 'wanted@example.com']
  await ask(early)
  const first = await mailedCode(early)
  for (let asked = 0; asked < 45; asked++) {
    expect(await ask(late)).toBe(200)
    if (asked < 9) await ask(early)
    house.later(minute)
    // Nine minutes have passed since `first` was mailed. It is within its ten, and the requests
    // made since must not have voided it.
    if (asked === 8) expect(await register(early, first), 'the first of nine').toBe(200)
  }
  // All 45 requests were answered with 200, so the answer does not tell whether a mail went out.
  expect(await countMails(late)).toBeLessThan(20)
  expect(await register(late, await mailedCode(late))).toBe(200)
})
