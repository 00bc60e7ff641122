import type { QueryCacheNotifyEvent } from '@tanstack/react-query'
import { useSyncExternalStore } from 'react'
import { queryClient } from '../cache/client.ts'
import { apiUrl } from '../settings.ts'
import { QUEUED_WRITES } from './offline-store.ts'
import { isOutOfReach } from './send.ts'
import { appSyncManager } from './sync-manager.ts'

const probeEvery = 15_000

/** Asks the service itself, past every cache: the browser only knows whether there is some network. */
export async function checkApiHealth(timeoutMs = 5000): Promise<boolean> {
  try {
    const response = await fetch(apiUrl('/health'), {
      cache: 'no-store',
      headers: { Accept: 'application/json' },
      signal: AbortSignal.timeout(timeoutMs),
    })
    return response.ok && (response.headers.get('content-type') ?? '').includes('json')
  } catch {
    return false
  }
}

let probe: Promise<void> | undefined

export function probeConnection(): Promise<void> {
  probe ??= checkApiHealth()
    .then(report)
    .finally(() => {
      probe = undefined
    })
  return probe
}

function report(isOnline: boolean): void {
  const isBack = isOnline && !appSyncManager.isNetworkOnline()
  appSyncManager.setNetworkOnline(isOnline)
  // Screens that failed meanwhile recover by themselves.
  if (isBack) void queryClient.refetchQueries({ type: 'active', predicate: ({ state }) => state.status === 'error' })
}

/** What a query brings home tells whether the service is there; undefined when it tells nothing. */
function isServiceThere(event: QueryCacheNotifyEvent): boolean | undefined {
  // What still waits here comes from the browser itself.
  if (event.type !== 'updated' || event.query.queryKey[0] === QUEUED_WRITES) return undefined
  if (event.action.type === 'success') return true
  return event.action.type === 'failed' ? !isOutOfReach(event.action.error) : undefined
}

/** Asked again rather than believed: the service may be away while the network is there, and the offline worker answers too. */
function probeAfterNews(event: QueryCacheNotifyEvent): void {
  const isThere = isServiceThere(event)
  if (isThere !== undefined && isThere !== appSyncManager.isNetworkOnline()) void probeConnection()
}

export const followStatus = (tell: () => void) => appSyncManager.onStatusChange(tell)
export const useIsOnline = (): boolean => useSyncExternalStore(followStatus, appSyncManager.isNetworkOnline)

/** Keeps an eye on the connection until the returned function is called. */
export function watchConnection(): () => void {
  const controller = new AbortController()
  const { signal } = controller
  const probeWhileOffline = () => {
    if (!appSyncManager.isNetworkOnline() && document.visibilityState === 'visible') void probeConnection()
  }
  const leave = () => {
    report(false)
    void probeConnection()
  }
  window.addEventListener('online', () => report(true), { signal })
  window.addEventListener('offline', leave, { signal })
  document.addEventListener('visibilitychange', probeWhileOffline, { signal })
  const stopListening = queryClient.getQueryCache().subscribe(probeAfterNews)
  const timer = setInterval(probeWhileOffline, probeEvery)
  // Whoever has just signed in got an answer, whatever was known before.
  if (navigator.onLine) report(true)
  else leave()
  return () => {
    controller.abort()
    stopListening()
    clearInterval(timer)
  }
}
