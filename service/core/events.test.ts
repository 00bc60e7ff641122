/*
 * Checks against a database that the answers to a happening share the caller's transaction.
 */
import { expect, it } from 'vitest'
import { openHouse } from '../testing/house.ts'
import { systemSettings } from './access/tables.ts'
import { announce, happening, whenever } from './events.ts'

const { database, superuser } = await openHouse()

it('has not happened when an answer refuses', async () => {
  const posted = happening<{ key: string }>()
  whenever(
    posted,
    (db, { key }) => db.insert(systemSettings).values({ key, value: 1 }),
    async (_, { key }) => {
      if (key === 'refused') throw new Error('the period is closed')
    },
  )
  const post = (key: string) => database.transact({}, (db) => announce(db, posted, { key }))
  await post('taken')
  // The first answer has already inserted `refused` when the second throws, so only a rollback
  // keeps that key out of the rows read below.
  await expect(post('refused')).rejects.toThrow('the period is closed')
  expect((await superuser.query('select key from system_settings')).rows).toEqual([{ key: 'taken' }])
})
