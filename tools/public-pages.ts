/*
 * Gives the client's page a head that search engines and link previews can read, and at build time
 * writes copies of that page with heads and script links of their own. `configResolved` settles
 * the sites from the product's domain, and everything after it reads them. `transformIndexHtml`
 * writes the first head into the page; `generateBundle` finds exactly that text again and swaps it
 * for another, so both must build it from the same sites. The development server writes nothing
 * and makes the text files anew when they are asked for.
 */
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
import { type RegionalSite, type SiteRegistry, siteRegistry } from '#domain/sites.ts'

/**
 * The ampersand goes first: done last, it would escape the ampersands that the other two steps
 * have just brought in.
 */
const escaped = (text: string): string =>
  text.replaceAll('&', '&amp;').replaceAll('"', '&quot;').replaceAll('<', '&lt;')
/**
 * Without content it gives an empty string, which `headOf` filters out of its lines.
 */
const meta = (kind: 'name' | 'property' | 'http-equiv', name: string, content: string | undefined): string =>
  content ? `<meta ${kind}="${name}" content="${escaped(content)}" />` : ''
/**
 * Entities aren't decoded inside a script element, so `<` becomes a JSON escape instead: parsers
 * read the same text, and a closing tag within the data can't end the element early.
 */
const jsonBlock = (data: object, mark = ''): string =>
  `<script type="application/ld+json"${mark}>${JSON.stringify(data).replaceAll('<', '\\u003c')}</script>`

const languageOf = (site?: RegionalSite) => site?.defaultLocale ?? 'zh-CN'

/** What the page tells of the product itself, whatever it shows. */
function productData(website: string): object[] {
  // Without a website this is falsy, and spreading it below adds no `url`.
  const url = website && { url: `${website}/landing` }
  const about = { '@context': 'https://schema.org', name: 'Zelmora', ...url }
  return [
    { ...about, '@type': 'Organization', ...(website && { logo: `${website}/zelmora.png` }) },
    { ...about, '@type': 'WebSite', inLanguage: 'zh-CN' },
    { ...about, '@type': 'SoftwareApplication', applicationCategory: 'BusinessApplication', operatingSystem: 'Web' },
  ]
}

/** Link previews run no scripts, so all that they are to know stands in the page as it is sent. */
function headOf(title: string, page: SeoMeta, website: string, site?: RegionalSite): string {
  const { description, keywords, canonical, structuredData } = page
  const image = website && `${website}/zelmora.png`
  const language = languageOf(site)
  // `title` goes into the title element, `page.title` into the previews, and the two may differ.
  // Lines without a value are dropped at the end, so a product without a website names no image.
  return [
    `<title>${escaped(title)}</title>`,
    meta('name', 'title', title),
    meta('name', 'description', description),
    meta('name', 'keywords', keywords),
    meta('name', 'author', 'Zelmora'),
    meta('name', 'geo.region', site?.key.toUpperCase() ?? 'CN'),
    meta('name', 'geo.placename', site?.countryLabel ?? '中国大陆'),
    meta('http-equiv', 'content-language', language),
    canonical && `<link rel="canonical" href="${escaped(canonical)}" />`,
    canonical && `<link rel="alternate" hreflang="zh-CN" href="${escaped(canonical)}" />`,
    meta('property', 'og:type', 'website'),
    meta('property', 'og:url', canonical),
    meta('property', 'og:title', page.title),
    meta('property', 'og:description', description),
    meta('property', 'og:image', image),
    meta('property', 'og:image:width', image && '1254'),
    meta('property', 'og:image:height', image && '1254'),
    meta('property', 'og:locale', language.replace('-', '_')),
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
      // Read anew on each call, so the development server shows a changed text at the next
      // request.
      const content = readFileSync(new URL(`../assets/help/legal/${name}.md`, import.meta.url), 'utf8')
      return [`docs/${name}.md`, helpTextIn(`legal/${name}.md`, content).text]
    }),
  )

/**
 * The empty last entry makes the file end with a line break.
 */
const robots = (website: string): string =>
  ['User-agent: *', 'Allow: /', ...(website ? ['', `Sitemap: ${website}/sitemap.xml`] : []), ''].join('\n')

function siteMap(presets: Record<SeoPreset, SeoMeta>, exists: (path: string) => boolean, day: string): string {
  const entries = PublicPages.flatMap(({ path, preset, crawl }) => {
    const address = escaped(presets[preset].canonical ?? '')
    // An address in the map must lead to a page, so those without crawl settings or without a
    // screen in the build stay out.
    if (!crawl || !exists(path)) return []
    return `  <url>
    <loc>${address}</loc>
    <xhtml:link rel="alternate" hreflang="zh-CN" href="${address}" />
    <lastmod>${day}</lastmod>
    <changefreq>${crawl.every}</changefreq>
    <priority>${crawl.priority}</priority>
  </url>`
  })
  // The XML declaration has to be the very first thing in the file, hence no line break before it.
  return `<?xml version="1.0" encoding="UTF-8"?>
<urlset xmlns="http://www.sitemaps.org/schemas/sitemap/0.9" xmlns:xhtml="http://www.w3.org/1999/xhtml">
${entries.join('\n')}
</urlset>
`
}

/**
 * Module paths may come with backslashes on Windows. The slash in front of `screen` makes the
 * match begin at a whole folder name.
 */
const chunkOf = (chunks: Rolldown.OutputChunk[], screen: string) =>
  chunks.find(({ facadeModuleId }) => facadeModuleId?.replaceAll('\\', '/').endsWith(`/${screen}.tsx`))
