import { sql } from 'drizzle-orm'
import type pg from 'pg'
import type { Db } from './database.ts'

export const channel = 'signals'
const retryAfter = 1000

/** Heard in every process of the service, once the caller's transaction has committed. */
export const signal = (db: Db, ...topics: string[]) =>
  db.execute(sql`select pg_notify(${channel}, topic) from unnest(${sql.param(topics)}::text[]) topic`)

/** A signal that also says what it is about. */
export const signalText = (topic: string, details: string): string => `${topic}\n${details}`

type Heard = (details?: string) => void

export interface Signals {
  /**
   * Most signals say only that there is something to look at. One without details also comes after a break in the line,
   * when others may have been missed.
   */
  subscribe: (topic: string, heard: Heard) => () => void
  close: () => void
}

/** Keeps one connection for listening, from the first subscription on. */
export function openSignals(pool: pg.Pool): Signals {
  const topics = new Map<string, Set<Heard>>()
  let line: Promise<pg.PoolClient> | undefined
  let isClosed = false

  const everybody = () => [...topics.values()].flatMap((listeners) => [...listeners])
  const call = (listeners: Iterable<Heard>, details?: string) => {
    for (const heard of [...listeners]) heard(details)
  }

  const listen = async (): Promise<pg.PoolClient> => {
    const client = await pool.connect()
    client.on('notification', ({ payload = '' }) => {
      const [topic = '', details] = payload.split('\n')
      call(topics.get(topic) ?? [], details)
    })
    let isLost = false
    const leave = () => {
      // Closing has let go of it already, while the database may still say goodbye.
      if (isLost || isClosed) return
      isLost = true
      client.release(true)
      reconnect()
    }
    client.on('error', leave)
    await client.query(`listen ${channel}`).catch(leave)
    call(everybody())
    return client
  }
  const reconnect = () => {
    line = undefined
    if (!isClosed) setTimeout(open, retryAfter).unref()
  }
  const open = () => {
    if (line) return
    line = listen()
    line.catch(reconnect)
  }

  return {
    subscribe: (topic, heard) => {
      const listeners = topics.get(topic) ?? new Set()
      topics.set(topic, listeners.add(heard))
      open()
      return () => {
        listeners.delete(heard)
        if (listeners.size === 0 && topics.get(topic) === listeners) topics.delete(topic)
      }
    },
    close: () => {
      isClosed = true
      void line?.then(
        (client) => client.release(true),
        () => undefined,
      )
    },
  }
}
