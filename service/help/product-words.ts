import { inKnownWords, tellingPairs } from '#domain/legal/questions/everyday-words.ts'
import { vocabulary } from '#domain/legal/questions/vocabulary.ts'
import { beginningOf } from '#domain/text.ts'
import { inSimplified } from '../agent/index.ts'
import { helpPages } from './pages.ts'

const longestExcerpt = 200

let pairsKept: ReadonlySet<string> | undefined
function productPairs(): ReadonlySet<string> {
  if (pairsKept) return pairsKept
  const texts = helpPages().flatMap(({ title, description, keywords, text }) => [title, description, ...keywords, text])
  // Examples have sums, which may be parts of somebody's telephone number.
  pairsKept = new Set([...tellingPairs([vocabulary, ...texts].join('\n'))].filter((pair) => !/\d{3}/.test(pair)))
  return pairsKept
}

/**
 * What operators may read of words that somebody has typed. No list has everybody's name, so only words stay that the
 * product came with, in its help pages and its vocabulary. What operators publish doesn't count: whoever published a list
 * of names could read them here.
 */
export function inProductWords(text: string): string {
  const pairs = productPairs()
  return beginningOf(
    inKnownWords(inSimplified(text), (pair) => pairs.has(pair)),
    longestExcerpt,
  )
}
