import { queryClient } from '#client/core/cache/client.ts'
import { reading } from '#client/core/query/use-read.ts'
import { isMobile } from '#client/ui/use-is-mobile.ts'
import { whenIdle } from '#client/ui/when-idle.ts'
import { accountsApi } from '#domain/bookkeeping/api.ts'
import type { PagePath } from '#domain/pages.ts'
import { forgetFailedPages } from './lazy-page.ts'
import { prefetchStartupData } from './notifications/prefetch.ts'
import { pageAt, screenAt } from './pages.ts'

/** Fetches a page's module ahead of its first use; one that is there already isn't fetched again. */
export async function preloadRoute(path: string): Promise<void> {
  try {
    await screenAt({ pathname: path, search: '', state: null })?.load()
  } catch (error) {
    console.warn(`[Preload] Failed to preload ${path}:`, error)
    forgetFailedPages()
  }
}

/** The pages that most people open next. */
const likely: PagePath[] = [
  '/reports',
  '/agent',
  '/ledger',
  '/trial-balance',
  '/journal-entries',
  '/accounts',
  '/tax-calculator',
  '/reconciliation',
  '/period-end',
]

/** On the road every page costs: only the screens made for it are fetched ahead. */
function likelyHere(): readonly PagePath[] {
  const { connection } = navigator as { connection?: { saveData?: boolean } }
  if (connection?.saveData) return []
  return isMobile() ? likely.filter((path) => pageAt(path)?.page.phone) : likely
}

/** Without the accounts no voucher can be typed, and the connection may be gone when the first one is due. */
export function preloadAccounts(workspaceId: string) {
  const query = reading('accounts', accountsApi.list, workspaceId, { headers: { 'x-workspace-id': workspaceId } })
  whenIdle(() => queryClient.prefetchQuery({ ...query, gcTime: Number.POSITIVE_INFINITY }))
}

export function idlePreloadRoutes() {
  whenIdle(() => prefetchStartupData(queryClient))
  for (const path of likelyHere()) whenIdle(() => preloadRoute(path), 'next-page')
}
