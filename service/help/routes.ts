/*
 * Serves the public calls of the help centre: searching, counting views, voting and writing to the
 * operators. Search, vote and message first count the attempt for the sender's network, then do
 * their work and answer with a redirect to a help page, which reads the outcome from its address.
 * The routes are wrapped at the end, so that a refusal can come back as a page. Apart from these
 * calls, the address on tickets is removed when it has to be forgotten.
 */
import { and, eq, gt, isNull, sql } from 'drizzle-orm'
import { html } from 'hono/html'
import { accountingDay } from '#domain/dates.ts'
import { helpCentreApi, longestHelpSearch } from '#domain/site/help-centre.ts'
import { beginningOf } from '#domain/text.ts'
import type { addressForgotten } from '../account/index.ts'
import { countAttempt, countUse, networkOf } from '../core/access/attempts.ts'
import type { AnswerTo } from '../core/events.ts'
import { hold } from '../core/hold.ts'
import { apart, type Http, type Served, serve, type Transact } from '../core/http/serve.ts'
import { isId, newId } from '../core/ids.ts'
import { logError } from '../core/log.ts'
import { type Queue, tellOperators } from '../core/news/tell-operators.ts'
import { notFound, Refusal, refuse } from '../core/refusal.ts'
import { hashOf } from '../core/secrets.ts'
import type { Origin } from '../core/service.ts'
import { findHelp } from './find-help.ts'
import { countSearch } from './searches.ts'
import { helpFaqs, helpTickets, helpVotes } from './tables.ts'

const queue: Queue = {
  access: 'content:manage',
  type: 'help_ticket_received',
  what: '新的帮助留言',
  act: '请及时回复',
}

/** Within an hour, from one household or office. */
const limits = { search: 300, vote: 100, message: 20, seen: 1000 }

/**
 * Runs in a transaction of its own before the work, so the attempt stays counted if the work
 * fails. Each kind has its own key, so votes use up none of the 20 messages.
 */
const count = (transact: Transact, what: keyof typeof limits, { address }: Origin, now: Date) =>
  transact((db) => countAttempt(db, `help-${what}:${networkOf(address)}`, { most: limits[what], minutes: 60 }, now))

/** After a form comes a page that can be loaded again without sending it twice. */
const goOn = (path: string, parameters: Record<string, string>, place = '') =>
  new Response(null, { status: 303, headers: { location: `${path}?${new URLSearchParams(parameters)}${place}` } })

const nothingToSee = '<svg xmlns="http://www.w3.org/2000/svg" width="1" height="1" />'

