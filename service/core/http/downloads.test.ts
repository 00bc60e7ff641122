/*
 * Mounts the download routes on a test house's app and asks them for files in-process. Both tests
 * share that house and one file of random bytes, which is written before either runs. The first
 * compares contents, whole and in part; the second looks at statuses and the header that lets
 * another origin read them.
 */
import { randomBytes } from 'node:crypto'
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, it } from 'vitest'
import { openHouse } from '../../testing/house.ts'
import { downloads } from './downloads.ts'

const site = 'https://zelmora.example'
const house = await openHouse({ CLIENT_ORIGINS: site })
const { settings } = house.service
house.app.route('/', downloads(settings))
const ask = (path: string, more: RequestInit = {}) => house.app.request(`/downloads/${path}`, more)

const content = randomBytes(100_000)
// Must follow `downloads(settings)`, which makes the folder if it isn't there yet.
writeFileSync(join(settings.DATA_DIR, 'downloads', 'zelm-current.apk'), content)

it("hands out the operator's file byte for byte, whole or from where a download broke off", async () => {
  const whole = await ask('zelm-current.apk')
  expect(Buffer.from(await whole.arrayBuffer()).equals(content)).toBe(true)
  expect(Object.fromEntries(whole.headers)).toMatchObject({
    'content-disposition': 'attachment',
    'cache-control': 'no-cache',
    'content-length': '100000',
  })
  // Without an end the range runs to the last byte, so 40,000 of the 100,000 are left to compare.
  const rest = await ask('zelm-current.apk', { headers: { range: 'bytes=60000-' } })
  expect(rest.status).toBe(206)
  expect(Buffer.from(await rest.arrayBuffer()).equals(content.subarray(60_000))).toBe(true)
})

it('tells another site of ours whether a file is there, and shows nothing hidden or beside the folder', async () => {
  const look = (path: string) => ask(path, { method: 'HEAD', headers: { origin: site, 'sec-fetch-site': 'same-site' } })
  const found = await look('zelm-current.apk')
  expect([found.status, found.headers.get('access-control-allow-origin')]).toEqual([200, site])
  const missing = await look('zelm-windows.exe')
  expect([missing.status, missing.headers.get('access-control-allow-origin')]).toEqual([404, site])
  // These exist on the disk, so their 404 comes from the route's name pattern: `.env` starts with
  // a dot and `notes~` holds a tilde.
  for (const name of ['.env', 'notes~']) writeFileSync(join(settings.DATA_DIR, 'downloads', name), 'secret')
  for (const path of ['.env', '%2eenv', 'notes~', '..%2Ftoken-secret', '%2e%2e/token-secret', '', '.'])
    expect((await ask(path)).status, path).toBe(404)
})
