import { expect, it } from 'vitest'
import { openHouse } from '../testing/house.ts'
import { lastMail, password, signIn } from '../testing/people.ts'

const house = await openHouse()
const ask = async (email: string) =>
  (await house.request('POST /api/auth/send-register-code', undefined, { email })).status
const mailedCode = async (email: string) => /\d{6}/.exec(await lastMail(house, email))?.[0]
const register = async (email: string, code: string | undefined) => {
  const details = { email, code, password, name: '李会计', terms_accepted: true }
  return (await house.request('POST /api/auth/register', undefined, details)).status
}
const otherThan = (code: string | undefined) => (code === '000000' ? '000001' : '000000')

it('needs the code that was mailed to the address', async () => {
  const email = 'li@example.com'
  expect(await ask(' Li@Example.com ')).toBe(200)
  expect(await ask(email)).toBe(429)
  const code = await mailedCode(email)
  expect(await register(email, otherThan(code))).toBe(400)
  expect(await register(email, code)).toBe(200)
  const { accessToken: token } = (await signIn(house, 'LI@example.com')).body
  expect((await house.request('GET /api/auth/profile', { id: '', token })).body).toMatchObject({
    email,
    name: '李会计',
  })
  expect(await register(email, code)).toBe(400)
})

it('takes a code for ten minutes, and no more than five guesses at it', async () => {
  const [guessed, late] = ['guessed@example.com', 'late@example.com']
  for (const email of [guessed, late]) await ask(email)
  const code = await mailedCode(guessed)
  for (let tries = 0; tries < 5; tries++) expect(await register(guessed, otherThan(code))).toBe(400)
  expect(await register(guessed, code)).toBe(400)
  house.later(600_000)
  expect(await register(late, await mailedCode(late))).toBe(400)
})
