import { groupBy } from '#domain/groups.ts'

const pageNumber = /^(?:第\s*\d+\s*页.*|[-—–\s]*\d{1,3}[-—–\s]*|\d+\s*\/\s*\d+|page\s*\d+.*)$/i

/** A page's head and foot would otherwise stand in the middle of a clause. */
export function linesOf(pages: readonly string[]): string[] {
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

const numeral = '[一二三四五六七八九十百零〇]'
/** "第九条", but not where a sentence only speaks of it. */
export const clauseNumber = new RegExp(
  String.raw`^第\s*(${numeral}+|\d+)\s*条(?!\s*(?:第|所|约定|规定|中|的|之|和|、|款))`,
)
/** Where a paragraph of its own begins inside a clause. */
const subNumber =
  /^(?:\d+(?:\.\d+)+(?![\d%‰元万])|\d{1,2}\s*[.．、)）](?!\d)|[（(][一二三四五六七八九十\d]+[)）]|[①-⑳]|[一二三四五六七八九十]+、)/
/** "乙方（卖方）：", but not "方式支付：", which ends a sentence's first half. */
const label =
  /^(?![^:：]*(?:支付|付款|如下|下列|约定|规定|执行|包括)[:：])(?:[^，。；：:（(]{1,8}|[\w .&-]{1,20})(?:[（(][^）)]{1,16}[)）])?\s*[:：]/

/** Figures and Latin letters are half as wide. */
export const widthOf = (line: string): number => line.length - (line.match(/[ -~]/g)?.length ?? 0) / 2

/** Two Latin words need a blank between them; a figure that is broken in two doesn't. */
const isApart = (before = '', next = ''): boolean =>
  /[\w,.;:)%]/.test(before) && /[\w(]/.test(next) && !(/[\d,.]/.test(before) && /\d/.test(next))

/** No paper is narrower, not even in two columns, or wider. */
const [narrowest, widest] = [16, 64]
/** A sentence does, and so does a line with several fields, such as both parties. */
const hasEnd = (line: string): boolean =>
  /[。；;]$|^[^，。]*[：:][^，。]*公司$|(?<![（(][^）)]{0,20})[：:]$|\t|(?<!^第.{1,6}条) {2}|[:：].*\s[^\s，。；]{1,12}[:：]/.test(
    line,
  )

/** From which width on a line goes on in the next one; never where each paragraph has one line, as in Word. */
export function fullWidthOf(lines: readonly string[]): number {
  const most = lines.reduce((width, line) => Math.max(width, widthOf(line)), 0)
  const full = Math.max(narrowest, most * 0.88)
  const isBroken = most <= widest && lines.some((line) => widthOf(line) >= full && !hasEnd(line))
  return isBroken ? full : Number.POSITIVE_INFINITY
}

/** Lines that the paper's width has broken go on in one paragraph; a short one has ended by itself. */
export function paragraphsOf(lines: readonly string[], fullWidth: number): string[] {
  const paragraphs: string[][] = []
  let before = ''
  for (const line of lines) {
    const last = paragraphs.at(-1)
    // A figure is never broken, so it may have left some room.
    const [figure = ''] = /^[\d,.]+/.exec(line) ?? []
    const goesOn = widthOf(before + figure) >= fullWidth && !hasEnd(before)
    const isOwn = [clauseNumber, subNumber, label].some((sign) => sign.test(line)) || /\t/.test(before + line)
    if (last === undefined || !goesOn || isOwn) paragraphs.push([line])
    else last.push(isApart(before.at(-1), line[0]) ? ` ${line}` : line)
    before = line
  }
  return paragraphs.map((parts) => parts.join(''))
}

/** A whole contract, each of its paragraphs in one line. */
export function textOf(pages: readonly string[]): string {
  const lines = linesOf(pages)
  return paragraphsOf(lines, fullWidthOf(lines)).join('\n')
}
