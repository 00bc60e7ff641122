/*
 * Covers what a test needs to sign people in by password and to read the mail they were sent.
 */
import { hashPassword } from '../core/access/passwords.ts'
import type { Answer, Caller, House } from './house.ts'

export const password = '很长的密码 2026'
/**
 * Hashed once when the module loads; the promise is shared and awaited for each person.
 */
const hash = hashPassword(password)

/** A person with a password, as after a registration. */
export async function personWithPassword(house: House, email?: string): Promise<Caller & { email: string }> {
  const person = await house.person(email)
  // The address is read back because `house.person` makes one up when none is given.
  const { rows } = await house.superuser.query(
    'update users set password_hash = $2, terms_version = $3 where id = $1 returning email',
    [person.id, await hash, '2026-05-15'],
  )
  return { ...person, email: rows[0].email }
}

/**
 * Pass `typed` to try a wrong password.
 */
export const signIn = (house: House, email: string, typed = password): Promise<Answer> =>
  house.request('POST /api/auth/login', undefined, { email, password: typed })

/**
 * The highest id counts as the latest mail; without any mail the answer is an empty string.
 */
export async function lastMail(house: House, email: string): Promise<string> {
  const { rows } = await house.superuser.query(
    'select text from outbox where recipient = $1 order by id desc limit 1',
    [email],
  )
  return rows[0]?.text ?? ''
}

/** Whether the service still takes the caller for somebody. */
export const isSignedIn = async (house: House, token: string): Promise<boolean> =>
  (await house.request('GET /api/auth/profile', { id: '', token })).status === 200
