import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { lexer, parser } from 'marked'
import type { Plugin } from 'vite'
import { type HelpText, helpTextIn } from '#domain/help.ts'
import { siteRegistry } from '#domain/sites.ts'

const folder = join(import.meta.dirname, '../assets/help')
const moduleId = 'virtual:help-documents'

const sections = {
  quickstart: '入门',
  guides: '使用指南',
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

const readPages = () =>
  readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .filter((file) => file.endsWith('.md'))
    .sort((a, b) => Number(b.endsWith('index.md')) - Number(a.endsWith('index.md')) || a.localeCompare(b))
    .map(readPage)

function navigation(pages: HelpPage[], current: HelpPage): string {
  const link = ({ path, title }: HelpPage) =>
    `<li><a href="${path}"${path === current.path ? ' aria-current="page"' : ''}>${title}</a></li>`
  return Object.entries(sections)
    .map(([section, label]) => {
      const links = pages.filter(({ path }) => path.startsWith(`/${section}/`)).map(link)
      return `<h2>${label}</h2><ul>${links.join('')}</ul>`
    })
    .join('')
}

function drawn(page: HelpPage, pages: HelpPage[], app: string): string {
  const parts: Record<string, string> = {
    title: page.title,
    description: page.description,
    navigation: navigation(pages, page),
    content: page.html,
    app,
  }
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
  let app = '/'
  return {
    name: 'help-pages',
    configResolved: ({ env }) => {
      app = appAddress(env)
    },
    resolveId: (id) => (id === moduleId ? `\0${moduleId}` : undefined),
    load: (id) =>
      id === `\0${moduleId}`
        ? `export default ${JSON.stringify({ documents: readPages().map(({ html: _, ...document }) => document) })}`
        : undefined,
    configureServer(server) {
      server.middlewares.use((request, response, next) => {
        const pages = readPages()
        const page = pages.find(({ path }) => path === request.url?.split('?', 1)[0])
        if (!page) return next()
        response.setHeader('content-type', 'text/html; charset=utf-8')
        response.end(drawn(page, pages, app))
      })
    },
    generateBundle() {
      const pages = readPages()
      for (const page of pages)
        this.emitFile({ type: 'asset', fileName: page.path.slice(1), source: drawn(page, pages, app) })
    },
  }
}
