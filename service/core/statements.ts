import type pg from 'pg'

/** A connection keeps the plans of so many statements; any beyond them are planned anew each time. */
const mostPlans = 200
const longest = 10_000

/**
 * Lets each connection plan a statement once. With the policies of the tenants in it, planning takes longer than the
 * reading and writing of most requests.
 */
export function planOnce(client: pg.PoolClient): pg.PoolClient {
  const names = new Map<string, string>()
  const nameOf = (text: string): string | undefined => {
    if (!names.has(text) && names.size < mostPlans && text.length < longest) names.set(text, `plan_${names.size}`)
    return names.get(text)
  }
  const query = (config: pg.QueryConfig, values?: unknown[]) =>
    client.query(values?.length ? { ...config, name: nameOf(config.text) } : config, values)
  return Object.assign(Object.create(client), { query })
}
