/*
 * Checks the help texts against each other and against the application: guides are listed, links
 * lead to texts, and quoted names match the screens and the permission catalogue. Words are
 * compared whole, so a quotation that is only part of a label counts as unknown.
 */
import { execFileSync } from 'node:child_process'
import { readdirSync, readFileSync } from 'node:fs'
import { expect, it } from 'vitest'
import { PermissionCatalogue } from '#domain/permissions.ts'

const folder = new URL('../assets/help/', import.meta.url)
const texts = readdirSync(folder, { recursive: true, encoding: 'utf8' }).filter((file) => file.endsWith('.md'))
const textOf = (file: string): string => readFileSync(new URL(file, folder), 'utf8')
/**
 * Links name the finished pages, so `](/guides/index.html` is turned back into `guides/index.md`.
 */
const linksIn = (file: string): string[] =>
  Array.from(textOf(file).matchAll(/\]\(\/([\w/-]+)\.html/g), ([, page]) => `${page}.md`)

it('lists every guide on their contents page, from which the menus of the help centre come', () => {
  const guides = texts.filter((file) => file.startsWith('guides/') && file !== 'guides/index.md')
  expect(guides.filter((file) => !linksIn('guides/index.md').includes(file))).toEqual([])
})

it('links to texts that are there', () => {
  expect(texts.flatMap(linksIn).filter((file) => !texts.includes(file))).toEqual([])
})

/** What is only found by its words, or shown as an example, is on no screen. */
const isOfScreens = (file: string) => !/\.test\.|gallery|site\/demo|page-index|vocabulary|testing/.test(file)

/**
 * Cutting at quotes, angle brackets, braces and line breaks yields both string literals and the
 * text between tags as whole pieces. A closing `：` or ` (` is dropped, so the label `税率：` is known
 * as `税率`.
 */
const onScreens = new Set(
  execFileSync('git', ['ls-files', 'client/*.ts*', 'domain/*.ts'], { encoding: 'utf8' })
    .split('\n')
    .filter((file) => file && isOfScreens(file))
    .flatMap((file) => readFileSync(file, 'utf8').split(/['"`<>{}“”\n]/))
    .map((text) => text.trim().replace(/：$| \($/, '')),
)

/** Quotes are for words of the screens, save for examples and for what people say to the assistant. */
const quotedIn = (file: string): string[] =>
  Array.from(
    textOf(file)
      .replace(/例如[^。\n]*|(说|问一句)“[^”]+”/g, '')
      .matchAll(/“([^”]+)”/g),
    ([, words = '']) => words,
  )

it('calls pages, buttons and settings what the screens call them', () => {
  const unknown = texts.flatMap((file) =>
    quotedIn(file)
      .filter((words) => !onScreens.has(words))
      .map((words) => `${file}: ${words}`),
  )
  expect(unknown).toEqual([])
})

it('names permissions as the list of roles does', () => {
  const names = new Set(Array.from(PermissionCatalogue.values(), ({ description }) => description))
  const wanted = texts.flatMap((file) => Array.from(textOf(file).matchAll(/“([^”]+)”权限/g), ([, name = '']) => name))
  // Shows that the pattern still finds names; without any, the next check would pass.
  expect(wanted.length).toBeGreaterThan(5)
  expect(wanted.filter((name) => !names.has(name))).toEqual([])
})
