/*
 * Builds the service and checks what bundling can break: paths resolved against import.meta.url,
 * and source maps that lead back to the source lines.
 */
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { SourceMap } from 'node:module'
import { join } from 'node:path'
import { expect, it } from 'vitest'
import { buildService } from './build.mjs'
import { root } from './setup.mjs'

it('builds a service that finds what it reads by path, and whose errors name the lines of its sources', async () => {
  await buildService()
  const folder = join(root, '.build/service')
  const textOf = (file: string) => readFileSync(join(folder, file), 'utf8')
  const pieces = readdirSync(folder).filter((file) => file.endsWith('.js'))
  // In the bundle these paths count from the built folder, which is why they are joined to it
  // below.
  const places = pieces.flatMap((file) =>
    [...textOf(file).matchAll(/new URL\("([^"]+)", import\.meta\.url\)/g)].map(([, path = '']) => path),
  )
  expect(places).toContain('../../service/worker.ts')
  expect(places.filter((path) => !existsSync(join(folder, path)))).toEqual([])

  const words = 'Zelmora is ready'
  const lineWith = (text: string) => text.split('\n').findIndex((line) => line.includes(words))
  const sources = new SourceMap(JSON.parse(textOf('main.js.map')))
  // Both line numbers count from zero, as findIndex and findEntry do, so they compare without a
  // shift.
  expect(sources.findEntry(lineWith(textOf('main.js')), 10)).toMatchObject({
    originalSource: '../../service/main.ts',
    originalLine: lineWith(readFileSync(join(root, 'service/main.ts'), 'utf8')),
  })
})
