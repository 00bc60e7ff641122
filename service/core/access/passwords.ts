import { randomBytes, type ScryptOptions, scrypt, timingSafeEqual } from 'node:crypto'
import { availableParallelism } from 'node:os'
import { fairTurns, type Whose } from '../fair-turns.ts'

/** As costly as fifty sign-ins a second on eight cores allow. */
const cost = { N: 2 ** 14, r: 8, p: 1 }
const length = 32

/**
 * Three quarters of the processors stay free for those who have signed in, however many passwords somebody tries. Of one
 * address one is checked at a time, so that others needn't wait for all of them.
 */
const atOnce = Math.max(1, Math.floor(availableParallelism() / 4))
const inTurn = fairTurns('passwords', { atOnce, perPerson: 1, perCompany: atOnce })

const derive = (password: string, salt: Buffer, options: ScryptOptions, whose: Whose = {}): Promise<Buffer> =>
  inTurn(
    whose,
    () =>
      new Promise((done, failed) =>
        scrypt(password.normalize('NFKC'), salt, length, { ...options, maxmem: 256 * 1024 * 1024 }, (error, key) =>
          error ? failed(error) : done(key),
        ),
      ),
  )

/** The hash carries its own cost, so that the cost can be raised without locking anybody out. */
export async function hashPassword(password: string): Promise<string> {
  const salt = randomBytes(16)
  const key = await derive(password, salt, cost)
  return ['scrypt', cost.N, cost.r, cost.p, salt.toString('base64url'), key.toString('base64url')].join('$')
}

const nobodys = hashPassword(randomBytes(16).toString('hex'))

/** Takes the same time for an account without a password, or for none at all. */
export async function isPassword(password: string, hash: string | null | undefined, whose?: Whose): Promise<boolean> {
  const [, N, r, p, salt = '', key = ''] = (hash ?? (await nobodys)).split('$')
  const options = { N: Number(N), r: Number(r), p: Number(p) }
  const derived = await derive(password, Buffer.from(salt, 'base64url'), options, whose)
  return timingSafeEqual(derived, Buffer.from(key, 'base64url')) && !!hash
}
