import { expect, it } from 'vitest'
import type { z } from 'zod'
import type { Endpoint } from '#domain/contract.ts'
import { routes } from './routes.ts'
import { openHouse } from './testing/house.ts'

const sizes = ['limit', 'page_size']
const reads = routes.map(({ endpoint }) => endpoint).filter(({ method }) => method === 'GET')
const sizeOf = ({ query }: Endpoint) => {
  const shape = (query as z.ZodObject | undefined)?.shape ?? {}
  return Object.entries(shape).find(([name]) => sizes.includes(name))
}

it.each(reads.filter(sizeOf))('nobody can ask $path for more rows than it answers', (endpoint) => {
  const [, size] = sizeOf(endpoint) ?? []
  const parse = (rows: number) => (size as z.ZodType).safeParse(String(rows)).success
  expect([parse(endpoint.mostRows + 1), parse(1)]).toEqual([false, true])
})

it('refuses a list beyond its limit instead of leaving rows out', async () => {
  const house = await openHouse()
  const owner = await house.owner()
  const add = (first: number, last: number) =>
    house.superuser.query(
      `insert into exchange_rates (workspace_id, id, rate_date, base_currency, quote_currency, rate, source, source_reference)
       select $1, gen_random_uuid(), date '1900-01-01' + n, 'CNY', 'USD', 0.14, 'manual', '' from generate_series($2::int, $3::int) n`,
      [owner.workspaceId, first, last],
    )
  await add(1, 20_000)
  expect((await house.request('GET /api/exchange-rates', owner)).body.rates).toHaveLength(20_000)
  await add(20_001, 20_001)
  expect((await house.request('GET /api/exchange-rates', owner)).body.code).toBe('TOO_MANY_ROWS')
})
