/*
 * Writes two rows through `insertRows` and reads them back with JSON operators, which find fields
 * only if the column holds an object and not a text.
 */
import { randomUUID } from 'node:crypto'
import { sql } from 'drizzle-orm'
import { expect, it } from 'vitest'
import { openHouse } from '../../testing/house.ts'
import { idempotencyKeys } from '../http/tables.ts'
import { noWorkspace } from '../tables.ts'
import { insertRows } from './insert-rows.ts'

it('writes an object into a JSON column as an object, in which the database can look', async () => {
  const { database } = await openHouse()
  const row = { workspaceId: noWorkspace, userId: randomUUID(), requestHash: '' }
  // Half a surrogate pair, which the database would refuse, and 2^53 + 1, which a JavaScript
  // number would round to 9007199254740992. Hence the total is expected back as exact digits.
  const answer = { status: 200, body: { name: '\ud83d半', total: 9007199254740993n } }
  const found = await database.transact({}, async (db) => {
    await insertRows(db, idempotencyKeys, [
      { ...row, key: 'a', answer },
      { ...row, key: 'b', answer: null },
    ])
    const { rows } = await db.execute(sql`
      select answer ->> 'status' as status, answer #>> '{body,total}' as total, answer is null as "isEmpty"
      from idempotency_keys where user_id = ${row.userId} order by key`)
    return rows
  })
  expect(found).toEqual([
    { status: '200', total: '9007199254740993', isEmpty: false },
    { status: null, total: null, isEmpty: true },
  ])
})
