/*
 * Runs the job queue against a test database with a clock moved by hand, so that leases, retries
 * and days pass without waiting. Most tests enqueue in a transaction, call `runJobsDue` and
 * compare `done`, the shared list that is emptied before each test. The last one uses `startJobs`
 * and polls in real time.
 */
import { beforeEach, expect, it } from 'vitest'
import { jobs as serviceJobs } from '../../jobs.ts'
import { openHouse } from '../../testing/house.ts'
import { acrossWorkspaces } from '../database/database.ts'
import { apart } from '../http/serve.ts'
import { newHolder, ownMark } from '../processes/holder.ts'
import { users, workspaces } from '../tables.ts'
import { enqueue, job, releaseJobs, returningJob, runJobsDue, startJobs } from './jobs.ts'

const house = await openHouse()
const { service, database, clock, later } = house
const minute = 60_000
const done: string[] = []
beforeEach(() => done.splice(0))

const greet = job('greet', async ({ input }: { input: { name: string } }) => done.push(input.name))
const enqueued = (name: string, more = {}) =>
  database.transact({}, (db) => enqueue(db, greet, { name }, { now: clock.now, ...more }))

it('does a job once, however many processes look for it, and never before its time', async () => {
  await enqueued('now')
  await enqueued('later', { dueAt: new Date(clock.now.getTime() + minute) })
  // Eight runs compete for one row. Whoever takes it moves its `dueAt` a lease ahead, so the
  // others no longer find it due.
  await Promise.all(Array.from({ length: 8 }, () => runJobsDue(service, [greet])))
  expect(done).toEqual(['now'])
  later(minute)
  await runJobsDue(service, [greet])
  expect(done).toEqual(['now', 'later'])
})

it('keeps one of several waiting jobs with the same key', async () => {
  await enqueued('first', { key: 'company 1' })
  // Conflicts with the waiting row on the stored key `greet company 1`, so it is dropped with its
  // input. Once the first job has been taken and deleted, `third` finds the key free.
  await enqueued('second', { key: 'company 1' })
  await runJobsDue(service, [greet])
  await enqueued('third', { key: 'company 1' })
  await runJobsDue(service, [greet])
  expect(done).toEqual(['first', 'third'])
})

it('does a job again for what happened while it was at work', async () => {
  const watchful = job<object>('watchful', async () => {
    // Only the first push returns 1, so the job enqueues itself once. Taking it has cleared its
    // key, hence the new row meets no conflict and the same loop does it next.
    if (done.push('watchful') === 1) await again()
  })
  const again = () => database.transact({}, (db) => enqueue(db, watchful, {}, { now: clock.now, key: 'company 1' }))
  await again()
  await runJobsDue(service, [watchful])
  expect(done).toEqual(['watchful', 'watchful'])
})

it('gives up a job that ends the process each time, and says so', async () => {
  const deadly = job<object>(
    'deadly',
    async () => done.push('deadly'),
    async () => done.push('given up'),
  )
  await database.transact({}, (db) => enqueue(db, deadly, {}, { now: clock.now }))
  // Imitates eight tries that never settled. Taking the job makes `tries` 9, above the limit of 8,
  // so `run` is skipped and `giveUp` is called.
  await house.superuser.query(`update jobs set tries = 8 where kind = 'deadly'`)
  await runJobsDue(service, [deadly])
  // A retry after try 9 would wait 2 ** 8 = 256 minutes; 600 are past that, yet the null `dueAt`
  // keeps the row from being taken.
  later(600 * minute)
  await runJobsDue(service, [deadly])
  expect(done).toEqual(['given up'])
})

it('undoes what a failed job has written and tries again later', async () => {
  let isBroken = true
  const register = job('register', async ({ db, input }) => {
    await db.insert(users).values({ id: '00000000-0000-4000-8000-000000000001', email: 'job@example.com' })
    if (isBroken) throw new Error('the first time')
    done.push(JSON.stringify(input))
  })
  await database.transact({}, (db) => enqueue(db, register, {}, { now: clock.now }))
  await runJobsDue(service, [register])
  expect((await house.superuser.query(`select 1 from users where email = 'job@example.com'`)).rowCount).toBe(0)
  isBroken = false
  // The first failure puts the job off by 2 ** 0 = 1 minute, so this run finds nothing due until
  // the clock moves.
  await runJobsDue(service, [register])
  expect(done).toEqual([])
  later(minute)
  await runJobsDue(service, [register])
  expect(done).toEqual(['{}'])
})

