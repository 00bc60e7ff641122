/*
 * Tests what a caller sees when something breaks between request and answer. The first test cuts
 * the service off from its database, then lets it back and expects both requests and subscriptions
 * to recover. The second repeats writes with idempotency keys. Both share one house and owner, so
 * the first must lift its connection limit before the second can work.
 */
import { expect, it, vi } from 'vitest'
import { openHouse, voucherOf } from '../../testing/house.ts'
import { signal } from '../database/signals.ts'

const house = await openHouse()
const owner = await house.owner()

it('asks for another try while the database is away, and works again when it is back', async () => {
  const heard = vi.fn()
  // Counts calls since the start, not since the last wait.
  const hears = (times: number) => vi.waitFor(() => expect(heard).toHaveBeenCalledTimes(times), 10_000)
  house.database.subscribe('news', heard)
  await hears(1)
  const { rows } = await house.superuser.query<{ name: string }>('select current_database() as name')
  const allow = (connections: number) =>
    house.superuser.query(`alter database ${rows[0]?.name} connection limit ${connections}`)
  // The limit comes before the termination: it leaves open connections alone, but keeps the
  // service from replacing those that are about to be ended. Superusers are exempt from it, so
  // `allow(-1)`, which means no limit, can still get through later.
  await allow(0)
  await house.superuser.query(
    'select pg_terminate_backend(pid) from pg_stat_activity where datname = current_database() and pid <> pg_backend_pid()',
  )
  expect(await house.request('GET /api/accounts', owner)).toMatchObject({ status: 503, body: { code: 'UNAVAILABLE' } })
  expect((await house.request('GET /health')).status).toBe(503)
  await allow(-1)
  expect((await house.request('GET /api/accounts', owner)).status).toBe(200)

  // Something may have been missed meanwhile; and what comes is heard again.
  await hears(2)
  await house.database.transact({}, (db) => signal(db, 'news'))
  await hears(3)
})

it('takes a key for the address it came with, and nothing twice that has none', async () => {
  const voucher = await voucherOf(house, owner, [
    ['1122', '100', '0'],
    ['5001', '0', '100'],
  ])
  const create = async () => (await house.request('POST /api/journal-entries', owner, voucher)).body.id as string
  const [one, other] = [await create(), await create()]
  const remove = (id: string) =>
    house.request(`DELETE /api/journal-entries/${id}`, owner, undefined, { 'idempotency-key': 'k' })
  // The stored hash covers method, path and body. The second removal of `one` matches it and gets
  // the stored 200; `other` has another path under the same key, hence 409.
  expect([(await remove(one)).status, (await remove(one)).status, (await remove(other)).status]).toEqual([
    200, 200, 409,
  ])

  const again = { 'idempotency-key': 'a', 'x-sent-before': '1' }
  expect((await house.request('POST /api/journal-entries', owner, voucher, again)).status).toBe(200)
  // Refused before its input is checked, so the empty body doesn't matter: a request marked as
  // sent before goes on only if its answer is stored together with its work.
  const change = await house.request('POST /api/auth/profile/change-password', owner, {}, again)
  expect(change.body.code).toBe('MAYBE_DONE')

  // Over the 200 characters that `once` accepts, and refused before the key is inserted.
  const tooLong = { 'idempotency-key': 'k'.repeat(300) }
  expect((await house.request('POST /api/journal-entries', owner, voucher, tooLong)).status).toBe(422)
})
