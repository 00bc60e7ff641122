import { authStore, keepPageWhile } from '#client/core/auth/session.ts'
import { tellFailuresIn } from '#client/core/errors/report.ts'
import { desktopBridge, phoneBridge } from '#client/core/platform/bridges.ts'
import { syncPreferencesFromServer } from '#client/core/preferences/index.ts'
import { legalOrigin } from '#client/core/settings.ts'
import { isUsSite } from '#client/core/sites.ts'
import { migrateLegacyStorage } from '#client/core/storage.ts'
import { fetchLiveBuild, isSiteWithinReach } from '#client/shell/recovery/live-build.ts'
import {
  deleteResponseCaches,
  guardedReload,
  type ReloadReason,
  stripReloadMarker,
} from '#client/shell/recovery/reload-guard.ts'
import { hasUnsavedWork, isWorkUnsavedAnywhere } from '#client/shell/unsaved-work.ts'
import { hasCoarsePointer } from '#client/ui/use-layout-class.ts'
import { whenIdle } from '#client/ui/when-idle.ts'
import { checkBuildVersion, compiledBuildId, stripBuildMarker } from './build-check.ts'
import { installFatalOverlay } from './fatal-overlay.ts'
import { registerServiceWorker } from './offline-worker.ts'
import { openPageAt } from './pages.ts'

async function reloadFreshly(reason: ReloadReason): Promise<void> {
  if (!(await isWorkUnsavedAnywhere())) await deleteResponseCaches()
  guardedReload(reason)
}

/** A script of an older deployment that misses what a newer one defines. Extensions make the same noise. */
async function onScriptError({ message, filename }: ErrorEvent) {
  if (!message.includes('is not defined') || !filename.startsWith(location.origin)) return
  console.error('[Zelmora] Detected stale bundle error:', message)
  if (await isSiteWithinReach()) await reloadFreshly('stale-bundle-error')
}

/** A file of the very build that the site serves was lost on the way: whoever needs it asks again. */
async function onPreloadError({ payload }: WindowEventMap['vite:preloadError']) {
  const live = await fetchLiveBuild().catch(() => undefined)
  if (!live || live === compiledBuildId) return
  console.error('[Zelmora] Stale module chunk detected:', payload?.message || 'unknown preload error')
  await reloadFreshly('preload-error')
}

const isSomebodyHere = () => authStore.getState().user !== null

/** Resolves once somebody is signed in: who only looks at the sign-in page has nothing to go on with offline. */
const somebodyHere = () =>
  new Promise<void>((come) => {
    if (isSomebodyHere()) return come()
    const stop = authStore.subscribe(() => {
      if (!isSomebodyHere()) return
      stop()
      come()
    })
  })

const keepForOffline = () =>
  registerServiceWorker(compiledBuildId).catch((error: unknown) => console.warn('[Zelmora] No offline start:', error))

/** One after the other: the check may remove the very worker that is being registered. */
async function keepUpToDate(): Promise<void> {
  await checkBuildVersion()
  if (!navigator.serviceWorker?.controller) await somebodyHere()
  whenIdle(keepForOffline, 'offline-start')
}

const measurePage = () =>
  import('./web-vitals.ts').then(
    ({ startWebVitals }) => startWebVitals(),
    () => undefined,
  )

async function speakEnglish(): Promise<void> {
  const { inEnglish } = await import('#client/core/errors/english.ts')
  tellFailuresIn((error) => ({ text: inEnglish(error, 'That did not work. Check your connection and try again.') }))
}

const followStepBack = () =>
  import('#client/shell/phone/step-back.ts').then(
    (way) => way.followStepBack(),
    (error: unknown) => console.warn('[Zelmora] The way back stays as the system has it:', error),
  )

/** A page that is open to everyone goes on without its visitor's session. */
const needsItsUser = () => !openPageAt(location.pathname) && hasUnsavedWork()

/** What has to happen once, before anything is drawn. Nothing here waits for the network. */
export function startUp() {
  stripReloadMarker()
  stripBuildMarker()
  migrateLegacyStorage()
  void syncPreferencesFromServer()
  if (isUsSite()) void speakEnglish()
  if (import.meta.env.PROD) void keepUpToDate()
  window.addEventListener('error', onScriptError)
  window.addEventListener('vite:preloadError', onPreloadError)
  window.addEventListener('load', () => whenIdle(measurePage), { once: true })
  if (phoneBridge() || desktopBridge()) installFatalOverlay()
  // Elsewhere there is no second window of this site to sign in.
  else if (location.origin !== legalOrigin) keepPageWhile(needsItsUser)
  if (phoneBridge() || hasCoarsePointer()) void followStepBack()
}
