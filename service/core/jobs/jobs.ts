import { and, eq, sql } from 'drizzle-orm'
import { accountingDay, addDays, momentOf } from '#domain/dates.ts'
import type { Db } from '../database/database.ts'
import { heardAs } from '../halts.ts'
import { hold } from '../hold.ts'
import type { ApartHandler } from '../http/serve.ts'
import { newId } from '../ids.ts'
import { logError } from '../log.ts'
import { isHeldBy, newHolder } from '../processes/holder.ts'
import type { Service } from '../service.ts'
import { repeat } from './repeat.ts'
import { jobs } from './tables.ts'

const minute = 60_000
/** In all processes together. One place is for the house's own jobs, such as mails and reminders. */
const atOnce = 4
const perCompany = 2
/** With those that have stepped aside. */
const begunPerCompany = 10
const triesAtMost = 8
/** How long a job belongs to the process that took it; it says in time that it is still at work. */
const lease = minute

/** When a job that returns is due again: at the start of each mainland day, or so many minutes after its end. */
type Rhythm = 'day' | { minutes: number }

interface Given<Input> {
  input: Input
  workspaceId: string | undefined
  now: Date
  service: Service
}
interface Inside {
  /** The job counts as done when this transaction commits, and only then. */
  db: Db
}
interface Apart {
  transact: <T>(work: (db: Db) => Promise<T>) => Promise<T>
  /** For what waits for others, such as a file being read: meanwhile the next job begins in its place. */
  aside: <T>(work: () => Promise<T>) => Promise<T>
}

/** Work marked `apart` may take its time and commits in steps; after a crash it starts anew and must bear that. */
type Work<Input> = ((given: Given<Input> & Inside) => Promise<unknown>) | ApartHandler<Given<Input> & Apart, unknown>

export interface Job<Input extends object = object> {
  readonly name: string
  readonly rhythm?: Rhythm
  readonly run: (service: Service, taken: Taken) => Promise<void>
  readonly giveUp?: (service: Service, taken: Taken) => Promise<unknown>
  readonly input?: Input
}

type Row = typeof jobs.$inferSelect
type Taken = Row & { holder: string }

/**
 * A kind of work that is done later: `job<{ fileId: string }>('read invoice', …)`. `service/jobs.ts` lists them all. Who
 * shows people that it is under way also says what becomes of it when it is given up.
 */
export const job = <Input extends object>(
  name: string,
  work: Work<Input>,
  giveUp?: (given: Given<Input> & Inside) => Promise<unknown>,
): Job<Input> => ({
  name,
  run: (service, taken) => perform(service, taken, work),
  ...(giveUp && {
    giveUp: (service, taken) => {
      const { transact, ...given } = givenTo<Input>(service, taken)
      return transact((db) => giveUp({ ...given, db }))
    },
  }),
})

export const returningJob = (name: string, rhythm: Rhythm, work: Work<object>): Job => ({
  name,
  rhythm,
  run: (service, taken) => perform(service, taken, work, rhythm),
})

interface When {
  now: Date
  workspaceId?: string
  dueAt?: Date
  /** While a job with this key waits to begin, another one with it changes nothing. */
  key?: string
}

/** Begins once the caller's transaction has committed. */
export async function enqueue<Input extends object>(
  db: Db,
  { name }: Job<Input>,
  input: Input,
  { now, workspaceId, dueAt = now, key }: When,
): Promise<void> {
  const row = { id: newId(now.getTime()), kind: name, input, dueAt, createdAt: now }
  await db
    .insert(jobs)
    .values({ ...row, companyId: workspaceId, key: key && `${name} ${key}` })
    .onConflictDoNothing({ target: jobs.key })
}

const causeOf = ({ kind }: Taken): string => `job: ${kind}`

function givenTo<Input>(service: Service, taken: Taken): Given<Input> & Apart {
  const workspaceId = taken.companyId ?? undefined
  const now = service.now()
  const transact = <T>(inside: (db: Db) => Promise<T>) =>
    service.database.transact({ workspaceId, now, cause: causeOf(taken) }, inside)
  const step = (isAside: boolean) =>
    service.database.transact({}, (db) => db.update(jobs).set({ isAside }).where(isHeld(taken)))
  const aside = async <T>(work: () => Promise<T>) => {
    await step(true)
    try {
      return await work()
    } finally {
      await step(false)
    }
  }
  return { input: taken.input as Input, workspaceId, now, service, transact, aside }
}

async function perform<Input>(service: Service, taken: Taken, work: Work<Input>, rhythm?: Rhythm): Promise<void> {
  const { transact, aside, ...given } = givenTo<Input>(service, taken)
  if ('apart' in work) {
    await work.apart({ ...given, transact, aside })
    await transact((db) => settle(db, taken, service.now(), rhythm))
    return
  }
  await transact(async (db) => {
    await work({ ...given, db })
    await settle(db, taken, given.now, rhythm)
  })
}

const isHeld = ({ id, holder }: Taken) => and(eq(jobs.id, id), eq(jobs.holder, holder))

async function settle(db: Db, taken: Taken, now: Date, rhythm?: Rhythm): Promise<void> {
  const settled = rhythm
    ? await db.update(jobs).set(again(rhythm, now)).where(isHeld(taken))
    : await db.delete(jobs).where(isHeld(taken))
  // Another process took it for abandoned; what this one did is undone, so that it counts once.
  if (settled.rowCount === 0) throw new Error(`the lease of the job "${taken.kind}" has run out`)
}

const again = (rhythm: Rhythm, now: Date) => ({ dueAt: nextTime(rhythm, now), holder: null, tries: 0 })

