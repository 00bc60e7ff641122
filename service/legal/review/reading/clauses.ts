import { groupBy } from '#domain/groups.ts'
import type { ReviewClauseType } from '#domain/legal/review/catalogues.ts'
import { countOf } from '#domain/numerals.ts'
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
const numberings = [
  new RegExp(String.raw`^第\s*(${numeral}+|\d+)\s*条(?!\s*(?:第|所|约定|规定|中|的|之|和|、|款))`),
  new RegExp(String.raw`^(${numeral}+)\s*、`),
  /^(\d{1,2})\s*[.．、](?!\d)/,
]
/** Where a paragraph of its own begins inside a clause. */
const subNumber =
  /^(?:\d+(?:\.\d+)+|\d{1,2}\s*[.．、)）](?!\d)|[（(][一二三四五六七八九十\d]+[)）]|[①-⑳]|[一二三四五六七八九十]+、)/
/** "乙方（卖方）：" */
const label = /^[^，。；：:\n]{1,16}[:：]/
const chapter = new RegExp(String.raw`^第\s*(?:${numeral}+|\d+)\s*[章节编]`)
const pageNumber = /^(?:第\s*\d+\s*页.*|[-—–\s]*\d{1,3}[-—–\s]*|\d+\s*\/\s*\d+|page\s*\d+.*)$/i

/** A page's head and foot would otherwise stand in the middle of a clause. */
function linesOf(pages: readonly string[]): string[] {
  const all = pages.map((page) =>
    page
      .split('\n')
      .map((line) => line.trim())
      .filter(Boolean),
  )
  const edges = all.flatMap((lines) => [...new Set([lines[0], lines.at(-1)])])
  const repeated = new Set(
    [...groupBy(edges, (line) => line ?? '')].flatMap(([line, { length }]) =>
      length > 2 && length > pages.length / 2 ? [line] : [],
    ),
  )
  return all.flat().filter((line) => !pageNumber.test(line) && !repeated.has(line))
}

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

const isLatin = (character = '') => /[\w,.;:)]/.test(character)

/** Lines that the paper's width has broken go on in one paragraph; a short one has ended by itself. */
function paragraphsOf(lines: readonly string[], widest: number): string[] {
  const paragraphs: string[][] = []
  let before = ''
  for (const line of lines) {
    const last = paragraphs.at(-1)
    const hasEnded = before.length < widest * 0.75 || '。；;：:'.includes(before.at(-1) ?? '')
    if (last === undefined || hasEnded || subNumber.test(line) || label.test(line)) paragraphs.push([line])
    else last.push(isLatin(before.at(-1)) && isLatin(line[0]) ? ` ${line}` : line)
    before = line
  }
  return paragraphs.map((parts) => parts.join(''))
}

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
  const widest = lines.reduce((most, { length }) => Math.max(most, length), 0)
  const ways = [...numberings.map((numbering) => headingsIn(lines, numbering)), titlesIn(lines)]
  const headings = ways.find(({ length }) => length > 2)
  if (!headings) {
    const pieces = paragraphsOf(lines, widest).flatMap((text) => [...piecesOf(text)])
    return pieces.map((text) => ({ place: null, text, type: clauseTypeOf(text) }))
  }
  const starts: Heading[] = [{ index: 0, place: null, length: 0 }, ...headings]
  return starts.flatMap(({ index, place, length }, position) => {
    const [first = '', ...others] = paragraphsOf(lines.slice(index, starts[position + 1]?.index), widest)
    const text = [first.slice(length), ...others].join('\n').trim()
    const isNamed = length === first.length
    const type = place ? clauseTypeOf(isNamed ? `${place}\n${text}` : text) : 'other'
    return text ? [...piecesOf(text)].map((piece) => ({ place, text: piece, type })) : []
  })
}
