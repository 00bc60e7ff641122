import { queryClient } from '#client/core/cache/client.ts'
import { reading } from '#client/core/query/use-read.ts'
import { whenIdle } from '#client/ui/when-idle.ts'
import { accountsApi } from '#domain/bookkeeping/api.ts'
import type { PagePath } from '#domain/pages.ts'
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

const soon = { latest: 3000, delay: 2000 }
const batches: { paths: PagePath[]; latest: number; delay: number }[] = [
  { paths: ['/reports', '/agent', '/ledger', '/trial-balance', '/journal-entries'], ...soon },
  { paths: ['/accounts', '/tax-calculator', '/reconciliation', '/period-end'], latest: 8000, delay: 5000 },
]

/** Without the accounts no voucher can be typed, and the connection may be gone when the first one is due. */
export function preloadAccounts(workspaceId: string) {
  const query = reading('accounts', accountsApi.list, workspaceId, { headers: { 'x-workspace-id': workspaceId } })
  whenIdle(() => void queryClient.prefetchQuery({ ...query, gcTime: Number.POSITIVE_INFINITY }), soon)
}

/** Fetches the pages that most people open next, when the browser has nothing else to do. */
export function idlePreloadRoutes() {
  whenIdle(() => prefetchStartupData(queryClient), soon)
  for (const batch of batches) {
    whenIdle(() => {
      for (const [position, path] of batch.paths.entries()) setTimeout(() => preloadRoute(path), position * 100)
    }, batch)
  }
}
