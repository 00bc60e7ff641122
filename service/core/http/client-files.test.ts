/*
 * Writes a small client into a temporary folder and asks for addresses by host and path. Most
 * files contain their own name, so the body of an answer tells which one was served. `clientFiles`
 * reads the folder once, when it is called, so everything has to be written before that.
 */
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { brotliDecompressSync, gunzipSync } from 'node:zlib'
import { afterAll, expect, it } from 'vitest'
import { temporaryFolder } from '../../testing/temporary-folder.ts'
import { readSettings } from '../settings.ts'
import { clientFiles } from './client-files.ts'

const built = temporaryFolder('client')
afterAll(() => built.remove())
for (const folder of ['guides', 'assets', 'public-pages/hk.example.com'])
  mkdirSync(join(built.path, folder), { recursive: true })
const files = [
  'index.html',
  'sw.js',
  'version.json',
  'assets/main.js',
  'help.css',
  'guides/index.html',
  'guides/ledger.html',
  'public-pages/terms.html',
  'public-pages/hk.example.com/terms.html',
  'public-pages/hk.example.com/index.html',
]
for (const name of files) {
  writeFileSync(join(built.path, name), name)
}
/**
 * Bodies under 1000 bytes are never packed, so the packing test needs a longer one.
 */
const long = 'a'.repeat(2000)
writeFileSync(join(built.path, 'assets/long.js'), long)
// Deliberately not Brotli data: getting this text back shows that the file beside the original is
// sent as it stands, not packed anew.
writeFileSync(join(built.path, 'assets/long.js.br'), 'packed by the build')
writeFileSync(join(built.path, 'assets/unpacked.js'), long)
const app = clientFiles(built.path, readSettings({ DATA_DIR: built.path, HELP_HOST: 'docs.example.com' }))

// `/privacy` has no page under `public-pages`, so it falls back to the client's `index.html`. The
// help host has no such fallback: `/journal-entries` is looked up as
// `/journal-entries/index.html`, which doesn't exist, and the answer is 404.
it.each([
  ['app.example.com', '/', 'index.html'],
  ['app.example.com', '/guides/ledger.html', 'guides/ledger.html'],
  ['app.example.com', '/sw.js', 'sw.js'],
  ['app.example.com', '/terms', 'public-pages/terms.html'],
  ['hk.example.com', '/terms', 'public-pages/hk.example.com/terms.html'],
  ['hk.example.com', '/terms/', 'public-pages/hk.example.com/terms.html'],
  ['hk.example.com', '/privacy', 'index.html'],
  ['hk.example.com', '/', 'public-pages/hk.example.com/index.html'],
  ['docs.example.com', '/', 'guides/index.html'],
  ['docs.example.com', '/guides/', 'guides/index.html'],
  ['docs.example.com', '/guides/ledger.html', 'guides/ledger.html'],
  ['docs.example.com', '/help.css', 'help.css'],
  ['docs.example.com', '/journal-entries', undefined],
  ['docs.example.com', '/index.html', undefined],
  ['docs.example.com', '/sw.js', undefined],
])('%s answers %s with %s', async (host, path, file) => {
  const answer = await app.request(`https://${host}${path}`)
  expect(answer.status).toBe(file ? 200 : 404)
  if (file) expect(await answer.text()).toBe(file)
})

it.each([
  ['/assets/main.js', 'public, max-age=31536000, immutable'],
  ['/journal-entries', 'no-cache'],
  ['/version.json', 'no-store'],
])('lets browsers keep %s as %s', async (path, keeping) => {
  const answer = await app.request(`https://app.example.com${path}`)
  expect(answer.headers.get('cache-control')).toBe(keeping)
})

it('sends what the build has packed, and packs the rest itself', async () => {
  const ask = (path: string, accepted: string) =>
    app.request(`https://app.example.com${path}`, { headers: { 'accept-encoding': accepted } })
  // Brotli is chosen although gzip is named first, because the server tries its packings in its
  // own order.
  const packed = await ask('/assets/long.js', 'gzip, br')
  expect([packed.headers.get('content-encoding'), await packed.text()]).toEqual(['br', 'packed by the build'])
  const body = async (path: string, accepted: string) => Buffer.from(await (await ask(path, accepted)).arrayBuffer())
  expect(String(brotliDecompressSync(await body('/assets/unpacked.js', 'br')))).toBe(long)
  // Only a `.br` file lies beside `long.js`, so gzip is made from the plain body when first asked
  // for.
  expect(String(gunzipSync(await body('/assets/long.js', 'gzip')))).toBe(long)
  expect(String(await body('/assets/long.js', ''))).toBe(long)
})
