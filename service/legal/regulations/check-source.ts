import { and, asc, eq } from 'drizzle-orm'
import { apart, type Transact } from '../../core/http/serve.ts'
import { returningJob } from '../../core/jobs/jobs.ts'
import { logError } from '../../core/log.ts'
import { type Connection, publicFetch } from '../../core/outside/public-fetch.ts'
import { changedMeanwhile, existingId, notFound, Refusal, refuse } from '../../core/refusal.ts'
import type { Service } from '../../core/service.ts'
import { articleIn, articlesListedIn } from './article.ts'
import { keepSnapshot, type ReadPage } from './snapshots.ts'
import { addDirectory, isDue } from './sources.ts'
import { regulationSources } from './tables.ts'

type Source = typeof regulationSources.$inferSelect

export interface Reading {
  connect?: Connection
  /** For the whole of a check. */
  seconds?: number
}

const second = 1000
const hour = 3600 * second
/** Longer than any check takes, so that only a crash leaves it to run out. */
const lease = 5 * 60 * second
const atOnce = 4

const noText = () => refuse(422, 'NO_ARTICLE', '该网页没有可识别的政策正文，请核对来源地址')

const noList = () => refuse(422, 'NO_ARTICLE', '该列表页没有可识别的文章链接，请核对来源地址')

const isWithoutText = (error: unknown): boolean => error instanceof Refusal && error.body.code === 'NO_ARTICLE'

/** Of two who want to check a source at the same time, one does. */
async function takeLease(transact: Transact, id: string, now: Date): Promise<Source> {
  return transact(async (db) => {
    const [source] = await db.select().from(regulationSources).where(eq(regulationSources.id, id)).for('update')
    if (!source) throw notFound('法规来源')
    if (!source.isEnabled || source.discoveryMode === 'manual')
      throw refuse(409, 'SOURCE_NOT_READABLE', '该来源未启用自动抓取，无法检查')
    if (source.leasedUntil && source.leasedUntil > now) throw changedMeanwhile('该来源正在抓取，请稍后刷新查看结果')
    const leasedUntil = new Date(now.getTime() + lease)
    await db.update(regulationSources).set({ leasedUntil }).where(eq(regulationSources.id, id))
    return { ...source, leasedUntil }
  })
}

interface Harvest {
  discovered: number
  pages: ReadPage[]
}

async function readArticles(source: Source, { connect, seconds = 60 }: Reading): Promise<Harvest> {
  const allowed = {
    hosts: [new URL(source.sourceUrl).hostname],
    signal: AbortSignal.timeout(seconds * second),
    ...(connect && { connect }),
  }
  const read = async (address: string): Promise<ReadPage | undefined> => {
    const { text, ...page } = await publicFetch(address, allowed)
    const article = await articleIn(text)
    return article && { ...page, article }
  }
  if (source.discoveryMode === 'direct_article') {
    const page = await read(source.sourceUrl)
    return { discovered: 1, pages: page ? [page] : [] }
  }
  const index = await publicFetch(source.sourceUrl, allowed)
  const listed = await articlesListedIn(index.text, index.url)
  if (listed.length === 0) throw noList()
  const pages: ReadPage[] = []
  const refusals: Refusal[] = []
  for (let start = 0; start < listed.length; start += atOnce) {
    const some = listed.slice(start, start + atOnce).map((address) =>
      read(address).catch((error: unknown) => {
        // One broken article doesn't keep back the others.
        if (!(error instanceof Refusal)) throw error
        refusals.push(error)
        return undefined
      }),
    )
    pages.push(...(await Promise.all(some)).filter((page) => page !== undefined))
  }
  // Where none came, it isn't their text that is missing.
  if (pages.length === 0 && refusals[0]) throw refusals[0]
  return { discovered: listed.length, pages }
}

/** After five failures in a row the pauses grow, up to a month. */
const pauseAfter = (failures: number, hoursBetween: number): number =>
  Math.min(hoursBetween * 2 ** Math.max(0, failures - 4), 30 * 24) * hour

const settle = (
  transact: Transact,
  { id, leasedUntil, hoursBetween }: Source,
  now: Date,
  result: Partial<Source> & Pick<Source, 'consecutiveFailures'>,
) =>
  transact((db) =>
    db
      .update(regulationSources)
      .set({
        ...result,
        leasedUntil: null,
        lastCheckedAt: now,
        dueAt: new Date(now.getTime() + pauseAfter(result.consecutiveFailures, hoursBetween)),
      })
      // Whoever's lease has run out has been followed by somebody else.
      .where(
        and(eq(regulationSources.id, id), leasedUntil ? eq(regulationSources.leasedUntil, leasedUntil) : undefined),
      ),
  )

/** Reads a source's articles and keeps what is new. A failure counts, is refused with its reason, and changes nothing else. */
export async function checkSource(
  { now }: Service,
  transact: Transact,
  sourceId: string,
  reading: Reading = {},
): Promise<{ changed: boolean }> {
  const source = await takeLease(transact, existingId(sourceId, '法规来源'), now())
  let harvest: Harvest = { discovered: 0, pages: [] }
  try {
    harvest = await readArticles(source, reading)
    if (harvest.pages.length === 0) throw noText()
    let changed = false
    for (const page of harvest.pages) {
      const isNew = await transact((db) => keepSnapshot(db, source.id, page, now()))
      changed ||= isNew
    }
    await settle(transact, source, now(), {
      lastArticleSuccessAt: now(),
      lastDiscovered: harvest.discovered,
      lastAccepted: harvest.pages.length,
      consecutiveFailures: 0,
      lastFailure: null,
    })
    return { changed }
  } catch (error) {
    await settle(transact, source, now(), {
      lastDiscovered: harvest.discovered,
      lastAccepted: 0,
      consecutiveFailures: source.consecutiveFailures + 1,
      lastFailure: isWithoutText(error) ? 'parsing' : 'fetching',
    })
    throw error
  }
}

const mostAtOnce = 50

/** Sources whose time has come, one after the other. */
export const checkDueSources = returningJob(
  'regulation sources',
  { minutes: 15 },
  apart(async ({ service, transact }) => {
    await transact((db) => addDirectory(db, service.now()))
    const due = await transact((db) =>
      db
        .select({ id: regulationSources.id })
        .from(regulationSources)
        .where(isDue(service.now()))
        .orderBy(asc(regulationSources.dueAt))
        .limit(mostAtOnce),
    )
    for (const { id } of due) {
      // A source that can't be read has been told so; the others don't wait for it.
      await checkSource(service, transact, id).catch((error: unknown) => {
        if (!(error instanceof Refusal)) logError(error, { source: id })
      })
    }
  }),
)
