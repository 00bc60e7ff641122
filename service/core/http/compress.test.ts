/*
 * Checks when an answer goes out gzipped, first by calling `compressedAnswer` directly, then
 * through the whole app. The table covers what decides it: the endpoint, the accepted encodings
 * and the length. The second test unpacks a real answer and compares it with what `house.request`
 * gives.
 */
import { gunzipSync } from 'node:zlib'
import { expect, it } from 'vitest'
import { sessionApi } from '#domain/account/api.ts'
import { accountsApi, journalEntriesApi } from '#domain/bookkeeping/api.ts'
import type { Endpoint } from '#domain/endpoint.ts'
import { openHouse } from '../../testing/house.ts'
import { compressedAnswer } from './compress.ts'

/**
 * `长` takes three bytes in UTF-8, so this comes to 6,011 bytes, well over the 1,024 below which
 * nothing is packed.
 */
const long = JSON.stringify({ text: '长'.repeat(2000) })

it.each<[string, Endpoint, string | undefined, string, boolean]>([
  ['a list', accountsApi.list, 'gzip, br', long, true],
  ['a write of the books', journalEntriesApi.create, 'gzip', long, true],
  ['tokens', sessionApi.login, 'gzip', long, false],
  ['tokens of a shared session', sessionApi.shared, 'gzip', long, false],
  ['hardly anything', accountsApi.list, 'gzip', '{}', false],
  ['a list for whoever can’t unpack it', accountsApi.list, undefined, long, false],
])('packs %s or not', async (_, endpoint, accepted, text, isPacked) => {
  expect((await compressedAnswer(endpoint, accepted, new TextEncoder().encode(text))) !== undefined).toBe(isPacked)
})

it('answers the same, packed or not', async () => {
  const house = await openHouse()
  const owner = await house.owner()
  const headers = { authorization: `Bearer ${owner.token}`, 'x-workspace-id': owner.workspaceId }
  const packed = await house.app.request('/api/accounts', { headers: { ...headers, 'accept-encoding': 'gzip' } })
  // Looked at first, since `gunzipSync` would throw on an answer that went out plain.
  expect(packed.headers.get('content-encoding')).toBe('gzip')
  const accounts = JSON.parse(gunzipSync(await packed.arrayBuffer()).toString())
  expect(accounts).toEqual((await house.request('GET /api/accounts', owner)).body)
})
