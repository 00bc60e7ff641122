/*
 * Searches client and domain sources for patterns of code that counts open work by itself, and
 * fails with the names of the files. The list comes from git, so a new file is searched only once
 * it is in the index.
 */
import { execFileSync } from 'node:child_process'
import { readFileSync } from 'node:fs'
import { expect, it } from 'vitest'

const sources = execFileSync('git', ['ls-files', 'client/**/*.ts*', 'domain/**/*.ts'], { encoding: 'utf8' })
  .split('\n')
  .filter((file) => file && file !== 'domain/counts.ts' && !/\.test\./.test(file))

/** What a page would write that counts open work by itself. */
const ownCounts = [
  /draft \+ [\w.]*pending_review/,
  /journal_entries\??\.pending\b/,
  /vouchers\.pending\b/,
  /\.unmatched_count\b/,
  /=> !done\)\.length/,
]

it('counts open work in one place, so that no page has a figure of its own for the same word', () => {
  const found = sources.filter((file) => {
    const text = readFileSync(file, 'utf8')
    return ownCounts.some((pattern) => pattern.test(text))
  })
  expect(found).toEqual([])
})
