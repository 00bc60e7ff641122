import { type Metric, onCLS, onFCP, onINP, onLCP, onTTFB } from 'web-vitals'
import { appLogger } from '#client/core/logger.ts'
import { apiUrl } from '#client/core/settings.ts'
import { usageApi } from '#domain/usage/api.ts'

const endpoint = apiUrl(usageApi.webVital.path)

/** Where the reader came from, without queries: they may hold what is nobody's business. */
export function referrerForReport(referrer: string): string | undefined {
  if (!referrer || !URL.canParse(referrer, location.origin)) return undefined
  const { origin, pathname } = new URL(referrer, location.origin)
  return origin === location.origin ? pathname : origin + pathname
}

async function post(name: string, body: string): Promise<void> {
  appLogger.debug('[WebVitals] sendBeacon failed, falling back to fetch')
  try {
    const headers = { 'Content-Type': 'application/json' }
    const { ok, status, statusText } = await fetch(endpoint, { method: 'POST', headers, body, keepalive: true })
    if (ok) appLogger.debug('[WebVitals] fetch success', { name, status })
    else appLogger.error('[WebVitals] fetch failed', undefined, { name, status, statusText })
  } catch (error) {
    appLogger.error('[WebVitals] fetch error', error, { name })
  }
}

/** A beacon still arrives when the page is just being closed. */
export function reportWebVital({ name, value, rating, delta, id, navigationType }: Metric): void {
  try {
    const referrer = referrerForReport(document.referrer)
    const url = location.pathname || '/'
    const body = JSON.stringify({ name, value, rating, delta, id, navigationType, url, referrer, ts: Date.now() })
    appLogger.debug('[WebVitals] Reporting metric', { name, value, rating, endpoint })
    if (navigator.sendBeacon?.(endpoint, new Blob([body], { type: 'application/json' }))) {
      appLogger.debug('[WebVitals] sendBeacon success', { name })
    } else void post(name, body)
  } catch (error) {
    appLogger.error('[WebVitals] report error', error, { name })
  }
}

/** The measures reach back to the beginning of the page load, so all this can come after everything else. */
export function startWebVitals(): void {
  for (const onChange of [onCLS, onINP, onLCP]) onChange(reportWebVital, { reportAllChanges: true })
  for (const onFinal of [onFCP, onTTFB]) onFinal(reportWebVital)
}
