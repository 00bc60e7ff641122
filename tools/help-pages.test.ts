import { readdirSync, readFileSync } from 'node:fs'
import { expect, it } from 'vitest'

const folder = new URL('../assets/help/', import.meta.url)
const texts = readdirSync(folder, { recursive: true, encoding: 'utf8' }).filter((file) => file.endsWith('.md'))
const linksIn = (file: string): string[] =>
  Array.from(readFileSync(new URL(file, folder), 'utf8').matchAll(/\]\(\/([\w/-]+)\.html/g), ([, page]) => `${page}.md`)

it('lists every guide on their contents page, from which the menus of the help centre come', () => {
  const guides = texts.filter((file) => file.startsWith('guides/') && file !== 'guides/index.md')
  expect(guides.filter((file) => !linksIn('guides/index.md').includes(file))).toEqual([])
})

it('links to texts that are there', () => {
  expect(texts.flatMap(linksIn).filter((file) => !texts.includes(file))).toEqual([])
})
