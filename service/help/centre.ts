/*
 * Answers requests for help pages by filling the built file with what is published for the
 * reader's site. A request with nothing to add or rewrite goes on to the next handler, as does one
 * whose built file can't be had. Otherwise links and forms take on the site, the search words go
 * into their input, and withPublished fills the marked places within one transaction.
 */
import { extname } from 'node:path'
import { Hono } from 'hono'
import { html } from 'hono/html'
import { longestHelpSearch, publishedPlaces, ReaderSite } from '#domain/site/help-centre.ts'
import type { Db } from '../core/database/database.ts'
import { logError } from '../core/log.ts'
import type { Service } from '../core/service.ts'
import { faqsFor, foundFor, guidesFor, linksFor, type Reader } from './published.ts'

const places = { guides: guidesFor, links: linksFor, faqs: faqsFor, found: foundFor } as const

const withRows = ['/guides/index.html', '/reference/faq.html', '/search.html']

const outOfOrder = '<p class="none" role="alert">搜索暂时不可用，请稍后重试。</p>'

/** Links and forms go on with the site from which the reader came. */
const forSite = (page: string, site: string): string =>
  page
    .replace(/href="(\/[^"?#]+\.html)(#[^"]*)?"/g, (_, path, place = '') => `href="${path}?site=${site}${place}"`)
    .replaceAll('name="site" value="main"', `name="site" value="${site}"`)

async function withPublished(db: Db, page: string, reader: Reader): Promise<string> {
  let drawn = page
  for (const [name, place] of Object.entries(publishedPlaces)) {
    if (!drawn.includes(place)) continue
    const rows = String(await places[name as keyof typeof places](db, reader))
    // A function as replacement keeps a dollar sign in published text from being read as a pattern
    // such as $&.
    drawn = drawn.replace(place, () => rows)
  }
  return drawn
}

/**
 * The pages of the help centre as they were built, with what operators have published for the reader's site. All others
 * go on to the built files.
 */
export function helpCentre({ database, settings }: Service, files: Hono): Hono {
  const isFirstPage = (url: URL) => url.hostname === settings.HELP_HOST && extname(url.pathname) === ''
  const app = new Hono()
  app.get('*', async (http, next) => {
    const url = new URL(http.req.url)
    const asked = (name: string) => url.searchParams.get(name) ?? ''
    const site = ReaderSite.parse(asked('site'))
    const isOwn = withRows.includes(url.pathname) || isFirstPage(url)
    // For main nothing has to be rewritten, so a page without rows goes on untouched. Another site
    // needs its links changed in each .html page.
    if (!isOwn && (site === 'main' || extname(url.pathname) !== '.html')) return next()
    const built = await files.request(url.href)
    if (built.status !== 200) return next()
    const words = asked('q').slice(0, longestHelpSearch)
    const reader = { site, words, open: asked('open'), sent: asked('sent') }
    const page = site === 'main' ? await built.text() : forSite(await built.text(), site)
    const searched = words ? page.replace('name="q"', () => `name="q" ${html`value="${words}"`}`) : page
    const whole = await database
      .transact({}, (db) => withPublished(db, searched, reader))
      .catch((error: unknown) => {
        // What was built can be read all the same.
        logError(error, { page: url.pathname })
        // The page keeps its links and search words, and a notice stands where the results would
        // be.
        return searched.replace(publishedPlaces.found, outOfOrder)
      })
    return new Response(whole, { headers: built.headers })
  })
  return app
}
