import { queryClient } from '#client/core/query/client.ts'
import { forgetFailedPages } from './lazy-page.ts'
import { prefetchStartupData } from './notifications/prefetch.ts'
import { pageAt } from './pages.ts'

/** Fetches a page's module ahead of its first use; one that is there already isn't fetched again. */
export function preloadRoute(path: string) {
  const loading = pageAt(path)?.page.load()
  loading?.catch((error: unknown) => {
    console.warn(`[Preload] Failed to preload ${path}:`, error)
    forgetFailedPages()
  })
}

/** At an idle moment, or after `latest` milliseconds; where the browser can't tell, after `delay`. */
function whenIdle(run: () => void, { latest, delay }: { latest: number; delay: number }) {
  if ('requestIdleCallback' in window) window.requestIdleCallback(run, { timeout: latest })
  else setTimeout(run, delay)
}

const batches = [
  { paths: ['/reports', '/agent', '/ledger', '/trial-balance', '/journal-entries'], latest: 3000, delay: 2000 },
  { paths: ['/accounts', '/tax-calculator', '/reconciliation', '/period-end'], latest: 8000, delay: 5000 },
]

/** Fetches the pages that most people open next, when the browser has nothing else to do. */
export function idlePreloadRoutes() {
  whenIdle(() => prefetchStartupData(queryClient), { latest: 3000, delay: 2000 })
  for (const batch of batches) {
    whenIdle(() => {
      for (const [position, path] of batch.paths.entries()) setTimeout(() => preloadRoute(path), position * 100)
    }, batch)
  }
}
