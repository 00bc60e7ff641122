/*
 * Holds the documentation to the code: the README must name exactly the settings that exist, and
 * names in backticks on the other pages must be found in the repository. The file list and the set
 * of words are gathered while the module loads, because `it.each` needs its pages before a test
 * runs.
 */
import { execFileSync } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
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

const root = fileURLToPath(new URL('..', import.meta.url))
/**
 * Git lists tracked files and new ones that aren't ignored. A tracked file deleted from the folder
 * is still listed, hence the check that it exists.
 */
const files = execFileSync('git', ['ls-files', '-co', '--exclude-standard'], { cwd: root, encoding: 'utf8' })
  .split('\n')
  .filter((file) => file && !file.startsWith('service/migrations/') && existsSync(join(root, file)))
const pages = files.filter((file) => /(^|\/)(README|DEVELOPERS)\.md$/.test(file) && !file.startsWith('.agents/'))
/**
 * This test is left out, or the words in its own patterns would count as there.
 */
const words = new Set(
  files
    .filter((file) => /\.(tsx?|m[jt]s|css|sql|json)$/.test(file) && !/readme\.test|package-lock/.test(file))
    .flatMap((file) => readFileSync(join(root, file), 'utf8').match(/\w+/g) ?? []),
)

/** What stands for any name (`<area>`), commits, and commands and addresses of the outside. */
const isNoNameOfOurs = (text: string) =>
  /<area>|^[0-9a-f]{7}$|^(npx?|node) |^\.\.\/|:\/\/|^\/|^text\/|^issues$/.test(text)

function isThere(name: string, page: string): boolean {
  const path = /^[\w.-]+(\/[\w.:-]+)*\/?$/.test(name) && /\/|\.\w{2,4}$/.test(name)
  const isOfAreas = files.some((file) => file.endsWith(`/${name}`))
  if (path) return isOfAreas || [dirname(page), '.'].some((from) => existsSync(join(root, from, name)))
  // Quoted text and braces are dropped first; then `addDays(day, 1)` needs both `addDays` and
  // `day` among the words.
  return (name.replace(/['"][^'"]*['"]|\{[^}]*\}/g, '').match(/[A-Za-z]\w+/g) ?? []).every((word) => words.has(word))
}

it.each(pages.filter((page) => page !== 'README.md'))('speaks in %s of what is there', (page) => {
  // Fenced blocks go first, as their backticks would upset the pairing.
  const text = read(page).replace(/^```.*?^```/gms, '')
  const named = names(text, /`([^`]+)`/g).filter((name = '') => !isNoNameOfOurs(name) && !isThere(name, page))
  expect(named).toEqual([])
})
