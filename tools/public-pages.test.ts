/*
 * Calls the plugin's hooks by hand on a small made-up bundle and checks the files that come out,
 * once with a product domain and once without. The last test leaves the plugin aside and compares
 * the legal texts with the version number in the code.
 */
import { readFileSync } from 'node:fs'
import { expect, it } from 'vitest'
import { CURRENT_TERMS_VERSION } from '#domain/account/terms.ts'
import { publicPages } from './public-pages.ts'

/**
 * Carries a title, the `lang` attribute and a closing head tag, because the plugin replaces text
 * at these three places.
 */
const index = '<html lang="zh-CN"><head><title>Zelmora</title><script src="/assets/main.js"></script></head></html>'
/**
 * `page` is the path below `features` without its ending; a chunk without one matches no screen.
 */
const chunk = (fileName: string, imports: string[] = [], page = '') => ({
  type: 'chunk',
  fileName,
  imports,
  facadeModuleId: page && `/client/features/${page}-page.tsx`,
})

/** What a build for a product domain adds, by name. */
function build(productDomain: string): Record<string, string> {
  // biome-ignore lint/suspicious/noExplicitAny: the build tool's types ask for more than the plugin uses
  const plugin = publicPages() as any
  // The order matters: the domain decides the head that is written into the index, and
  // `generateBundle` looks for that same head later.
  plugin.configResolved({ env: { VITE_PRODUCT_DOMAIN: productDomain } })
  const source: string = plugin.transformIndexHtml.handler(index)
  const bundle = {
    'index.html': { type: 'asset', fileName: 'index.html', source },
    main: chunk('assets/main.js'),
    terms: chunk('assets/terms.js', ['assets/main.js', 'assets/words.js'], 'site/terms'),
    words: chunk('assets/words.js'),
    regional: chunk('assets/regional.js', [], 'site/regional-landing'),
    signIn: chunk('assets/sign-in.js', [], 'account/sign-in'),
  }
  // The plugin emits no index of its own, so the changed one is put among the files here.
  const files: Record<string, string> = { 'index.html': source }
  const emitFile = (file: { fileName: string; source: string }) => {
    files[file.fileName] = file.source
  }
  // Has to throw, since the plugin counts on `error` not returning.
  const error = (message: string) => {
    throw new Error(message)
  }
  plugin.generateBundle.handler.call({ emitFile, error }, {}, bundle)
  return files
}

it('gives each public page a head of its own on every site, and the scripts that it needs', () => {
  const files = build('zelmora.example')
  const terms = files['public-pages/hk.zelmora.example/terms.html'] ?? ''
  expect(terms).toContain('<title>服务条款 | Zelmora</title>')
  expect(terms).toContain('<link rel="canonical" href="https://zelmora.example/terms" />')
  // The page imports `assets/main.js` too, but the index names that one already, so it gets no
  // second link.
  expect(terms.match(/modulepreload" crossorigin href="[^"]+/g)?.map((link) => link.split('"').at(-1))).toEqual([
    '/assets/terms.js',
    '/assets/words.js',
  ])
  const hongKong = files['public-pages/hk.zelmora.example/index.html'] ?? ''
  expect(hongKong).toMatch(/<title>香港公司的財務與利得稅，.* \| Zelmora Hong Kong<\/title>/)
  expect(hongKong).toContain('<link rel="canonical" href="https://hk.zelmora.example/landing" />')
  expect(hongKong).toMatch(/<html lang="zh-TW" class="light">.*content="HK".*content="zh_TW"/s)
  expect(terms).toMatch(/<html lang="zh-CN">.*content="CN".*content="zh_CN"/s)
  expect(hongKong).toBe(files['public-pages/hk.zelmora.example/landing.html'])
  // The folder and the canonical address differ on this site: the page lies under `ao` and gives
  // `mo` as its address.
  const macau = files['public-pages/ao.zelmora.example/landing.html']
  expect(macau).toContain('<link rel="canonical" href="https://mo.zelmora.example/landing" />')
  expect(files['index.html']).toContain('content="https://zelmora.example/landing"')
  // The script that everything waits for is asked for first.
  expect(files['public-pages/auth.html']).toMatch(/main\.js.*modulepreload[^>]*sign-in\.js/s)
  expect(files['robots.txt']).toContain('Sitemap: https://zelmora.example/sitemap.xml')
  // The map lists only pages whose chunk is in the bundle, which leaves out the landing page here.
  expect(files['sitemap.xml']?.match(/<loc>.*<\/loc>/g)).toEqual(['<loc>https://zelmora.example/terms</loc>'])
})

it('names no address where the product has none of its own', () => {
  const files = build('')
  expect(Object.keys(files).sort()).toEqual([
    'docs/privacy.md',
    'docs/terms.md',
    'index.html',
    'public-pages/auth.html',
    'public-pages/terms.html',
    'robots.txt',
  ])
  // `schema.org` may stay, as the structured data names it as its vocabulary and not as an address
  // of the product.
  expect(Object.values(files).join()).not.toMatch(/canonical|og:url|localhost|https:\/\/(?!schema\.org)/)
})

it.each(['terms', 'privacy'])('asks people to accept the newest version of the %s', (name) => {
  const text = readFileSync(new URL(`../assets/help/legal/${name}.md`, import.meta.url), 'utf8')
  const versions = [...text.matchAll(/^\| (\d{4}-\d\d-\d\d) \|/gm)].map(([, version]) => version)
  // Dates written year first sort as text in order of time, so the table's rows may stand in any
  // order.
  expect(versions.sort().at(-1)).toBe(CURRENT_TERMS_VERSION)
})