const nextTime = (rhythm: Rhythm, now: Date): Date =>
  rhythm === 'day' ? momentOf(addDays(accountingDay(now), 1)) : new Date(now.getTime() + rhythm.minutes * minute)

/**
 * The next job: of the company that has the fewest under way, the one that has waited longest. All processes count by the
 * table, so a company has no more places in several of them, and no two get the same job.
 */
async function take({ database, now }: Service, kinds: Job[]): Promise<Taken | undefined> {
  const time = now()
  const holder = newHolder()
  const names = sql.join(
    kinds.map(({ name }) => sql`${name}`),
    sql`, `,
  )
  const next = sql`(
    with held as materialized (
      select company_id, count(*) as begun, count(*) filter (where not is_aside) as busy
      from ${jobs} where holder is not null and due_at > ${time} group by company_id
    ), house as (
      select coalesce(sum(busy), 0) as busy, coalesce(sum(busy) filter (where company_id is not null), 0) as for_companies from held
    )
    select job.id from house, ${jobs} job left join held on held.company_id = job.company_id
    where job.due_at <= ${time} and job.kind in (${names}) and house.busy < ${atOnce}
      and (job.company_id is null or (house.for_companies < ${atOnce - 1}
        and coalesce(held.busy, 0) < ${perCompany} and coalesce(held.begun, 0) < ${begunPerCompany}))
    order by coalesce(held.begun, 0), job.due_at, job.id limit 1 for update of job skip locked)`
  const [taken] = await database.transact({}, async (db) => {
    await hold(db, 'jobs')
    return db
      .update(jobs)
      .set({
        holder,
        isAside: false,
        tries: sql`${jobs.tries} + 1`,
        dueAt: new Date(time.getTime() + lease),
        // What happens from now on is for another job with that key. The one key of a job that returns is its name.
        key: sql`case when ${jobs.key} = ${jobs.kind} then ${jobs.key} end`,
      })
      .where(eq(jobs.id, next))
      .returning()
  })
  return taken && { ...taken, holder }
}

async function work(service: Service, kinds: Job[], taken: Taken): Promise<void> {
  const kind = kinds.find(({ name }) => name === taken.kind)
  if (!kind) return
  const { database, now } = service
  const change = (values: Partial<typeof jobs.$inferInsert>) =>
    database.transact({}, (db) => db.update(jobs).set(values).where(isHeld(taken)))
  const stopRenewing = repeat(`lease of ${taken.kind}`, lease / 3000, () =>
    change({ dueAt: new Date(now().getTime() + lease) }),
  )
  try {
    // A failure counts its last try itself; whoever comes back after that has ended the process each time.
    if (taken.tries > triesAtMost) throw new Error('the process ended at this job too often')
    await heardAs(causeOf(taken), () => kind.run(service, taken))
  } catch (error) {
    logError(error, { job: taken.kind, tries: taken.tries })
    await stopRenewing()
    const isOver = taken.tries >= triesAtMost
    if (isOver) await kind.giveUp?.(service, taken)
    const retry = { dueAt: new Date(now().getTime() + 2 ** (taken.tries - 1) * minute), holder: null }
    const givenUp = kind.rhythm ? again(kind.rhythm, now()) : { dueAt: null, holder: null }
    await change(isOver ? givenUp : retry)
  } finally {
    await stopRenewing()
  }
}

/** Begins anew with what processes held that have ended by themselves: at once, and later what may have ended them. */
export const releaseJobs = ({ database, now }: Service, marks: readonly string[]) =>
  database.transact({}, (db) =>
    db
      .update(jobs)
      .set({ holder: null, dueAt: sql`${now()}::timestamptz + (${jobs.tries} - 1) * interval '1 minute'` })
      .where(isHeldBy(jobs.holder, marks)),
  )

/** Gives each job that returns its row; one that is new begins at once. */
const plan = ({ database, now }: Service, kinds: Job[]): Promise<void> =>
  database.transact({}, async (db) => {
    for (const { name, rhythm } of kinds) {
      if (!rhythm) continue
      const row = { id: newId(), kind: name, key: name, input: {}, dueAt: now(), createdAt: now() }
      await db.insert(jobs).values(row).onConflictDoNothing({ target: jobs.key })
    }
  })

/** Does everything that is due by now, one after the other. */
export async function runJobsDue(service: Service, kinds: Job[]): Promise<void> {
  await plan(service, kinds)
  for (let taken = await take(service, kinds); taken; taken = await take(service, kinds)) {
    await work(service, kinds, taken)
  }
}

/** Does jobs as they fall due, a few at once; the returned function takes no more and waits for those under way. */
export function startJobs(service: Service, kinds: Job[]): () => Promise<void> {
  const underWay = new Set<Promise<void>>()
  let [isPlanned, isOver] = [false, false]
  /** Its place goes to the next one at once. */
  const workOn = async (first: Taken) => {
    for (let taken: Taken | undefined = first; taken; taken = isOver ? undefined : await take(service, kinds)) {
      await work(service, kinds, taken)
    }
  }
  const stopTaking = repeat('jobs', 1, async () => {
    if (!isPlanned) await plan(service, kinds)
    isPlanned = true
    for (let taken = await take(service, kinds); taken; taken = await take(service, kinds)) {
      const done = workOn(taken)
        .catch((error: unknown) => logError(error, { job: 'next' }))
        .finally(() => underWay.delete(done))
      underWay.add(done)
    }
  })
  return async () => {
    isOver = true
    await stopTaking()
    await Promise.all(underWay)
  }
}