const routes = serve(helpCentreApi, {
  search: apart(async ({ query: { q, site }, transact, origin, now }) => {
    await count(transact, 'search', origin, now)
    const words = beginningOf(q.replace(/\s+/g, ' ').trim(), longestHelpSearch)
    if (words) {
      await transact(async (db) => {
        const isInVain = (await findHelp(db, words, site)).length === 0
        const word = words.normalize('NFKC').toLowerCase()
        await countSearch(db, { siteKey: site, day: accountingDay(now), word, count: 1, isInVain })
      })
    }
    return goOn('/search.html', { site, q: words })
  }),

  seen: async ({ db, params, origin, now }) => {
    const limit = { most: limits.seen, minutes: 60 }
    // countUse tells whether it is too much instead of refusing, so the reader gets the picture
    // even when the view isn't counted.
    const isTooMuch = await countUse(db, `help-seen:${networkOf(origin.address)}`, limit, now)
    if (isId(params.id) && !isTooMuch) {
      // The database adds the 1, so views at the same time don't overwrite each other.
      const views = { viewCount: sql`${helpFaqs.viewCount} + 1` }
      await db.update(helpFaqs).set(views).where(eq(helpFaqs.id, params.id))
    }
    // Whoever reads it again within a day is still one reader.
    return new Response(nothingToSee, {
      headers: { 'content-type': 'image/svg+xml', 'cache-control': 'private, max-age=86400' },
    })
  },

  vote: apart(async ({ params: { id }, body, transact, origin, now }) => {
    await count(transact, 'vote', origin, now)
    const { site, is_helpful: isHelpful, comment } = body
    // Serves the insert and the update alike, so a second vote replaces answer, comment and time,
    // and an empty comment clears the earlier one.
    const vote = { isHelpful, comment: comment || null, createdAt: now }
    await transact(async (db) => {
      // An id of the wrong form is swapped for a fresh one that no question has, so it ends in the
      // same notFound as an unknown question.
      const published = and(eq(helpFaqs.id, isId(id) ? id : newId()), eq(helpFaqs.isPublished, true))
      // The key share lock keeps the question from being deleted before the vote is stored, yet
      // lets its view count change.
      const [faq] = await db.select({ id: helpFaqs.id }).from(helpFaqs).where(published).for('key share')
      if (!faq) throw notFound('问题')
      // One browser on one network is one visitor to a question. With the id in it, the hash
      // differs from question to question, so equal hashes don't tie a visitor's votes together.
      const visitor = hashOf(`${id} ${networkOf(origin.address)} ${origin.device}`)
      await db
        .insert(helpVotes)
        .values({ id: newId(now.getTime()), faqId: faq.id, visitor, ...vote })
        .onConflictDoUpdate({ target: [helpVotes.faqId, helpVotes.visitor], set: vote })
    })
    return goOn('/reference/faq.html', { site, open: id, sent: 'vote' }, `#faq-${id}`)
  }),

  write: apart(async ({ body, transact, origin, now }) => {
    await count(transact, 'message', origin, now)
    const { site, category, subject, description, contact_email: email } = body
    const contactEmail = email || null
    // Two equal forms at the same moment could both count zero and both be stored, so the hold has
    // to come before the count.
    await transact(async (db) => {
      // A second press on the button sends a plain form again.
      await hold(db, `help message ${hashOf(description)}`)
      // The same subject, description and address within 60 seconds is a repetition: after 59
      // seconds it is dropped, after 60 it is stored. Site and category aren't compared.
      const again = await db.$count(
        helpTickets,
        and(
          eq(helpTickets.subject, subject),
          eq(helpTickets.description, description),
          contactEmail ? eq(helpTickets.contactEmail, contactEmail) : isNull(helpTickets.contactEmail),
          gt(helpTickets.createdAt, new Date(now.getTime() - 60_000)),
        ),
      )
      if (again > 0) return
      const id = newId(now.getTime())
      const ticket = { id, siteKey: site, category, subject, description, contactEmail, createdAt: now }
      await db.insert(helpTickets).values(ticket)
      await tellOperators(db, queue, now)
    })
    return goOn('/reference/faq.html', { site, sent: 'message' }, '#message')
  }),
})

const isFromPage = ({ req }: Http) => req.header('accept')?.includes('text/html') === true

const refusalPage = ({ status, message }: Refusal) =>
  new Response(
    String(
      html`<!doctype html>
        <html lang="zh-CN">
          <head>
            <meta charset="utf-8" />
            <meta name="viewport" content="width=device-width, initial-scale=1" />
            <title>未能提交 - Zelmora 帮助中心</title>
            <link rel="stylesheet" href="/help.css" />
          </head>
          <body>
            <main class="start">
              <h1>未能提交</h1>
              <p role="alert">${message}</p>
              <p>请用浏览器的“返回”回到上一页，填写的内容仍在那里。</p>
            </main>
          </body>
        </html>`,
    ),
    { status, headers: { 'content-type': 'text/html; charset=utf-8' } },
  )

/** Whoever has sent a form from a page is answered with one, also when it is refused. */
export const helpCentreRoutes: Served[] = routes.map(({ endpoint, answer }) => ({
  endpoint,
  answer: async (service, http) => {
    try {
      return await answer(service, http)
    } catch (error) {
      // A caller that didn't ask for html gets no page: the error is passed on as it is.
      if (!isFromPage(http)) throw error
      if (error instanceof Refusal) return refusalPage(error)
      logError(error, { requestId: http.get('requestId'), route: endpoint.route })
      return refusalPage(refuse(503, 'UNAVAILABLE', '服务暂时出现问题，请稍后重试'))
    }
  },
}))

/**
 * The tickets themselves stay. The address is compared exactly, so it has to come in the form in
 * which tickets keep it.
 */
export const forgetAddressOfTickets: AnswerTo<typeof addressForgotten> = (db, { email }) =>
  db.update(helpTickets).set({ contactEmail: null }).where(eq(helpTickets.contactEmail, email))
