import { readFileSync } from 'node:fs'
import type { Plugin, Rolldown } from 'vite'
import { helpTextIn } from '#domain/help.ts'
import {
  PublicPages,
  pageHeads,
  type SeoMeta,
  type SeoPreset,
  seoPresetsFor,
  titleWithBrand,
} from '#domain/site/metadata.ts'
import { siteRegistry } from '#domain/sites.ts'

const escaped = (text: string): string =>
  text.replaceAll('&', '&amp;').replaceAll('"', '&quot;').replaceAll('<', '&lt;')
const meta = (kind: 'name' | 'property' | 'http-equiv', name: string, content: string | undefined): string =>
  content ? `<meta ${kind}="${name}" content="${escaped(content)}" />` : ''
const jsonBlock = (data: object, mark = ''): string =>
  `<script type="application/ld+json"${mark}>${JSON.stringify(data).replaceAll('<', '\\u003c')}</script>`

/** What the page tells of the product itself, whatever it shows. */
function productData(website: string): object[] {
  const url = website && { url: `${website}/landing` }
  const about = { '@context': 'https://schema.org', name: 'Zelmora', ...url }
  return [
    { ...about, '@type': 'Organization', ...(website && { logo: `${website}/zelmora.png` }) },
    { ...about, '@type': 'WebSite', inLanguage: 'zh-CN' },
    { ...about, '@type': 'SoftwareApplication', applicationCategory: 'BusinessApplication', operatingSystem: 'Web' },
  ]
}

/** Link previews run no scripts, so all that they are to know stands in the page as it is sent. */
function headOf(title: string, page: SeoMeta, website: string): string {
  const { description, keywords, canonical, structuredData } = page
  const image = website && `${website}/zelmora.png`
  return [
    `<title>${escaped(title)}</title>`,
    meta('name', 'title', title),
    meta('name', 'description', description),
    meta('name', 'keywords', keywords),
    meta('name', 'author', 'Zelmora'),
    meta('name', 'geo.region', 'CN'),
    meta('name', 'geo.placename', '中国大陆'),
    meta('http-equiv', 'content-language', 'zh-CN'),
    canonical && `<link rel="canonical" href="${escaped(canonical)}" />`,
    canonical && `<link rel="alternate" hreflang="zh-CN" href="${escaped(canonical)}" />`,
    meta('property', 'og:type', 'website'),
    meta('property', 'og:url', canonical),
    meta('property', 'og:title', page.title),
    meta('property', 'og:description', description),
    meta('property', 'og:image', image),
    meta('property', 'og:image:width', image && '1254'),
    meta('property', 'og:image:height', image && '1254'),
    meta('property', 'og:locale', 'zh_CN'),
    meta('property', 'og:site_name', 'Zelmora'),
    meta('name', 'twitter:card', 'summary_large_image'),
    meta('name', 'twitter:url', canonical),
    meta('name', 'twitter:title', page.title),
    meta('name', 'twitter:description', description),
    meta('name', 'twitter:image', image),
    ...productData(website).map((data) => jsonBlock(data)),
    structuredData && jsonBlock(structuredData, ' data-seo-structured-data="true"'),
  ]
    .filter(Boolean)
    .join('\n    ')
}

/** The legal texts of the help centre, which the client shows by itself too. */
const legalTexts = (): Record<string, string> =>
  Object.fromEntries(
    ['terms', 'privacy'].map((name) => {
      const content = readFileSync(new URL(`../assets/help/legal/${name}.md`, import.meta.url), 'utf8')
      return [`docs/${name}.md`, helpTextIn(`legal/${name}.md`, content).text]
    }),
  )

const robots = (website: string): string =>
  ['User-agent: *', 'Allow: /', ...(website ? ['', `Sitemap: ${website}/sitemap.xml`] : []), ''].join('\n')

