import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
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
const app = clientFiles(built.path, readSettings({ DATA_DIR: built.path, HELP_HOST: 'docs.example.com' }))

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
