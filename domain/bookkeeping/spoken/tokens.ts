/*
 * Cuts a text into known words, using names from the books and the table of usual words. It first
 * covers the text without gaps, then joins strange signs into whole unknown words, and drops
 * blanks last. The tokens can then be split into clauses or searched for what money was for.
 */
import { table, type Word } from './words.ts'

/** What a text calls by names from the books. */
export type Names = ReadonlyMap<string, Word>

export interface Token extends Omit<Word, 'kind'> {
  kind: Word['kind'] | 'unknown' | 'blank' | 'end'
  text: string
  start: number
}
export const endOf = ({ start, text }: Token): number => start + text.length

const longest = Math.max(...[...table.keys()].map((word) => word.length))

function tokenAt(text: string, start: number, names: Names): Token {
  // Names from the books win over usual words; among them the first that fits is taken, not the
  // longest.
  for (const [name, word] of names) if (text.startsWith(name, start)) return { ...word, text: name, start }
  // Longer words are tried first, so 银行手续费 is one purpose and not a bank followed by a fee.
  for (let length = longest; length > 0; length--) {
    const part = text.slice(start, start + length)
    const word = table.get(part)
    if (word) return { ...word, text: part, start }
  }
  const sign = text.charAt(start)
  const kind = /[\p{L}\p{N}%$€£¥]/u.test(sign) ? 'unknown' : /[,。;、!\n]/.test(sign) ? 'end' : 'blank'
  return { kind, text: sign, start }
}

/** A single sign in the middle of a strange word belongs to it: 中和商贸. */
const isInside = ({ kind, text }: Token): boolean =>
  kind === 'unknown' || (text.length === 1 && !['blank', 'end'].includes(kind) && !/[付收给的买]/.test(text))

/** The longest words that are known, and what stands between them. */
export function tokensIn(text: string, names: Names = new Map()): Token[] {
  const found: Token[] = []
  // Each token begins where the last one ended. A name must not be empty, or the loop would stay
  // in place.
  for (let start = 0; start < text.length; start = endOf(found.at(-1) as Token)) {
    found.push(tokenAt(text, start, names))
  }
  const tokens: Token[] = []
  for (const [place, token] of found.entries()) {
    const before = tokens.at(-1)
    // In 中和商贸, 和 is a known filler, but it stands after an unknown sign and before another, so all
    // four signs become one token.
    const goesOn = token.kind === 'unknown' || (isInside(token) && found[place + 1]?.kind === 'unknown')
    if (before?.kind === 'unknown' && goesOn) before.text += token.text
    else tokens.push({ ...token })
  }
  // Blanks go only now, because until here they keep two strange words apart.
  return tokens.filter(({ kind }) => kind !== 'blank')
}

/** By which words a text tells what money was for. */
export const businessesIn = (text: string): string[] =>
  tokensIn(text).flatMap(({ purpose, text: word }) => (purpose ? word : []))

export const isOf = (token: Token | undefined, ...kinds: readonly Token['kind'][]): boolean =>
  token !== undefined && kinds.includes(token.kind)

/**
 * A text that ends with a full stop leaves an empty last clause, and no tokens give one empty
 * clause.
 */
export const clausesIn = (tokens: readonly Token[]): Token[][] => {
  const clauses: Token[][] = [[]]
  for (const token of tokens) {
    if (token.kind === 'end') clauses.push([])
    else clauses.at(-1)?.push(token)
  }
  return clauses
}