const pageOf = (chunks: Rolldown.OutputChunk[], screen: string) => chunkOf(chunks, `features/site/${screen}-page`)

/**
 * The page with its own scripts, of which its browser would otherwise learn only from the first one. They stand behind that
 * one: browsers fetch a few files at a time, and everything waits for the first.
 */
function withScripts(html: string, screen: Rolldown.OutputChunk, chunks: Rolldown.OutputChunk[]): string {
  const names = new Set<string>()
  const take = (name: string) => {
    // A file that the page names already is skipped along with its imports. The check for names
    // taken before also ends circles of imports.
    if (names.has(name) || html.includes(name)) return
    names.add(name)
    // `imports` holds static imports only; what the screen loads later on demand gets no link.
    chunks.find(({ fileName }) => fileName === name)?.imports.forEach(take)
  }
  take(screen.fileName)
  const links = [...names].map((name) => `  <link rel="modulepreload" crossorigin href="/${name}" />\n  `)
  // Given as a function, since `$` has a meaning of its own in a replacement string.
  return html.replace('</head>', () => `${links.join('')}</head>`)
}

/** Where people begin who have been here before. The site for the United States has forms of its own. */
const entrancesOf = ({ RegionalSites: { us } }: SiteRegistry): Record<string, string> => ({
  auth: 'features/account/sign-in-page',
  register: 'features/account/register-page',
  dashboard: 'app/signed-in-shell',
  ...(us.hostname && {
    [`${us.hostname}/auth`]: 'features/account/us/us-tax-auth-page',
    [`${us.hostname}/register`]: 'features/account/us/us-tax-register-page',
  }),
})

/**
 * Writes the head of the client's page and, for each public page and site, a page of the client with that one's own head;
 * the legal texts, and what crawlers ask for.
 */
export function publicPages(): Plugin {
  // Holds until `configResolved` puts the real registry in its place; `origins` is a function so
  // that it reads whichever is current.
  let sites = siteRegistry({ productDomain: '' })
  const origins = () => ({ website: sites.SiteHosts.website.origin, docs: sites.SiteHosts.docs.origin })
  const firstHead = () => {
    const { landing } = seoPresetsFor(origins())
    // Put into the page's data as well, so that previews show the same title as the tab.
    const title = `Zelmora - ${landing.title}`
    return headOf(title, { ...landing, title }, origins().website)
  }
  const plainFiles = (exists: (path: string) => boolean): Record<string, string> => {
    const { website } = origins()
    // The part before the `T` is the day in UTC, which may differ from the local one.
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
      // `firstHead` is handed over uncalled and runs at the replacement. The pattern doesn't cross
      // line breaks, so the title element must stand on one line.
      handler: (html) => html.replace(/<title>.*<\/title>/, firstHead),
    },
    configureServer(server) {
      server.middlewares.use((request, response, next) => {
        // `/docs/terms.md?x=1` becomes `docs/terms.md`, the form of the keys in `plainFiles`.
        const name = request.url?.split('?', 1)[0]?.slice(1) ?? ''
        // The ending is tested first, so that the texts aren't built for every script that a page
        // asks for. No chunks exist here to look a page up in, so each counts as there.
        const text = /\.(md|txt|xml)$/.test(name) ? plainFiles(() => true)[name] : undefined
        if (text === undefined) return next()
        response.setHeader('content-type', `${name.endsWith('xml') ? 'application/xml' : 'text/plain'}; charset=utf-8`)
        response.end(text)
      })
    },
    generateBundle: {
      order: 'post',
      handler(_, bundle) {
        const chunks = Object.values(bundle).filter((file): file is Rolldown.OutputChunk => file.type === 'chunk')
        const index = bundle['index.html']
        // The gallery of controls is built without the client's page.
        if (!index) return
        const html = index.type === 'asset' ? String(index.source) : ''
        // Were the head changed in between, the replacement below would quietly do nothing and
        // every page would keep the landing page's head; the build stops instead.
        if (!html.includes(firstHead())) this.error('the head of index.html is not where it was written')
        const emit = (fileName: string, source: string) => this.emitFile({ type: 'asset', fileName, source })
        for (const { hostname, path, screen: name, meta, site } of pageHeads(sites)) {
          const screen = pageOf(chunks, name)
          if (!screen) continue
          const head = headOf(titleWithBrand(meta.title ?? '', meta.brand), meta, origins().website, site)
          // Read by `theme.js` before the first paint.
          const look = path === '/index' || path === '/landing' ? ' class="light"' : ''
          const opening = `lang="${languageOf(site)}"${look}`
          // Only the first match changes, which is the one in the opening tag. `hreflang="zh-CN"`
          // in the head contains the same text and has to stay.
          const page = html.replace(firstHead(), () => head).replace('lang="zh-CN"', opening)
          // Host `hk.zelmora.example` and path `/terms` give
          // `public-pages/hk.zelmora.example/terms.html`; without a host it is
          // `public-pages/terms.html`.
          emit(`public-pages/${hostname && `${hostname}/`}${path.slice(1)}.html`, withScripts(page, screen, chunks))
        }
        for (const [path, name] of Object.entries(entrancesOf(sites))) {
          const screen = chunkOf(chunks, name)
          // Entrances keep the head of the client's page and gain only the links to their scripts.
          if (screen) emit(`public-pages/${path}.html`, withScripts(html, screen, chunks))
        }
        // `/terms` counts as there if the bundle has a chunk for `features/site/terms-page.tsx`.
        for (const [fileName, source] of Object.entries(plainFiles((path) => !!pageOf(chunks, path.slice(1)))))
          emit(fileName, source)
      },
    },
  }
}
