import { ExpirationPlugin } from 'workbox-expiration'
import { cleanupOutdatedCaches, createHandlerBoundToURL, precacheAndRoute } from 'workbox-precaching'
import { registerRoute } from 'workbox-routing'
import { CacheFirst, NetworkFirst } from 'workbox-strategies'
import { apiBaseUrl } from '#client/core/settings.ts'
import { cacheKey, isKeptAnswer, isKeptRequest, isPage, isServicePath } from './rules.ts'

declare const __CLIENT_FILES__: { url: string; revision: string | null }[]
declare const self: {
  skipWaiting: () => Promise<void>
  addEventListener: (type: 'message', heard: (event: MessageEvent<{ type?: string } | null>) => void) => void
}

const hour = 3600
const day = 24 * hour
const atMost = (maxEntries: number, maxAgeSeconds: number) =>
  new ExpirationPlugin({ maxEntries, maxAgeSeconds, purgeOnQuotaError: true })

precacheAndRoute(__CLIENT_FILES__, { cleanURLs: false })
cleanupOutdatedCaches()

const hostPage = createHandlerBoundToURL('/index.html')
registerRoute(({ request, url }) => request.mode === 'navigate' && isPage(url.pathname), hostPage)

registerRoute(
  ({ url, request }) => url.origin === apiBaseUrl && isKeptRequest(url.pathname, request.headers),
  new NetworkFirst({
    cacheName: 'api-cache',
    networkTimeoutSeconds: 10,
    plugins: [
      {
        cacheKeyWillBeUsed: async ({ request }) => cacheKey(request.url, request.headers),
        cacheWillUpdate: async ({ response }) => (isKeptAnswer(response) ? response : null),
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

self.addEventListener('message', ({ data }) => {
  if (data?.type === 'SKIP_WAITING') void self.skipWaiting()
})