function siteMap(presets: Record<SeoPreset, SeoMeta>, exists: (path: string) => boolean, day: string): string {
  const entries = PublicPages.flatMap(({ path, preset, crawl }) => {
    const address = escaped(presets[preset].canonical ?? '')
    if (!crawl || !exists(path)) return []
    return `  <url>
    <loc>${address}</loc>
    <xhtml:link rel="alternate" hreflang="zh-CN" href="${address}" />
    <lastmod>${day}</lastmod>
    <changefreq>${crawl.every}</changefreq>
    <priority>${crawl.priority}</priority>
  </url>`
  })
  return `<?xml version="1.0" encoding="UTF-8"?>
<urlset xmlns="http://www.sitemaps.org/schemas/sitemap/0.9" xmlns:xhtml="http://www.w3.org/1999/xhtml">
${entries.join('\n')}
</urlset>
`
}

/** The module of a page is called after its address. */
const screenOf = (chunks: Rolldown.OutputChunk[], path: string) =>
  chunks.find(({ facadeModuleId }) => facadeModuleId?.replaceAll('\\', '/').endsWith(`/features/site${path}-page.tsx`))

/** A page's own scripts, which its browser would otherwise learn of only from the first one. */
function preloadsFor(screen: Rolldown.OutputChunk, chunks: Rolldown.OutputChunk[], html: string): string {
  const names = new Set<string>()
  const take = (name: string) => {
    if (names.has(name) || html.includes(name)) return
    names.add(name)
    chunks.find(({ fileName }) => fileName === name)?.imports.forEach(take)
  }
  take(screen.fileName)
  return [...names].map((name) => `<link rel="modulepreload" crossorigin href="/${name}" />`).join('\n    ')
}

/**
 * Writes the head of the client's page and, for each public page and site, a page of the client with that one's own head;
 * the legal texts, and what crawlers ask for.
 */
export function publicPages(): Plugin {
  let sites = siteRegistry({ productDomain: '' })
  const origins = () => ({ website: sites.SiteHosts.website.origin, docs: sites.SiteHosts.docs.origin })
  const firstHead = () => {
    const { landing } = seoPresetsFor(origins())
    const title = `Zelmora - ${landing.title}`
    return headOf(title, { ...landing, title }, origins().website)
  }
  const plainFiles = (exists: (path: string) => boolean): Record<string, string> => {
    const { website } = origins()
    const [day = ''] = new Date().toISOString().split('T')
    const map = website && { 'sitemap.xml': siteMap(seoPresetsFor(origins()), exists, day) }
    return { 'robots.txt': robots(website), ...map, ...legalTexts() }
  }
  return {
    name: 'public-pages',
    configResolved: ({ env }) => {
      sites = siteRegistry({ productDomain: env.VITE_PRODUCT_DOMAIN ?? '', appHost: env.VITE_APP_HOST })
    },
    transformIndexHtml: {
      order: 'post',
      handler: (html) => html.replace(/<title>.*<\/title>/, firstHead),
    },
    configureServer(server) {
      server.middlewares.use((request, response, next) => {
        const name = request.url?.split('?', 1)[0]?.slice(1) ?? ''
        const text = /\.(md|txt|xml)$/.test(name) ? plainFiles(() => true)[name] : undefined
        if (text === undefined) return next()
        response.setHeader('content-type', `${name.endsWith('xml') ? 'application/xml' : 'text/plain'}; charset=utf-8`)
        response.end(text)
      })
    },
    generateBundle: {
      order: 'post',
      handler(_, bundle) {
        // The gallery of controls is built alone.
        if (!bundle['index.html']) return
        const files = Object.values(bundle)
        const chunks = files.filter((file): file is Rolldown.OutputChunk => file.type === 'chunk')
        const index = bundle['index.html']
        const html = index?.type === 'asset' ? String(index.source) : ''
        if (!html.includes(firstHead())) this.error('the head of index.html is not where it was written')
        for (const { hostname, path, meta } of pageHeads(sites)) {
          const screen = screenOf(chunks, path)
          if (!screen) continue
          const head = headOf(titleWithBrand(meta.title ?? '', meta.brand), meta, origins().website)
          const source = html.replace(firstHead(), () => `${head}\n    ${preloadsFor(screen, chunks, html)}`)
          const fileName = `public-pages/${hostname && `${hostname}/`}${path.slice(1)}.html`
          this.emitFile({ type: 'asset', fileName, source })
        }
        for (const [fileName, source] of Object.entries(plainFiles((path) => !!screenOf(chunks, path))))
          this.emitFile({ type: 'asset', fileName, source })
      },
    },
  }
}
