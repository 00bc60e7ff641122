/*
 * Watches what `planOnce` sends over a real connection: which query texts get a kept plan, which
 * are dropped, and whether the order of sending holds. Both tests share one database.
 */
import { sql } from 'drizzle-orm'
import pg from 'pg'
import { expect, it, vi } from 'vitest'
import { openHouse } from '../../testing/house.ts'
import { users } from '../tables.ts'
import { together } from './database.ts'
import { textsOf } from './query-plans.ts'

const { database } = await openHouse()

it('keeps the plans of what comes often, however many other queries pass', async () => {
  const plans = await database.transact({}, async (db) => {
    const often = () => db.execute(sql`select ${1}::int as often`)
    for (let i = 0; i < 400; i++) {
      const rare = () => db.execute(sql`select ${1}::int as ${sql.identifier(`rare_${i}`)}`)
      // A text gets a name only at its second coming, so `rare` runs twice per round. That makes
      // 400 rare plans against a limit of 300, while `often` is renewed each round and never
      // becomes the oldest.
      await Promise.all([rare(), rare(), often()])
    }
    await db.execute(sql`select ${1}::int as once`)
    const noted = textsOf((db as unknown as { $client: pg.PoolClient }).$client)
    const { rows } = await db.execute<{ statement: string }>(sql`select statement from pg_prepared_statements`)
    const texts = rows.map(({ statement }) => statement)
    expect(texts).toEqual(expect.arrayContaining(Object.values(noted)))
    expect(Object.values(noted).some((text) => text.endsWith('often'))).toBe(true)
    return texts
  })
  expect(plans.length).toBeLessThanOrEqual(300)
  expect(plans.filter((text) => text.endsWith('often'))).toHaveLength(1)
  expect(plans.some((text) => text.endsWith('rare_399"'))).toBe(true)
  expect(plans.some((text) => /rare_0$|once$/.test(text))).toBe(false)
})

it('sends queries of every kind in the order in which they are named', async () => {
  const sent = vi.spyOn(pg.Client.prototype, 'query')
  await database.transact({}, async (db) => {
    // Forgets what `transact` sent to open the transaction.
    sent.mockClear()
    await together(
      db.execute(sql`select 'first'`),
      db.select().from(users).for('share'),
      db.update(users).set({ name: '' }),
      db.execute(sql`select 'last'`),
    )
  })
  const texts = sent.mock.calls.map(([config]) => (config as unknown as pg.QueryConfig).text ?? '')
  // Statements that match none of the words, such as those that end the transaction, fall out
  // here.
  const order = texts.flatMap((text) => /first|share|update|last/.exec(text) ?? [])
  expect(order).toEqual(['first', 'share', 'update', 'last'])
})
