import { randomBytes, type ScryptOptions, scrypt, timingSafeEqual } from 'node:crypto'
import { fairTurns } from '../fair-turns.ts'

/** As costly as fifty sign-ins a second on eight cores allow. */
const cost = { N: 2 ** 14, r: 8, p: 1 }
const length = 32

/** The other threads of Node's pool stay free: each request's token is checked on one. */
const atOnce = Math.max(1, (Number(process.env.UV_THREADPOOL_SIZE) || 4) - 2)
const inTurn = fairTurns({ atOnce, perPerson: atOnce, perCompany: atOnce })

const derive = (password: string, salt: Buffer, options: ScryptOptions): Promise<Buffer> =>
  inTurn(
    {},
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
export async function isPassword(password: string, hash: string | null | undefined): Promise<boolean> {
  const [, N, r, p, salt = '', key = ''] = (hash ?? (await nobodys)).split('$')
  const derived = await derive(password, Buffer.from(salt, 'base64url'), { N: Number(N), r: Number(r), p: Number(p) })
  return timingSafeEqual(derived, Buffer.from(key, 'base64url')) && !!hash
}
