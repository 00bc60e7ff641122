/*
 * Compares the names of cached answers that the client refreshes with those it mentions elsewhere
 * and with the families in the service. Nothing of the client runs: patterns search its sources,
 * so the tests depend on how refresh lists are written.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { expect, it } from 'vitest'
import { families } from '#service/changes.ts'

/** What writes refresh: `refreshes: ['accounts']`, `bankFamilies = [ … ]`, `refresh([ … ])`. */
const refreshLists = /(?:\brefreshes(?::| =)|\w*[fF]amilies =|\brefresh\()\s*\[([^\]]*)\]/g
/**
 * Quoted text with a space in it is no name: `'accounts', 'two words'` gives only accounts.
 */
const namesIn = (text: string): string[] => [...text.matchAll(/'([^'\s]+)'/g)].map(([, name = '']) => name)

const client = fileURLToPath(new URL('../client', import.meta.url))
const sources = readdirSync(client, { recursive: true, encoding: 'utf8' })
  .filter((file) => /\.tsx?$/.test(file) && !file.includes('.test.'))
  .map((file) => readFileSync(`${client}/${file}`, 'utf8'))
const refreshed = sources.flatMap((source) =>
  [...source.matchAll(refreshLists)].flatMap(([, list = '']) => namesIn(list)),
)

it('refreshes no cached answer that nothing reads, since a wrong name would leave old figures on the screen', () => {
  // The refresh lists are cut out first, or each name would be found in its own list.
  const elsewhere = new Set(sources.flatMap((source) => namesIn(source.replace(refreshLists, ''))))
  // Shows that the pattern still finds the lists; with none found, the next check would pass.
  expect(refreshed.length).toBeGreaterThan(100)
  expect(refreshed.filter((name) => !elsewhere.has(name))).toEqual([])
})

/** What is one person's own, or the platform's. */
const ofNoColleague =
  /^(admin-|agent-|chat-goal|contract-ingestion-|mfa|security-events|profile-|notification|announcements|public|landing|allowed-models|tax-policies|user-custom-tasks)/

it("tells colleagues of every answer that a write changes: its family stands in 'service/changes.ts'", () => {
  const untold = refreshed.filter((name) => !(name in families) && !ofNoColleague.test(name))
  expect([...new Set(untold)]).toEqual([])
  const read = new Set(sources.flatMap(namesIn))
  expect(Object.keys(families).filter((name) => !read.has(name))).toEqual([])
})
