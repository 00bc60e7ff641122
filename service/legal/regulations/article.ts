import { createHash } from 'node:crypto'
import { storable } from '#domain/text.ts'

export interface Article {
  title: string
  /** Its paragraphs. */
  lines: string[]
}

/** What differs at each visit though nothing has changed. */
const changing =
  /(?:今天是|当前(?:日期|时间)\s*[：:]?)[^\n]{0,30}|(?:浏览|阅读|点击|访问)(?:次数|量|数)?\s*[：:]?\s*[\d,]+\s*次?|第\s*[\d,]+\s*位(?:访问者|访客)/g
const tools = /^[【[（(]?\s*(?:打印|关闭|字体|字号|分享|收藏|返回顶部|扫一扫)/

/** First of all: patterns that look past gaps try each place of a long one anew, for minutes. */
const withoutGaps = (text: string): string => text.replace(/\s+/gu, ' ').trim()

const linesIn = (text: string): string[] =>
  text
    .split('\n')
    .map((line) => withoutGaps(withoutGaps(line).replace(changing, '')))
    .filter((line) => line && !(tools.test(line) && line.length < 30))

const shortest = 40
const longestTitle = 200

/** Site names follow a title in many ways. */
const withoutSite = (title: string): string => (withoutGaps(title).split(/\s*[_|]\s*|\s+[-–—]+\s+/)[0] ?? title).trim()

/** Loaded by the first page: a service that reads none starts faster without. */
const documentOf = async (html: string) => (await import('linkedom')).parseHTML(html).document

/** Far more than any article has; each takes memory and time many times its own length. */
const most = { '<': 30_000, '&': 100_000 }

const isTooMuch = (html: string): boolean =>
  Object.entries(most).some(([sign, times]) => {
    let found = 0
    for (let place = html.indexOf(sign); place >= 0; place = html.indexOf(sign, place + 1))
      if (++found > times) return true
    return false
  })

/** Far deeper than any article stands. What looks for one climbs from each element, so depth costs time many times over. */
const deepest = 100

function isTooDeep({ children }: Awaited<ReturnType<typeof documentOf>>): boolean {
  let level = [...children]
  for (let depth = 0; depth < deepest && level.length > 0; depth++) level = level.flatMap((one) => [...one.children])
  return level.length > 0
}

/** The text of a page without menu, footer and counters; undefined where there is none. */
export async function articleIn(page: string): Promise<Article | undefined> {
  const text = storable(page)
  if (isTooMuch(text)) return undefined
  const isMarkup = /<(?:html|body|div|p)\b/i.test(text)
  // What breaks the reader, such as a tag as long as a book, has no article either.
  const found = isMarkup
    ? await readMarkup(text).catch(() => undefined)
    : { title: text.trim().split('\n')[0] ?? '', lines: linesIn(text) }
  const isText = found && found.lines.join('').length >= shortest
  return isText ? { ...found, title: (found.title || (found.lines[0] ?? '')).slice(0, longestTitle) } : undefined
}

async function readMarkup(html: string): Promise<Article | undefined> {
  const { Readability } = await import('@mozilla/readability')
  const document = await documentOf(html)
  if (isTooDeep(document)) return undefined
  const page = document as ConstructorParameters<typeof Readability>[0]
  const article = new Readability(page, { charThreshold: shortest }).parse()
  if (!article?.content) return undefined
  // A paragraph's end is only markup, and lines are what is compared.
  const apart = article.content.replace(/<br\b[^>]*>|<\/(?:p|div|h[1-6]|li|tr|section)>/gi, '\n$&')
  const { textContent } = (await documentOf(`<!doctype html><html><body>${apart}</body></html>`)).body
  return { title: withoutSite(article.title ?? ''), lines: linesIn(textContent ?? '') }
}

const mostArticles = 20
const shortestHeadline = 8

/** The newest articles that a page lists, on its own host. */
export async function articlesListedIn(html: string, page: string): Promise<string[]> {
  if (isTooMuch(html)) return []
  const here = new URL(page)
  const links = [...(await documentOf(html)).querySelectorAll('a[href]')].flatMap((link) => {
    const href = link.getAttribute('href') ?? ''
    const headline = (link.getAttribute('title') || link.textContent || '').trim()
    if (headline.length < shortestHeadline || !URL.canParse(href, page)) return []
    const url = new URL(href, page)
    url.hash = ''
    const isArticle = /\.s?html?$/i.test(url.pathname) || /\d{5,}/.test(url.pathname + url.search)
    return isArticle && url.host === here.host && url.href !== here.href ? [url.href] : []
  })
  return [...new Set(links)].slice(0, mostArticles)
}

export const hashOfLines = (lines: readonly string[]): string =>
  createHash('sha256').update(lines.join('\n')).digest('hex')
