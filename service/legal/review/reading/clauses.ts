import type { ReviewClauseType } from '#domain/legal/review/catalogues.ts'
import { countOf } from '#domain/numerals.ts'
import { clauseNumber, fullWidthOf, linesOf, paragraphsOf } from '../../reading/paragraphs.ts'
import { clauseTypeOf, clauseTypesIn } from './signs.ts'

export interface Clause {
  /** "第九条", or the heading of a clause without a number; what stands before the first one has none. */
  place: string | null
  type: ReviewClauseType
  /** In paragraphs, as they stand in the file, without that number. */
  text: string
}

const numeral = '[一二三四五六七八九十百零〇]'
/** How contracts number what they agree, the usual way first. What goes on like the last one only speaks of a clause. */
const numberings = [clauseNumber, new RegExp(String.raw`^(${numeral}+)\s*、`), /^(\d{1,2})\s*[.．、](?!\d)/]
const chapter = new RegExp(String.raw`^第\s*(?:${numeral}+|\d+)\s*[章节编]`)

interface Heading {
  index: number
  place: string | null
  /** As many signs of the line belong to it. */
  length: number
}

/** In order, so that "第九条" at the start of a line that goes on from the last one doesn't begin a clause. */
function headingsIn(lines: readonly string[], numbering: RegExp): Heading[] {
  const headings: Heading[] = []
  let last = 0
  for (const [index, line] of lines.entries()) {
    const [place = '', written = ''] = numbering.exec(line) ?? []
    const number = written ? countOf(written) : 0
    if (number <= last || number > last + 3) continue
    headings.push({ index, place: place.replace(/[\s.．、]/g, ''), length: place.length })
    last = number
  }
  return headings
}

/** Numbers that a word processor counts by itself aren't in the text, but a short line that names a subject still is. */
const titlesIn = (lines: readonly string[]): Heading[] =>
  lines.flatMap((line, index) => {
    const isTitle = line.length < 15 && !/[\p{P}_]|合同$|协议书?$/u.test(line) && clauseTypesIn(line).length > 0
    return isTitle ? [{ index, place: line, length: line.length }] : []
  })

const longestClause = 6000
/** A clause without end is read in pieces. */
function* piecesOf(text: string): Generator<string> {
  let rest = text
  while (rest.length > longestClause) {
    const end = Math.max(rest.lastIndexOf('。', longestClause), rest.lastIndexOf('\n', longestClause))
    const cut = end > longestClause / 2 ? end + 1 : longestClause
    yield rest.slice(0, cut)
    rest = rest.slice(cut)
  }
  yield rest
}

/** A contract's text, clause by clause; one that isn't parted comes paragraph by paragraph. */
export function clausesOf(pages: readonly string[]): Clause[] {
  const lines = linesOf(pages).filter((line) => !chapter.test(line))
  const fullWidth = fullWidthOf(lines)
  const ways = [...numberings.map((numbering) => headingsIn(lines, numbering)), titlesIn(lines)]
  const headings = ways.find(({ length }) => length > 2)
  if (!headings) {
    const pieces = paragraphsOf(lines, fullWidth).flatMap((text) => [...piecesOf(text)])
    return pieces.map((text) => ({ place: null, text, type: clauseTypeOf(text) }))
  }
  const starts: Heading[] = [{ index: 0, place: null, length: 0 }, ...headings]
  return starts.flatMap(({ index, place, length }, position) => {
    const [first = '', ...others] = paragraphsOf(lines.slice(index, starts[position + 1]?.index), fullWidth)
    const text = [first.slice(length), ...others].join('\n').trim()
    const isNamed = length === first.length
    const type = place ? clauseTypeOf(isNamed ? `${place}\n${text}` : text) : 'other'
    return text ? [...piecesOf(text)].map((piece) => ({ place, text: piece, type })) : []
  })
}
