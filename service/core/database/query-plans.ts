import { sql } from 'drizzle-orm'
import type pg from 'pg'

/** So many plans a connection keeps; each takes some memory of the database. */
const mostPlans = 300
const longest = 10_000

/** What has come once, on any connection. A text that never comes again isn't worth a plan. */
const met = new Set<string>()

function hasComeBefore(text: string): boolean {
  if (met.has(text)) return true
  if (met.size === 2000) met.clear()
  met.add(text)
  return false
}

/**
 * Stands in a query that reads thousands of rows, or a few, as its values say: a plan that fits all of them takes
 * several times as long.
 */
export const plannedAnew = sql.raw('/* planned anew */')
const isPlannedAnew = (text: string): boolean => text.includes('/* planned anew */')

/** The driver notes the text of each plan by its name, and never drops one by itself. */
export const textsOf = ({ connection }: pg.PoolClient): Record<string, string> =>
  (connection as unknown as { parsedStatements: Record<string, string> }).parsedStatements

/**
 * Lets each connection plan a query once, and forgets those that were longest unused. With the policies of the
 * tenants in it, planning takes longer than the reading and writing of most requests.
 */
export function planOnce(client: pg.PoolClient): pg.PoolClient {
  /** Names by text, the latest used last. */
  const plans = new Map<string, string>()
  let made = 0

  function nameOf(text: string): string | undefined {
    if (isPlannedAnew(text)) return undefined
    const name = plans.get(text) ?? (text.length < longest && hasComeBefore(text) ? `plan_${made++}` : undefined)
    if (!name) return undefined
    plans.delete(text)
    plans.set(text, name)
    const [oldest] = plans
    if (oldest && plans.size > mostPlans) {
      plans.delete(oldest[0])
      // Nobody waits for it. In a transaction that has failed it is refused, and the plan stays until the connection ends.
      client.query(`deallocate ${oldest[1]}`).then(
        () => delete textsOf(client)[oldest[1]],
        () => {},
      )
    }
    return name
  }
  const query = (config: pg.QueryConfig, values?: unknown[]) =>
    client.query(values?.length ? { ...config, name: nameOf(config.text) } : config, values)
  return Object.assign(Object.create(client), { query })
}
