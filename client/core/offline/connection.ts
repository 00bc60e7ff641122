import { apiUrl } from '../settings.ts'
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
    return response.ok
  } catch {
    return false
  }
}

export async function probeConnection(): Promise<boolean> {
  const isOnline = await checkApiHealth()
  appSyncManager.setNetworkOnline(isOnline)
  return isOnline
}

/** Keeps an eye on the connection until the returned function is called. */
export function watchConnection(): () => void {
  const controller = new AbortController()
  const { signal } = controller
  const probeWhileOffline = () => {
    if (!appSyncManager.isNetworkOnline() && document.visibilityState === 'visible') void probeConnection()
  }
  const leave = () => {
    appSyncManager.setNetworkOnline(false)
    void probeConnection()
  }
  window.addEventListener('online', () => appSyncManager.setNetworkOnline(true), { signal })
  window.addEventListener('offline', leave, { signal })
  document.addEventListener('visibilitychange', probeWhileOffline, { signal })
  const timer = setInterval(probeWhileOffline, probeEvery)
  if (!navigator.onLine) leave()
  return () => {
    controller.abort()
    clearInterval(timer)
  }
}
