import { sql } from 'drizzle-orm'
import { drizzle, type NodePgDatabase } from 'drizzle-orm/node-postgres'
import pg from 'pg'
import type { AuditEntityType, AuditSource } from '#domain/audit/labels.ts'
import { ownTurns } from '../fair-turns.ts'
import { hear } from '../halts.ts'
import { isId } from '../ids.ts'
import { noWorkspace } from '../tables.ts'
import { openChanges } from './changes.ts'
import { databaseError } from './database-error.ts'
import { planOnce } from './query-plans.ts'
import { openSignals, type Signals } from './signals.ts'
import { updateTables } from './update-tables.ts'

/** One open transaction. */
export type Db = NodePgDatabase

/** For whom a transaction works; the policies of the tables go by it. */
export interface Scope {
  workspaceId?: string | undefined
  userId?: string | undefined
  /** Everything is read as it stood when the transaction began, whatever others save meanwhile. */
  isOneMoment?: boolean
  /** Refused when no connection is free for it within so many milliseconds; without this it waits. */
  patience?: number
  /** The endpoint or job, for the log of halts. */
  cause?: string
  /** For the audit log: when, from where, in which request and by which way it was asked for. */
  now?: Date
  address?: string
  requestId?: string
  source?: AuditSource
}

/** What an open transaction knows of itself. */
export interface Standing extends Scope {
  /** The kinds of records of which it has told the audit log. */
  logged?: readonly AuditEntityType[]
  /** The kinds that it has changed, and where. */
  changed?: readonly { workspaceId: string; kind: AuditEntityType }[]
}
const standings = new WeakMap<Db, Standing>()
export const standingOf = (db: Db): Standing => standings.get(db) ?? {}
/** Holds until the transaction ends; a part of it that fails takes its changes back. */
export const changeStanding = (db: Db, change: Standing): void => {
  standings.set(db, { ...standingOf(db), ...change })
}

export interface Database {
  transact: <T>(scope: Scope, work: (db: Db) => Promise<T>) => Promise<T>
  subscribe: Signals['subscribe']
  /** Whether what is saved now would be kept. */
  canWrite: () => Promise<boolean>
  close: () => Promise<void>
}

const trial = `insert into attempts (subject, count, until) values ('health', 0, now())
  on conflict (subject) do update set until = excluded.until`

/** A query was planned before another process changed its tables; only a new connection plans it anew. */
const stalePlan = '0A000'
/** Of queries sent together, one after the failed one can be heard first. */
const abortedBefore = '25P02'
/** Two transactions got in each other's way; the loser may simply try again. */
const worthRepeating = new Set(['40001', '40P01', stalePlan, abortedBefore])

/** No fault of the work: it may be tried again as soon as the database is back. */
export class DatabaseGone extends Error {
  constructor(cause: unknown) {
    super('the database is out of reach', { cause })
  }
}

export async function openDatabase(connection: pg.PoolConfig): Promise<Database> {
  // Firewalls forget quiet connections, and the one for signals is quiet for hours.
  const pool = new pg.Pool({ keepAlive: true, keepAliveInitialDelayMillis: 60_000, ...connection, pipeline: true })
  // An idle connection that breaks is replaced by the pool; without a listener it would end the process.
  pool.on('error', () => {})
  // So would one that breaks between two queries of a transaction.
  pool.on('connect', (client) => client.on('error', () => {}))
  await updateTables(pool)
  const signals = openSignals(pool)
  const changes = openChanges(pool)
  const handles = new WeakMap<pg.PoolClient, Db>()
  // One connection listens for signals.
  const atOnce = Math.max(1, (connection.max ?? 10) - 1)
  const inTurn = ownTurns({ atOnce, perPerson: Math.ceil(atOnce / 4), perCompany: Math.ceil(atOnce / 2) })

  const once = async <T>(scope: Scope, work: (db: Db) => Promise<T>): Promise<T> => {
    const client = await pool.connect().catch((error: unknown) => {
      throw new DatabaseGone(error)
    })
    let db = handles.get(client)
    if (!db) {
      db = handleOf(client)
      handles.set(client, db)
    }
    standings.set(db, scope)
    let broken = false
    try {
      // The work's first query needn't wait for the answer: the connection keeps the order.
      const opened = client.query(opening(scope))
      opened.catch(() => {})
      const result = await work(db)
      await opened
      const { command } = await client.query('commit')
      if (command === 'ROLLBACK') throw new Error('a query had failed unnoticed, so nothing was saved')
      changes.collect(standingOf(db))
      return result
    } catch (error) {
      broken = databaseError(error)?.code === stalePlan
      await client.query('rollback').catch(() => {
        broken = true
        throw new DatabaseGone(error)
      })
      throw error
    } finally {
      client.release(broken)
    }
  }

  return {
    transact: async (scope, work) => {
      hear(scope.cause)
      for (let tries = 1; ; tries++) {
        try {
          return await inTurn(scope, () => once(scope, work), scope.patience)
        } catch (error) {
          if (tries === 5 || !worthRepeating.has(databaseError(error)?.code ?? '')) throw error
        }
      }
    },
    subscribe: signals.subscribe,
    canWrite: () =>
      pool.query(trial).then(
        () => true,
        () => false,
      ),
    close: async () => {
      signals.close()
      await changes.close()
      await pool.end()
    },
  }
}