it.each(['once its lease has run out', 'at once where its end is known'])(
  'takes up what a process left, %s',
  async (when) => {
    const long = job<object>(
      'long',
      apart(async ({ transact }) => transact(async () => done.push('long'))),
    )
    await database.transact({}, (db) => enqueue(db, long, {}, { now: clock.now }))
    await house.superuser.query(`update jobs set holder = $2, tries = 1, due_at = $1 where kind = 'long'`, [
      new Date(clock.now.getTime() + minute),
      newHolder(),
    ])
    await releaseJobs(service, ['00000000'])
    await runJobsDue(service, [long])
    expect(done).toEqual([])
    // Without moving the clock, the release sets `dueAt` to now plus (1 - 1) minutes, because
    // `tries` is 1, and so the job is due.
    if (when === 'once its lease has run out') later(minute)
    else await releaseJobs(service, [ownMark])
    await runJobsDue(service, [long])
    expect(done).toEqual(['long'])
  },
)

it('begins a daily job with each day of the mainland', async () => {
  const daily = returningJob('daily', 'day', async ({ now }) => done.push(now.toISOString()))
  // Mainland days begin at 16:00 UTC, so 15:59:59 still belongs to 1 March and starts nothing. The
  // jump to 5 March gives one run, not one for each missed day, since the single row holds only
  // the next due time.
  for (const time of ['2027-03-01T04:00:00Z', '2027-03-01T15:59:59Z', '2027-03-01T16:00:00Z', '2027-03-05T00:00:00Z']) {
    clock.now = new Date(time)
    await runJobsDue(service, [daily])
  }
  expect(done).toEqual(['2027-03-01T04:00:00.000Z', '2027-03-01T16:00:00.000Z', '2027-03-05T00:00:00.000Z'])
})

it('reads all workspaces where it is asked to, and writes to none of them', async () => {
  const [one, other] = [await house.owner(), await house.owner()]
  const seen = await database.transact({ workspaceId: one.workspaceId }, async (db) => {
    const all = await acrossWorkspaces(db, () => db.select({ id: workspaces.id }).from(workspaces))
    return { all: all.map(({ id }) => id), own: await db.select({ id: workspaces.id }).from(workspaces) }
  })
  expect(seen.all).toEqual(expect.arrayContaining([one.workspaceId, other.workspaceId]))
  expect(seen.own).toEqual([{ id: one.workspaceId }])
  const write = database.transact({}, (db) => acrossWorkspaces(db, () => db.update(workspaces).set({ name: 'taken' })))
  await expect(write).rejects.toThrow()
})

it('forgets after thirty days what a repeated request was answered', async () => {
  const { id, workspaceId } = await house.owner()
  await house.superuser.query(
    `insert into idempotency_keys (workspace_id, user_id, key, request_hash, created_at)
     values ($1, $2, 'old', '', $3::timestamptz - interval '31 days'), ($1, $2, 'young', '', $3::timestamptz - interval '29 days')`,
    [workspaceId, id, clock.now],
  )
  await runJobsDue(service, serviceJobs)
  const { rows } = await house.superuser.query('select key from idempotency_keys')
  expect(rows).toEqual([{ key: 'young' }])
})

it('gives each company its turns over all processes, and keeps a place for the house', async () => {
  const companies = await Promise.all([house.owner(), house.owner(), house.owner()])
  // Each job stays under way until its entry here is called, so places remain taken while `done`
  // shows who has begun.
  const ends: (() => void)[] = []
  const wait = (name: string) => {
    done.push(name)
    return new Promise<void>((end) => ends.push(end))
  }
  const long = job<{ name: string }>(
    'long',
    apart(({ input }) => wait(input.name)),
  )
  const reading = job<{ name: string }>(
    'reading',
    apart(({ input, aside }) => aside(() => wait(input.name))),
  )
  const ask = async (kind: typeof long, names: string[], workspaceId?: string) => {
    for (const name of names) {
      await database.transact({}, (db) =>
        enqueue(db, kind, { name }, { now: clock.now, ...(workspaceId && { workspaceId }) }),
      )
      later(1)
    }
  }
  const [one, other, third] = companies.map(({ workspaceId }) => workspaceId)
  await ask(reading, ['a1', 'a2', 'a3'], one)
  const stop = [startJobs(service, [long, reading]), startJobs(service, [long, reading])]
  // Who waits for a file holds no place.
  await expect.poll(() => done.toSorted()).toEqual(['a1', 'a2', 'a3'])
  await ask(long, ['b1', 'b2', 'b3', 'b4'], other)
  await ask(long, ['c1', 'c2'], third)
  await ask(long, ['house'])
  // Companies may fill three of the four places, with two each at most: b1 and b2 use up one
  // company's share, c1 takes the third place, and the fourth is left for the job without a
  // workspace.
  await expect.poll(() => done.slice(3).sort()).toEqual(['b1', 'b2', 'c1', 'house'])
  while (done.length < 10) {
    for (const end of ends.splice(0)) end()
    await new Promise((next) => setTimeout(next, 50))
  }
  // The stop functions wait for jobs under way, so the last ones have to end first.
  for (const end of ends) end()
  await Promise.all(stop.map((end) => end()))
  expect(new Set(done).size).toBe(10)
})
