import { readdirSync, readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { expect, it } from 'vitest'

/** What writes refresh: `refreshes: ['accounts']`, `bankFamilies = [ … ]`, `refresh([ … ])`. */
const refreshLists = /(?:\brefreshes(?::| =)|\w*[fF]amilies =|\brefresh\()\s*\[([^\]]*)\]/g
const namesIn = (text: string): string[] => [...text.matchAll(/'([^'\s]+)'/g)].map(([, name = '']) => name)

it('refreshes no cached answer that nothing reads, since a wrong name would leave old figures on the screen', () => {
  const client = fileURLToPath(new URL('../client', import.meta.url))
  const sources = readdirSync(client, { recursive: true, encoding: 'utf8' })
    .filter((file) => /\.tsx?$/.test(file) && !file.includes('.test.'))
    .map((file) => readFileSync(`${client}/${file}`, 'utf8'))
  const refreshed = sources.flatMap((source) =>
    [...source.matchAll(refreshLists)].flatMap(([, list = '']) => namesIn(list)),
  )
  const elsewhere = new Set(sources.flatMap((source) => namesIn(source.replace(refreshLists, ''))))
  expect(refreshed.length).toBeGreaterThan(100)
  expect(refreshed.filter((name) => !elsewhere.has(name))).toEqual([])
})
