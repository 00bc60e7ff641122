import { readFileSync } from 'node:fs'
import { expect, it } from 'vitest'
import { settingsTable } from '#service/core/settings.ts'

const read = (path: string) => readFileSync(new URL(`../${path}`, import.meta.url), 'utf8')
const names = (text: string, pattern: RegExp) => [...new Set(Array.from(text.matchAll(pattern), ([, name]) => name))]

it('names every setting in the README, and no other', () => {
  const named = names(read('README.md'), /^\| `((?!VITE_)[A-Z_]+)` \|/gm)
  expect(named.sort()).toEqual(Object.keys(settingsTable).sort())
  const compiledIn = names(read('client/core/settings.ts'), /import\.meta\.env\.(VITE_\w+)/g)
  expect(names(read('README.md'), /`(VITE_\w+)`/g).sort()).toEqual(compiledIn.sort())
})
