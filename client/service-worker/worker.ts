import { ExpirationPlugin } from 'workbox-expiration'
import { cleanupOutdatedCaches, PrecacheController, PrecacheRoute } from 'workbox-precaching'
import { registerRoute, setCatchHandler } from 'workbox-routing'
import { CacheFirst, NetworkFirst } from 'workbox-strategies'
import { apiBaseUrl } from '#client/core/settings.ts'
import { cacheKey, isCachedAnswer, isCachedRequest, isPage, isServicePath } from './rules.ts'

declare const __CLIENT_FILES__: { url: string; revision: string | null }[]
declare const __CLIENT_BUILD__: string
declare const self: {
  skipWaiting: () => Promise<void>
  clients: { claim: () => Promise<void> }
  addEventListener: (type: 'message', heard: (event: Message) => void) => void
}
interface Message extends MessageEvent<{ type?: string; build?: string } | null> {
  waitUntil: (work: Promise<void>) => void
}

const hour = 3600
const day = 24 * hour
const atMost = (maxEntries: number, maxAgeSeconds: number) =>
  new ExpirationPlugin({ maxEntries, maxAgeSeconds, purgeOnQuotaError: true })

const files = new PrecacheController()
files.precache(__CLIENT_FILES__)
registerRoute(new PrecacheRoute(files, { cleanURLs: false }))
cleanupOutdatedCaches()

const hostPage = files.createHandlerBoundToURL('/index.html')
registerRoute(({ request, url }) => request.mode === 'navigate' && isPage(url.pathname), hostPage)

registerRoute(
  ({ url, request }) => url.origin === apiBaseUrl && isCachedRequest(url.pathname, request.headers),
  new NetworkFirst({
    cacheName: 'api-cache',
    networkTimeoutSeconds: 10,
    plugins: [
      {
        cacheKeyWillBeUsed: async ({ request }) => cacheKey(request.url, request.headers),
        cacheWillUpdate: async ({ response }) => (isCachedAnswer(response) ? response : null),
      },
      atMost(100, hour),
    ],
  }),
)

/** Addresses are taken whole: one with a query may be signed, or mean another version. */
const ownFile = (ending: RegExp) => (given: { sameOrigin: boolean; url: URL }) =>
  given.sameOrigin && ending.test(given.url.href) && !isServicePath(given.url.pathname)

registerRoute(
  ownFile(/\/(index\.html)?$/),
  new NetworkFirst({ cacheName: 'html-cache', networkTimeoutSeconds: 3, plugins: [atMost(5, hour)] }),
)
registerRoute(
  ownFile(/\.(png|jpg|jpeg|svg|gif|webp)$/),
  new CacheFirst({ cacheName: 'image-cache', plugins: [atMost(50, 30 * day)] }),
)
// Only what is in this folder changes its name with its content, and so may be kept for a year.
registerRoute(
  ownFile(/\/assets\/[^?]+\.(js|css|woff|woff2|ttf|eot)$/),
  new CacheFirst({ cacheName: 'static-resources', plugins: [atMost(100, 365 * day)] }),
)

/** Out of reach of the site, the files of a worker that still waits for its turn start the client as well. */
setCatchHandler(async ({ request, url }) => {
  if (url?.origin !== location.origin || isServicePath(url.pathname)) return Response.error()
  const wanted = request.mode === 'navigate' ? '/index.html' : request
  return (await caches.match(wanted, { ignoreSearch: true })) ?? Response.error()
})

/** A repair empties all caches, and where other pages are open the browser keeps the worker that had filled them. */
async function restoreFiles(): Promise<void> {
  const cache = await caches.open(files.strategy.cacheName)
  const kept = new Set((await cache.keys()).map(({ url }) => url))
  const lost = [...files.getURLsToCacheKeys()].filter(([, key]) => !kept.has(key))
  await Promise.all(
    lost.map(async ([url, key]) => {
      const answer = await fetch(url, { cache: 'no-cache' })
      if (answer.ok) await cache.put(key, answer)
    }),
  )
}

self.addEventListener('message', (event) => {
  const { type, build } = event.data ?? {}
  if (type === 'SKIP_WAITING') void self.skipWaiting()
  if (type === 'TAKE_OVER') event.waitUntil(self.clients.claim())
  if (type === 'RESTORE_FILES' && build === __CLIENT_BUILD__) event.waitUntil(restoreFiles())
})
