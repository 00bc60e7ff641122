import type { QueryCacheNotifyEvent } from '@tanstack/react-query'
import { queryClient } from '../query/client.ts'
import { apiUrl } from '../settings.ts'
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

/** The service may be away while the network is there. */
function probeAfterFailure(event: QueryCacheNotifyEvent): void {
  if (event.type !== 'updated' || event.action.type !== 'failed') return
  if (appSyncManager.isNetworkOnline() && isOutOfReach(event.action.error)) void probeConnection()
}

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
  const stopListening = queryClient.getQueryCache().subscribe(probeAfterFailure)
  const timer = setInterval(probeWhileOffline, probeEvery)
  if (!navigator.onLine) leave()
  return () => {
    controller.abort()
    stopListening()
    clearInterval(timer)
  }
}
