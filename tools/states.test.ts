/*
 * Searches the tracked sources of client and domain for state words that get a tone on the spot,
 * and fails with the file and word of each.
 */
import { execFileSync } from 'node:child_process'
import { readFileSync } from 'node:fs'
import { expect, it } from 'vitest'
import { isStateWord } from '#domain/states.ts'

const sources = execFileSync('git', ['ls-files', 'client/**/*.ts*', 'domain/**/*.ts'], { encoding: 'utf8' })
  .split('\n')
  .filter((file) => file && !/\.test\.|\/site\/|gallery/.test(file))

/** A badge or a record with a tone of its own beside a word. */
const tonedWords = [/<ToneBadge tone=[^>]*>\s*([^\s<{]+)\s*</g, /label: '([^']+)',\s*tone: /g]

it('gives no state a colour of its own: its word has one everywhere', () => {
  const found = sources.flatMap((file) => {
    const text = readFileSync(file, 'utf8')
    // Each pattern's only group holds the word: label: 'Paid', tone: … yields Paid.
    const words = tonedWords.flatMap((pattern) => Array.from(text.matchAll(pattern), ([, word = '']) => word))
    return words.filter(isStateWord).map((word) => `${file}: ${word}`)
  })
  expect(found).toEqual([])
})
