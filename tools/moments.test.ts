import { readdirSync, readFileSync } from 'node:fs'
import { expect, it } from 'vitest'

const client = new URL('../client/', import.meta.url)

/** Each writes a day or a time in a form of its own; counts go through `formatCount`. */
const otherWays = /\.toLocale(Date|Time)?String\(|DateTimeFormat|formatDateValue/

it('lets only `Moment` write days and times', () => {
  const sources = readdirSync(client, { recursive: true, encoding: 'utf8' }).filter(
    (file) => /\.tsx?$/.test(file) && !file.includes('.test.') && file !== 'ui/moment.tsx',
  )
  const offenders = sources.filter((file) => otherWays.test(readFileSync(new URL(file, client), 'utf8')))
  expect(offenders, 'take `Moment` or `momentText` from client/ui/moment.tsx').toEqual([])
})
