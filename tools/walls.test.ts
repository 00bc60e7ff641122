import { readdirSync, readFileSync } from 'node:fs'
import { dirname, join, relative } from 'node:path'
import { fileURLToPath } from 'node:url'
import { expect, it } from 'vitest'

const client = fileURLToPath(new URL('../client', import.meta.url))
/** From the inside out: a folder may use what stands before it. Whatever isn't named here is a room of screens. */
const inner = ['ui', 'core', 'shell']
const outermost = 'app'

const folders = readdirSync(client, { withFileTypes: true })
  .filter((entry) => entry.isDirectory())
  .map(({ name }) => name)
const levelOf = (folder: string): number =>
  folder === outermost ? inner.length + 1 : inner.includes(folder) ? inner.indexOf(folder) : inner.length

interface Import {
  from: string
  to: string
}

function importsOf(file: string): Import[] {
  const from = join(client, file)
  const named = readFileSync(from, 'utf8').matchAll(/(?:from|import)\s*\(?\s*'([^']+)'/g)
  return [...named].flatMap(([, name = '']) => {
    if (name.startsWith('#client/')) return [{ from: file, to: name.slice('#client/'.length) }]
    return name.startsWith('.') ? [{ from: file, to: relative(client, join(dirname(from), name)) }] : []
  })
}

const imports = readdirSync(client, { recursive: true, encoding: 'utf8' })
  .filter((file) => /\.tsx?$/.test(file) && !file.includes('.test.'))
  .flatMap(importsOf)

const folderOf = (path: string): string => path.split('/')[0] ?? ''
const areaOf = (path: string): string => path.split('/').slice(0, 2).join('/')

it('lets no folder of the client use one further out', () => {
  const outward = imports.filter(
    ({ from, to }) => folders.includes(folderOf(to)) && levelOf(folderOf(to)) > levelOf(folderOf(from)),
  )
  expect(outward).toEqual([])
})

it("lets an area use another one only through that area's index", () => {
  const through = imports.filter(
    ({ from, to }) =>
      [from, to].every((path) => path.startsWith('features/')) &&
      areaOf(from) !== areaOf(to) &&
      !/\/index\.tsx?$/.test(to),
  )
  expect(through).toEqual([])
})