/** Inside the open transaction, `db.transaction` is a part that can fail alone; Drizzle's own would commit the whole. */
function handleOf(client: pg.PoolClient): Db {
  const connection = planOnce(client)
  const { query } = connection
  const told = (...asked: Parameters<typeof query>) => {
    hear(standingOf(db).cause)
    return query(...asked)
  }
  const db: Db = drizzle(Object.assign(connection, { query: told }), { casing: 'snake_case' })
  const part = async <T>(work: (inner: Db) => Promise<T>): Promise<T> => {
    const before = standingOf(db)
    await client.query('savepoint part')
    try {
      const result = await work(db)
      await client.query('release savepoint part')
      return result
    } catch (error) {
      standings.set(db, before)
      await client.query('rollback to savepoint part; release savepoint part')
      throw error
    }
  }
  db.transaction = part as Db['transaction']
  return db
}

/** Begins and names the scope in one round trip; ids are checked because they stand in the text. */
function opening({ workspaceId = noWorkspace, userId = '', isOneMoment }: Scope): string {
  if (!isId(workspaceId) || (userId && !isId(userId))) throw new Error('not an id')
  const begin = isOneMoment ? 'begin isolation level repeatable read' : 'begin'
  return `${begin}; select set_config('app.workspace', '${workspaceId}', true), set_config('app.user', '${userId}', true)`
}

/** Works in another workspace than the transaction's own for a while: one that is being founded or joined. */
export async function within<T>(db: Db, workspaceId: string, work: () => Promise<T>): Promise<T> {
  const setting = await db.execute<{ id: string }>(sql`select current_setting('app.workspace') as id`)
  const { workspaceId: own } = standingOf(db)
  await db.execute(sql`select set_config('app.workspace', ${workspaceId}, true)`)
  changeStanding(db, { workspaceId })
  const result = await work()
  changeStanding(db, { workspaceId: own })
  await db.execute(sql`select set_config('app.workspace', ${setting.rows[0]?.id ?? ''}, true)`)
  return result
}

/**
 * Reads what all workspaces hold, for the console and for jobs; the role `platform` can't write. To change what was
 * found, work in each workspace by itself.
 */
export async function acrossWorkspaces<T>(db: Db, read: () => Promise<T>): Promise<T> {
  return db.transaction(async () => {
    await db.execute(sql`set local role platform`).catch((error: unknown) => {
      const isMissing = ['22023', '42501'].includes(databaseError(error)?.code ?? '')
      throw isMissing ? new Error('the database has no role "platform"; the README says how to add it') : error
    })
    const found = await read()
    await db.execute(sql`set local role none`)
    return found
  })
}

interface Query {
  execute: () => Promise<unknown>
}

/**
 * Sends queries in one go and in this order, so that a lock can stand before what it guards. `Promise.all` alone
 * doesn't keep it: there an async function sends its query before a bare one that stands in front of it.
 */
export const together = <Queries extends Query[]>(...queries: Queries) =>
  Promise.all(queries.map((query) => query.execute())) as Promise<{
    [Place in keyof Queries]: Awaited<ReturnType<Queries[Place]['execute']>>
  }>

/** Whether a write failed because the unique index of this name already holds such a row. */
export function clashesWith(error: unknown, indexName: string): boolean {
  const found = databaseError(error)
  return found?.code === '23505' && found.constraint === indexName
}

/** Whether a record couldn't go because others point at it. */
export const isStillUsed = (error: unknown): boolean => databaseError(error)?.code === '23503'
