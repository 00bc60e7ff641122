/*
 * Turns a folder of Markdown texts into the pages of the help centre and a virtual module with the
 * search index. Each text is read into a page, the pages are grouped for navigation, and the
 * result is filled into a template. The development server draws them anew at each request that
 * reaches it, while a build emits them as files; both take the same path, so they show the same.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { lexer, parser } from 'marked'
import type { Plugin } from 'vite'
import { type HelpText, helpTextIn } from '#domain/help.ts'
import { longestHelpSearch, publishedPlaces } from '#domain/site/help-centre.ts'
import { siteRegistry } from '#domain/sites.ts'

const folder = join(import.meta.dirname, '../assets/help')
/**
 * Importers use this id. Once resolved it bears a leading null character, the convention by which
 * other plugins leave a virtual module alone.
 */
const moduleId = 'virtual:help-documents'

/** The guides have groups of their own. */
const sections = {
  quickstart: '入门',
  features: '功能说明',
  compliance: '财税知识',
  reference: '参考',
  legal: '协议与政策',
}

interface HelpPage extends Omit<HelpText, 'text'> {
  headings: string[]
  body: string
  html: string
}

function readPage(file: string): HelpPage {
  const { text, ...page } = helpTextIn(file, readFileSync(join(folder, file), 'utf8'))
  const tokens = lexer(text)
  const headings = tokens.flatMap((token) => (token.type === 'heading' ? [token.text as string] : []))
  const html = parser(tokens)
  // `body` is the rendered text without its tags: `<h1>A</h1>`, a line break and `<p>B</p>` become
  // A, an empty line and B.
  return {
    ...page,
    headings,
    body: html
      .replace(/<[^>]+>/g, '')
      .replace(/\n+/g, '\n\n')
      .trim(),
    html,
  }
}

/**
 * Index pages come first, the others by name. Groups made from folders keep this order, and so
 * does the link to the next page.
 */
const readPages = () =>
  readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .filter((file) => file.endsWith('.md'))
    .sort((a, b) => Number(b.endsWith('index.md')) - Number(a.endsWith('index.md')) || a.localeCompare(b))
    .map(readPage)

/**
 * This page has two uses: its headings and lists arrange the guides, and at its address the start
 * page is shown in place of its own text.
 */
const contents = '/guides/index.html'
const questions = '/reference/faq.html'

interface Group {
  title: string
  pages: HelpPage[]
}

/** The guides by the work that people do, as their contents page arranges them; the other folders as they are. */
function groupsOf(pages: HelpPage[]): Group[] {
  const guides = pages.find(({ path }) => path === contents)?.html ?? ''
  // Each h2 of the contents page needs its list directly behind it; otherwise the match for the
  // title stretches on to the next heading that has one. A link to a page that isn't there is
  // dropped.
  const byWork = [...guides.matchAll(/<h2>(.+?)<\/h2>\s*<ul>(.+?)<\/ul>/gs)].map(([, title = '', links = '']) => ({
    title,
    pages: [...links.matchAll(/href="(.+?)"/g)].flatMap(([, path]) => pages.find((page) => page.path === path) ?? []),
  }))
  // The first section is split off so that the groups of guides can stand between it and the
  // others.
  const [first, ...rest] = Object.entries(sections).map(([folder, title]) => ({
    title,
    pages: pages.filter(({ path }) => path.startsWith(`/${folder}/`)),
  }))
  return [...(first ? [first] : []), ...byWork, ...rest]
}

/**
 * The current page is recognised by identity, so `current` has to come from the same reading of
 * the folder as `pages`.
 */
const links = (pages: HelpPage[], current?: HelpPage) =>
  `<ul>${pages
    .map((page) => `<li><a href="${page.path}"${page === current ? ' aria-current="page"' : ''}>${page.title}</a></li>`)
    .join('')}</ul>`

/** The service says there for which site the reader searches. */
const search = (label: string) =>
  `<form class="search" action="/api/public/help/search" role="search">
    <input type="hidden" name="site" value="main" />
    <input type="search" name="q" required maxlength="${longestHelpSearch}" placeholder="${label}" aria-label="${label}" />
    <button>搜索</button>
  </form>`

const often = [
  ['/quickstart/index.html', '快速开始'],
  ['/guides/new-voucher.html', '录入凭证'],
  ['/guides/bank-reconciliation.html', '银行对账'],
  ['/guides/close-period.html', '期末结账'],
  ['/reference/tax-deadlines.html', '申报期限'],
]

/** The first page: a search, then everything by subject. */
const startPage = (pages: HelpPage[]) => `<main class="start">
  <h1>有什么可以帮您？</h1>
  ${search('搜索功能、税种或问题')}
  <p class="often">常看：${often.map(([path, title]) => `<a href="${path}">${title}</a>`).join('')}</p>
  ${publishedPlaces.guides}
  <div class="subjects">${groupsOf(pages)
    .map(({ title, pages: group }) => `<section><h2>${title}</h2>${links(group)}</section>`)
    .join('')}</div>
  ${publishedPlaces.links}
</main>`

