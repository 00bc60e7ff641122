import { sql } from 'drizzle-orm'
import type pg from 'pg'
import { expect, it } from 'vitest'
import { openHouse } from '../../testing/house.ts'
import { textsOf } from './query-plans.ts'

it('keeps the plans of what comes often, however many other statements pass', async () => {
  const { database } = await openHouse()
  const plans = await database.transact({}, async (db) => {
    const often = () => db.execute(sql`select ${1}::int as often`)
    for (let i = 0; i < 400; i++) {
      const rare = () => db.execute(sql`select ${1}::int as ${sql.identifier(`rare_${i}`)}`)
      await Promise.all([rare(), rare(), often()])
    }
    await db.execute(sql`select ${1}::int as once`)
    const noted = Object.keys(textsOf((db as unknown as { $client: pg.PoolClient }).$client))
    const { rows } = await db.execute<{ statement: string }>(sql`select statement from pg_prepared_statements`)
    expect(noted.length).toBeLessThanOrEqual(rows.length)
    return rows.map(({ statement }) => statement)
  })
  expect(plans.length).toBeLessThanOrEqual(300)
  expect(plans.filter((text) => text.endsWith('often'))).toHaveLength(1)
  expect(plans.some((text) => text.endsWith('rare_399"'))).toBe(true)
  expect(plans.some((text) => /rare_0$|once$/.test(text))).toBe(false)
})
