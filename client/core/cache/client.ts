import { focusManager, type Query, QueryClient } from '@tanstack/react-query'
import { failureFrom, isUserCancellation } from '#domain/failures.ts'
import { currentWorkspaceId } from '../company/current-id.ts'
import { reportError } from '../errors/report.ts'

const minutes = (count: number) => count * 60_000

/** How long answers count as fresh, and how long they stay when no screen shows them. */
export const CachePolicies = {
  REALTIME: { staleTime: 0, gcTime: minutes(5) },
  SHORT: { staleTime: minutes(1), gcTime: minutes(10) },
  MEDIUM: { staleTime: minutes(5), gcTime: minutes(30) },
  LONG: { staleTime: minutes(60), gcTime: minutes(120) },
  IMMUTABLE: { staleTime: Number.POSITIVE_INFINITY, gcTime: minutes(24 * 60) },
} as const

function isQueryRetried(retries: number, error: unknown): boolean {
  const { message, status = 0, skipRetry } = failureFrom(error)
  if (skipRetry) {
    console.debug('[QueryClient] Error has skipRetry flag, aborting retry')
    return false
  }
  if ((status >= 400 && status < 500) || message.includes('404')) return false
  // The return of the network is reason enough to ask again.
  if (!navigator.onLine) return false
  return retries < 3
}

export const queryClient = new QueryClient({
  defaultOptions: {
    queries: {
      ...CachePolicies.MEDIUM,
      refetchOnWindowFocus: false,
      // Without a connection a screen fails and offers to try again, or shows what the offline worker has kept.
      networkMode: 'always',
      refetchOnReconnect: true,
      retry: isQueryRetried,
      retryDelay: (retries) => Math.min(1000 * 2 ** retries, 30_000),
    },
    mutations: {
      // A write must not wait in this page's memory, where a reload loses it.
      networkMode: 'always',
      onError: (error) => {
        if (!isUserCancellation(error)) reportError(error)
      },
    },
  },
})

// A window that only stood behind another one was never hidden.
if (typeof window !== 'undefined') {
  focusManager.setEventListener((handle) => {
    const listener = () => handle()
    const events = ['focus', 'visibilitychange']
    for (const event of events) window.addEventListener(event, listener)
    return () => {
      for (const event of events) window.removeEventListener(event, listener)
    }
  })
}

/**
 * Ledgers and the home page stand open for hours while colleagues post. Whoever comes back to the window reads them as
 * they are now; only an answer that has grown old is asked for again.
 */
const watchedFamilies = [
  'account-balances',
  'general-ledger',
  'account-ledger',
  'cash-journal',
  'bank-journal',
  'trial-balance',
  'multi-column-ledger',
  'multi-column-summary',
  'auxiliary-ledger',
  'auxiliary-summary',
  'custom-ledger',
  'dashboard-kpis',
  'daily-trend',
  'finance-data-quality',
  'compliance-calendar',
  'accounting_periods',
  'current_open_period',
]
for (const family of watchedFamilies) queryClient.setQueryDefaults([family], { refetchOnWindowFocus: true })

/** After a write: what the screens show of these families is read anew at once, the rest when it is next shown. */
export const refresh = (families: readonly unknown[]): Promise<void> =>
  queryClient.invalidateQueries({ predicate: ({ queryKey }) => families.includes(queryKey[0]) })

/** Asks at once for the first answers that screens still wait for: each may be pausing between two tries. */
export async function readAgain(): Promise<void> {
  const isFirst = ({ state }: Query) => state.status === 'pending'
  const awaited = queryClient.getQueryCache().findAll({ type: 'active', fetchStatus: 'fetching', predicate: isFirst })
  const isAwaited = (query: Query) => awaited.includes(query)
  await queryClient.cancelQueries({ predicate: isAwaited })
  await queryClient.refetchQueries({ predicate: isAwaited })
}

/** When a session ends: nothing of one user may be there for the next. */
export function forgetCachedData(): void {
  void queryClient.cancelQueries()
  queryClient.clear()
  // Answers that the offline worker keeps.
  void globalThis.caches?.delete('api-cache').catch(() => false)
}

/**
 * Reads everything anew after a switch of company, at once what is on the screen and the rest when it is next shown.
 * What is keyed by the company left behind stays there for a return.
 */
export function refetchAfterSwitch(from: string | null, to: string): void {
  if (from === to) {
    void queryClient.invalidateQueries()
    return
  }
  const isLeftBehind = ({ queryKey }: Query) => queryKey[1] === from
  void queryClient.invalidateQueries({ predicate: isLeftBehind, refetchType: 'none' })
  void queryClient.resetQueries({ predicate: (query) => !isLeftBehind(query) })
}

/**
 * For `placeholderData`: keeps the rows of the last page or filter on the screen while the next ones load, but never
 * across a switch of company. Expects the workspace id as second element of the key.
 */
export const keepPrevious = <T>(previous: T | undefined, query?: { queryKey: readonly unknown[] }): T | undefined =>
  query?.queryKey[1] === currentWorkspaceId() ? previous : undefined

/** For an answer that would be wrong under the title of the next question. */
export const forgetPrevious = { placeholderData: undefined }
