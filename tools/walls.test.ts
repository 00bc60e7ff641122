import { readdirSync, readFileSync } from 'node:fs'
import { dirname, join, relative } from 'node:path'
import { fileURLToPath } from 'node:url'
import { expect, it } from 'vitest'

const house = fileURLToPath(new URL('..', import.meta.url))

interface Import {
  from: string
  to: string
}

/** Who uses what inside a room, by paths that begin in it. */
function importsIn(room: 'client' | 'service'): Import[] {
  const start = join(house, room)
  const importsOf = (file: string): Import[] => {
    const from = join(start, file)
    const named = readFileSync(from, 'utf8').matchAll(/(?:from|import)\s*\(?\s*'([^']+)'/g)
    return [...named].flatMap(([, name = '']) => {
      if (name.startsWith(`#${room}/`)) return [{ from: file, to: name.slice(room.length + 2) }]
      return name.startsWith('.') ? [{ from: file, to: relative(start, join(dirname(from), name)) }] : []
    })
  }
  return readdirSync(start, { recursive: true, encoding: 'utf8' })
    .filter((file) => /\.tsx?$/.test(file) && !file.includes('.test.'))
    .flatMap(importsOf)
}

const folderOf = (path: string): string => path.split('/')[0] ?? ''

it('lets no folder of the client use one further out', () => {
  /** From the inside out: a folder may use what stands before it. Whatever isn't named here is a room of screens. */
  const inner = ['ui', 'core', 'shell']
  const levelOf = (path: string): number => {
    const folder = folderOf(path)
    if (folder === 'app') return inner.length + 1
    return inner.includes(folder) ? inner.indexOf(folder) : inner.length
  }
  expect(importsIn('client').filter(({ from, to }) => levelOf(to) > levelOf(from))).toEqual([])
})

it("lets an area of the client use another one only through that area's index", () => {
  const areaOf = (path: string): string => path.split('/').slice(0, 2).join('/')
  const through = importsIn('client').filter(
    ({ from, to }) =>
      [from, to].every((path) => path.startsWith('features/')) &&
      areaOf(from) !== areaOf(to) &&
      !/\/index\.tsx?$/.test(to),
  )
  expect(through).toEqual([])
})

/** Between two areas of the service; `core` is for all, and what stands outside the areas puts them together. */
const betweenAreas = importsIn('service').filter(({ from, to }) => {
  const areas = [from, to].map(folderOf)
  return areas[0] !== areas[1] && areas.every((area) => !/^(core|testing)$|\.ts$/.test(area))
})

it("lets an area of the service use another one only through that area's index and tables", () => {
  expect(betweenAreas.filter(({ to }) => !/^[^/]+\/(index|tables)\.ts$/.test(to))).toEqual([])
})

it('lets no areas of the service use each other in a ring', () => {
  const usedBy = (area: string) =>
    betweenAreas.filter(({ from }) => folderOf(from) === area).map(({ to }) => folderOf(to))
  const ringFrom = (area: string, way: string[]): string[] | undefined => {
    if (way.includes(area)) return [...way.slice(way.indexOf(area)), area]
    for (const other of new Set(usedBy(area))) {
      const ring = ringFrom(other, [...way, area])
      if (ring) return ring
    }
    return undefined
  }
  const areas = new Set(betweenAreas.map(({ from }) => folderOf(from)))
  expect([...areas].map((area) => ringFrom(area, [])).find(Boolean)).toBeUndefined()
})
