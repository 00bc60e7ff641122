/*
 * Checks that a page whose module failed to load can recover in place. Both tests render a lazy
 * page inside the error boundary, with a loader that fails once, and then look for the page's text
 * after a click or after the `online` event.
 */
import { act, Suspense } from 'react'
import { createRoot } from 'react-dom/client'
import { expect, test, vi } from 'vitest'
import { lazyPage } from './lazy-page.ts'
import { ErrorBoundary } from './recovery/error-boundary.tsx'

// React expects this flag before `act` is used, and warns without it.
Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true })

async function show(failure: string) {
  vi.spyOn(console, 'error').mockImplementation(() => undefined)
  const fetchPage = vi.fn(async () => ({ default: () => <p>总账</p> }))
  // Only the first call rejects; the next falls through to the working loader, so a second attempt
  // shows the page.
  fetchPage.mockRejectedValueOnce(new TypeError(failure))
  const { Page } = lazyPage(fetchPage)
  const box = document.body.appendChild(document.createElement('div'))
  await act(async () =>
    createRoot(box).render(
      <ErrorBoundary>
        <Suspense>
          <Page />
        </Suspense>
      </ErrorBoundary>,
    ),
  )
  return box
}

test('a page that could not be fetched is asked for again with "重试"', async () => {
  const box = await show('connection lost')
  expect(box.textContent).toContain('connection lost')
  // Takes the last button the boundary shows.
  await act(async () => [...box.querySelectorAll('button')].at(-1)?.click())
  expect(box.textContent).toBe('总账')
})

test('a page that was opened without a network comes by itself when there is one again', async () => {
  const network = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  // The page before it has just been loaded anew.
  sessionStorage.setItem('zelm-stale-chunk-recovered', '1')
  const box = await show('Failed to fetch dynamically imported module')
  expect(box.textContent).toContain('网络已断开')
  // The real `onLine` has to be back before the event is sent, or code that reads it would still
  // find no network.
  network.mockRestore()
  await act(async () => window.dispatchEvent(new Event('online')))
  expect(box.textContent).toBe('总账')
})
