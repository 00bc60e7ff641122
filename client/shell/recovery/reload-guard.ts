/*
 * Decides whether the page may reload itself, and remembers in session storage that it did, since
 * that outlives the reload in the same tab. Plain requests go through guardedReload; a page with
 * outdated modules goes through recoverFromStaleChunk, which also asks whether the site answers
 * and clears the caches first. Both respect unsaved work and share one time window through
 * recordReloadAttempt. The marker in the address tells the next page that a recovery brought it
 * here, and stripReloadMarker then allows another one.
 */
import { hasUnsavedWork } from '../unsaved-work.ts'
import { goTo } from './go-to.ts'
import { isSiteWithinReach } from './live-build.ts'

export type ReloadReason =
  'build-version-mismatch' | 'stale-bundle-error' | 'preload-error' | 'service-worker-update' | 'stale-chunk-recovery'

interface ReloadAttempt {
  reason: string
  at: number
}

const attemptKey = 'zelm-reload-attempt'
const recoveredKey = 'zelm-stale-chunk-recovered'
const marker = '_zelm_reload'
const ReloadGuardWindow = 20_000

const StaleChunkPhrases = [
  'failed to fetch dynamically imported module',
  'importing a module script failed',
  'error loading dynamically imported module',
  'failed to load module script',
  'unable to preload css',
  'dynamically imported module',
]

/**
 * Reading sessionStorage can itself throw where the browser denies it, so even that stands inside
 * the try. The caller names the answer for that case.
 */
function withSession<T>(use: (session: Storage) => T, refused: T): T {
  try {
    return use(sessionStorage)
  } catch {
    return refused
  }
}

export function addressWith(parameter: string, value: string): string {
  const address = new URL(location.href)
  address.searchParams.set(parameter, value)
  return address.href
}

/** True when the address carried the parameter. */
export function stripFromAddress(parameter: string): boolean {
  const address = new URL(location.href)
  if (!address.searchParams.has(parameter)) return false
  address.searchParams.delete(parameter)
  // The present state is passed on, so that what the router has stored with this history entry
  // isn't lost.
  history.replaceState(history.state, '', address)
  return true
}

export function stripReloadMarker() {
  if (stripFromAddress(marker)) withSession((session) => session.removeItem(recoveredKey), undefined)
}

export function readLastReloadAttempt(): ReloadAttempt | null {
  const stored = withSession((session) => session.getItem(attemptKey), null)
  // With nothing stored, JSON.parse yields null and taking it apart throws; that ends in the catch
  // like broken JSON does, as no attempt.
  try {
    const { reason, at } = JSON.parse(stored ?? 'null') as Partial<ReloadAttempt>
    return typeof at === 'number' ? { reason: reason || 'stale-bundle-error', at } : null
  } catch {
    return null
  }
}

export function reloadedRecently(now: number): boolean {
  const last = readLastReloadAttempt()
  return last !== null && now - last.at < ReloadGuardWindow
}

/** Whatever asks for a reload, the page gets one in twenty seconds; without session storage it gets none. */
export function recordReloadAttempt(reason: ReloadReason, now = Date.now()): boolean {
  if (reloadedRecently(now)) return false
  return withSession((session) => {
    session.setItem(attemptKey, JSON.stringify({ reason, at: now }))
    return true
  }, false)
}

export function guardedReload(reason: ReloadReason, url = location.href): boolean {
  // Asked before the attempt is recorded, so a reload refused for unsaved work doesn't use up the
  // window.
  if (hasUnsavedWork()) {
    console.warn(`[reload] skipped (${reason}): there is unsaved work on this page`)
    return false
  }
  if (!recordReloadAttempt(reason)) {
    console.warn(`[reload] skipped (${reason}): a reload already happened recently`)
    return false
  }
  goTo(url)
  return true
}

export function isStaleChunkError(error: unknown): boolean {
  // Lower-cased because the phrases are, and browsers word and capitalize this error differently.
  const message = (error instanceof Error ? error.message : String(error ?? '')).toLowerCase()
  return StaleChunkPhrases.some((phrase) => message.includes(phrase))
}

export async function deleteResponseCaches(): Promise<void> {
  if (!('caches' in globalThis)) return
  try {
    await Promise.all((await caches.keys()).map((name) => caches.delete(name)))
  } catch {
    // A cache that can't be deleted is no reason to stay on an old build.
  }
}

export async function purgeCachesAndUpdateServiceWorker(): Promise<void> {
  await deleteResponseCaches()
  try {
    const workers = (await navigator.serviceWorker?.getRegistrations()) ?? []
    await Promise.all(workers.map((worker) => worker.update()))
  } catch {
    // The browser looks for an update by itself before long.
  }
}

/**
 * Reloads a page whose modules belong to an older deployment. True when the reload has been started;
 * `givenUp` is called when it turns out that the site can't be reached.
 */
export function recoverFromStaleChunk(givenUp: () => void): boolean {
  if (hasUnsavedWork()) return false
  const isFirst = withSession((session) => {
    if (session.getItem(recoveredKey)) return false
    session.setItem(recoveredKey, '1')
    return true
  }, false)
  if (!isFirst || !recordReloadAttempt('stale-chunk-recovery')) return false

  // The caller has its true before this is known. Failures while purging are swallowed there, so
  // they don't keep goTo from being called.
  void isSiteWithinReach().then(async (reachable) => {
    if (reachable) {
      await purgeCachesAndUpdateServiceWorker()
      goTo(addressWith(marker, String(Date.now())))
      return
    }
    // Nothing was reloaded, so both traces go; either one left behind would refuse the next try.
    withSession((session) => {
      session.removeItem(recoveredKey)
      session.removeItem(attemptKey)
    }, undefined)
    givenUp()
  })
  return true
}
