/*
 * Checks the renaming and conversion of listed fields, and that unlisted ones stay out.
 */
import { expect, it } from 'vitest'
import { fields } from './fields.ts'

const facts = fields('name last_sync_at', 'revenue_12m', 'balance')
const row = { name: '基本户', lastSyncAt: new Date(0), revenue12m: null, balance: 1250n, secret: 'hidden' }
const payload = { name: '基本户', last_sync_at: '1970-01-01T00:00:00.000Z', revenue_12m: null, balance: '12.50' }

it('turns the listed columns of a row into the fields of a payload, and back', () => {
  const sent: typeof payload = facts.toPayload(row)
  expect(sent).toEqual(payload)
  // The way back only renames: date and balance remain the texts they were on the wire.
  const { lastSyncAt, balance, ...rest } = facts.toRow({ ...payload, id: '1' })
  expect([lastSyncAt, balance, rest]).toEqual([payload.last_sync_at, '12.50', { name: '基本户', revenue12m: null }])
  // Undefined is left out, while the null above is kept.
  expect(facts.toRow({ name: '一般户', revenue_12m: undefined })).toEqual({ name: '一般户' })
  expect(facts.pick({ ...payload, id: '1' })).toEqual(payload)
})

// The type checker does the main work here: an expected error that doesn't occur is itself an
// error.
it('compiles only with the columns that a row has', () => {
  // @ts-expect-error: `revenue12m` is missing
  facts.toPayload({ name: '基本户', lastSyncAt: null })
  // @ts-expect-error: there is no such field
  expect(facts.toPayload(row).secret).toBeUndefined()
})
