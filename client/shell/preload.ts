import { forgetFailedPages } from './lazy-page.ts'
import { pageAt } from './pages.ts'

const preloaded = new Set<string>()

/** Fetches a page's module ahead of its first use. */
export function preloadRoute(path: string) {
  const page = preloaded.has(path) ? undefined : pageAt(path)?.page
  if (!page) return
  preloaded.add(path)
  page.load().catch((error: unknown) => {
    console.warn(`[Preload] Failed to preload ${path}:`, error)
    preloaded.delete(path)
    forgetFailedPages()
  })
}

const batches = [
  { paths: ['/reports', '/agent', '/ledger', '/trial-balance', '/journal-entries'], latest: 3000, delay: 2000 },
  { paths: ['/accounts', '/tax-calculator', '/reconciliation', '/period-end'], latest: 8000, delay: 5000 },
]

/** Fetches the pages that most people open next, when the browser has nothing else to do. */
export function idlePreloadRoutes() {
  for (const { paths, latest, delay } of batches) {
    const run = () => {
      for (const [position, path] of paths.entries()) setTimeout(() => preloadRoute(path), position * 100)
    }
    if ('requestIdleCallback' in window) window.requestIdleCallback(run, { timeout: latest })
    else setTimeout(run, delay)
  }
}
