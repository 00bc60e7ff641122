/*
 * Reads the imports of client, domain and service as text and fails when folders depend on each
 * other in ways the walls forbid. importsIn turns a room into pairs of paths, which the tests
 * filter down to the forbidden ones. The ring test instead hands the pairs to ringIn, folder by
 * folder, and throws a message that spells out the imports of each ring.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { dirname, join, relative } from 'node:path'
import { fileURLToPath } from 'node:url'
import { expect, it } from 'vitest'
import { groupBy } from '#domain/groups.ts'

const house = fileURLToPath(new URL('..', import.meta.url))

interface Import {
  from: string
  to: string
}

/** Who uses what inside a room, by paths that begin in it. */
function importsIn(room: 'client' | 'domain' | 'service'): Import[] {
  const start = join(house, room)
  const importsOf = (file: string): Import[] => {
    const from = join(start, file)
    const named = readFileSync(from, 'utf8').matchAll(/(?:from|import)\s*\(?\s*'([^']+)'/g)
    return [...named].flatMap(([, name = '']) => {
      // In client, '#client/ui/a.ts' loses its first 8 characters, which leaves ui/a.ts, the same
      // form as from.
      if (name.startsWith(`#${room}/`)) return [{ from: file, to: name.slice(room.length + 2) }]
      // './b.ts' in ui/a.ts becomes ui/b.ts. Packages and other rooms yield nothing.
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
    // ui is 0, core 1, shell 2, a room of screens 3 and app 4. So core importing shell fails (2 >
    // 1), while two rooms of screens are equal and pass here.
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
  // A first part that ends in .ts is a file directly in service, which belongs to no area.
  return areas[0] !== areas[1] && areas.every((area) => !/^(core|testing)$|\.ts$/.test(area))
})

it("lets an area of the service use another one only through that area's index and tables", () => {
  expect(betweenAreas.filter(({ to }) => !/^[^/]+\/(index|tables)\.ts$/.test(to))).toEqual([])
})

/** The shortest way on which imports lead from one inner folder of `above` over others back to it. */
function ringIn(above: string, imports: readonly Import[]): Import[] | undefined {
  const inner = (path: string): string => path.slice(above.length + 1).split('/')[0] ?? ''
  const isInside = (path: string) => path.startsWith(`${above}/`) && path.slice(above.length + 1).includes('/')
  const between = imports.filter(({ from, to }) => isInside(from) && isInside(to) && inner(from) !== inner(to))
  const usesOf = groupBy(between, ({ from }) => inner(from))
  const rings = [...usesOf].flatMap(([start, uses]) => {
    const reached = new Set<string>()
    const ways = uses.map((use) => [use])
    // The loop also visits the ways pushed while it runs, so shorter ones come first and the first
    // to end at start is the shortest from there. Each folder is extended only once, which ends
    // the search even when a ring doesn't pass through start.
    for (const way of ways) {
      const end = inner(way.at(-1)?.to ?? '')
      if (end === start) return [way]
      if (!reached.has(end)) ways.push(...(usesOf.get(end) ?? []).map((use) => [...way, use]))
      reached.add(end)
    }
    return []
  })
  return rings.sort((one, other) => one.length - other.length)[0]
}

it.each(['domain', 'service', 'client'] as const)('lets no folders inside %s import each other in a ring', (room) => {
  const imports = importsIn(room).map(({ from, to }) => ({ from: join(room, from), to: join(room, to) }))
  const below = readdirSync(join(house, room), { recursive: true, encoding: 'utf8' }).map((path) => join(room, path))
  // A path without a dot counts as a folder. The room is added because readdirSync lists only what
  // lies inside it.
  const rings = [room, ...below.filter((path) => !path.includes('.'))].flatMap((folder) => {
    const ring = ringIn(folder, imports)
    if (!ring) return []
    const uses = ring.map(({ from, to }) => `\n  ${from} imports ${to}`)
    return `Folders inside ${folder}/ import each other in a ring. Move what they share into a folder that imports none of them:${uses.join('')}`
  })
  if (rings.length > 0) throw new Error(rings.join('\n'))
})