const searchPage = `<main class="start">
  <h1>搜索帮助</h1>
  ${search('搜索功能、税种或问题')}
  ${publishedPlaces.found}
</main>`

/**
 * Numbers the h2 headings in their order, as `article` does for its list of parts, so the third is
 * `part-3` in both places.
 */
const anchored = (html: string) => {
  let count = 0
  return html.replace(/<h2>/g, () => `<h2 id="part-${++count}">`)
}

function article(page: HelpPage, pages: HelpPage[]): string {
  const groups = groupsOf(pages)
  // A guide that the contents page doesn't list belongs to no group, so no group stands open and
  // no next page is offered. The last page of a group has no next one either.
  const own = groups.find((group) => group.pages.includes(page))
  const next = own?.pages[own.pages.indexOf(page) + 1]
  const parts = [...page.html.matchAll(/<h2>(.+?)<\/h2>/g)].map(([, title]) => title)
  const navigation = groups
    .map(
      (group) =>
        `<details${group === own ? ' open' : ''}><summary>${group.title}</summary>${links(group.pages, page)}</details>`,
    )
    .join('')
  const inside = parts.map((title, index) => `<li><a href="#part-${index + 1}">${title}</a></li>`).join('')
  return `<div class="frame">
  <nav aria-label="帮助目录">${navigation}</nav>
  <main>
    <article>
      ${anchored(page.html).replace('</h1>', `</h1><p class="lead">${page.description}</p>`)}
      ${page.path === questions ? publishedPlaces.faqs : ''}
    </article>
    ${next ? `<footer><a href="${next.path}">下一篇：${next.title} →</a></footer>` : ''}
  </main>
  ${parts.length > 1 ? `<aside><h2>本页内容</h2><ul>${inside}</ul></aside>` : ''}
</div>`
}

interface Drawn {
  path: string
  title: string
  description: string
  /** In the page's head; the start page has a larger one. */
  search: string
  content: string
}

const drawnPages = (): Drawn[] => {
  const pages = readPages()
  const texts = pages.map((page) => {
    const isStart = page.path === contents
    const content = isStart ? startPage(pages) : article(page, pages)
    return { ...page, content, search: isStart ? '' : search('搜索帮助') }
  })
  const found = { path: '/search.html', title: '搜索帮助', description: '在帮助中心查找功能、税种或问题。' }
  // The search page has no text in the folder, so it is added here. Its head gets no search field
  // because its content has one.
  return [...texts, { ...found, content: searchPage, search: '' }]
}

function drawn({ title, description, search, content }: Drawn, app: string): string {
  // All places are filled in one pass and by a function, so neither braces nor dollar signs within
  // a page's content are taken for patterns. A name that isn't among the parts leaves nothing
  // behind.
  const parts: Record<string, string> = { title, description, search, content, app }
  return readFileSync(join(folder, 'page.html'), 'utf8').replace(
    /\{\{(\w+)\}\}/g,
    (_, name: string) => parts[name] ?? '',
  )
}

/** On a host of its own the help centre must name the application's. */
const appAddress = ({ VITE_PRODUCT_DOMAIN: productDomain = '', VITE_APP_HOST: appHost }: Record<string, string>) =>
  `${siteRegistry({ productDomain, appHost }).SiteHosts.app.origin}/`

/** Makes the help centre out of a folder of texts: plain pages, and the index that the search looks through. */
export function helpPages(): Plugin {
  // Holds only until Vite has resolved its configuration, which comes before it serves or emits
  // any page.
  let app = '/'
  return {
    name: 'help-pages',
    configResolved: ({ env }) => {
      app = appAddress(env)
    },
    resolveId: (id) => (id === moduleId ? `\0${moduleId}` : undefined),
    // The index leaves out `html`, since `body` has the same words without tags.
    load: (id) =>
      id === `\0${moduleId}`
        ? `export default ${JSON.stringify({ documents: readPages().map(({ html: _, ...document }) => document) })}`
        : undefined,
    configureServer(server) {
      server.middlewares.use((request, response, next) => {
        // The query is cut off first, so `/search.html?q=x` finds `/search.html`. Other requests
        // are passed on.
        const page = drawnPages().find(({ path }) => path === request.url?.split('?', 1)[0])
        if (!page) return next()
        response.setHeader('content-type', 'text/html; charset=utf-8')
        response.end(drawn(page, app))
      })
    },
    // Names of emitted files are relative to the output folder, so `/guides/index.html` loses its
    // leading slash.
    generateBundle() {
      for (const page of drawnPages())
        this.emitFile({ type: 'asset', fileName: page.path.slice(1), source: drawn(page, app) })
    },
  }
}
