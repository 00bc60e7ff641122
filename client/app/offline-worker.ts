import { desktopBridge, hasNativeBridge } from '#client/core/platform/bridges.ts'
import { repeatEarlyReads } from '#client/core/request/early-reads.ts'
import { StorageKeys, writeStored } from '#client/core/storage.ts'
import { fetchLiveBuild } from '#client/shell/recovery/live-build.ts'
import { guardedReload } from '#client/shell/recovery/reload-guard.ts'
import { hasUnsavedWork, holdWhile } from '#client/shell/unsaved-work.ts'

const lookForUpdatesEvery = 3_600_000
const lookForQuietEvery = 60_000

interface Surroundings {
  protocol: string
  isSupported: boolean
  hasDesktopBridge: boolean
  hasPhoneBridge: boolean
}

/** The shells bring the client along and update it themselves. */
export const shouldRegisterServiceWorker = (given: Surroundings): boolean =>
  ['http:', 'https:'].includes(given.protocol) && given.isSupported && !given.hasDesktopBridge && !given.hasPhoneBridge

/** A reload would disturb the pages that hold this lock together. Who gets it alone may renew them all. */
const atWork = 'zelm-at-work'

const isQuiet = (): boolean => document.visibilityState === 'hidden' && !hasUnsavedWork()

/** Lets a waiting worker take over. The build is noted first, so that the reload doesn't look like a stale cache. */
async function activate(waiting: ServiceWorker): Promise<void> {
  const live = await fetchLiveBuild()
  if (live) writeStored(StorageKeys.BUILD_VERSION, live)
  waiting.postMessage({ type: 'SKIP_WAITING' })
}

/** A browser's first page began before its worker, and comes under it as soon as that has all files. */
async function bringUnderWorker({ ready }: ServiceWorkerContainer): Promise<void> {
  const { active } = await ready
  active?.postMessage({ type: 'TAKE_OVER' })
}

/**
 * Keeps the client startable without a network. A new deployment takes over at a moment when all open pages are out of
 * sight and hold no unsaved work; whoever opens the client anew gets it at once.
 */
export async function registerServiceWorker(build: string): Promise<void> {
  const { protocol } = location
  const [hasDesktopBridge, hasPhoneBridge] = [desktopBridge() !== undefined, hasNativeBridge()]
  const isSupported = 'serviceWorker' in navigator && 'locks' in navigator
  if (!shouldRegisterServiceWorker({ protocol, isSupported, hasDesktopBridge, hasPhoneBridge })) return

  const { serviceWorker, locks } = navigator
  const registration = await serviceWorker.register('/sw.js')
  let hasWorker = serviceWorker.controller !== null
  serviceWorker.addEventListener('controllerchange', () => {
    if (hasWorker) guardedReload('service-worker-update')
    else void repeatEarlyReads()
    hasWorker = true
  })

  for (const worker of [registration.active, registration.waiting]) {
    worker?.postMessage({ type: 'RESTORE_FILES', build })
  }

  const lookForUpdate = () => void registration.update().catch(() => undefined)
  const follow = holdWhile(() => !isQuiet(), atWork)
  const lookForQuiet = () => {
    follow()
    const { waiting } = registration
    if (!waiting || !isQuiet()) return
    void locks.request(atWork, { ifAvailable: true }, (lock) => lock && activate(waiting)).catch(() => undefined)
  }
  follow()
  setInterval(lookForUpdate, lookForUpdatesEvery)
  setInterval(lookForQuiet, lookForQuietEvery)
  document.addEventListener('visibilitychange', () => {
    follow()
    if (document.visibilityState === 'visible') lookForUpdate()
  })
  if (hasWorker) await repeatEarlyReads()
  else await bringUnderWorker(serviceWorker)
}
