import { readFileSync } from 'node:fs'
import { expect, it } from 'vitest'
import { settingsTable } from '#service/core/settings.ts'

it('names every setting in the README, and no other', () => {
  const readme = readFileSync(new URL('../README.md', import.meta.url), 'utf8')
  const named = [...readme.matchAll(/^\| `([A-Z_]+)` \|/gm)].map(([, name]) => name)
  expect(named.sort()).toEqual(Object.keys(settingsTable).sort())
})
