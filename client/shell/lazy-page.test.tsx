// @vitest-environment jsdom
import { act, Suspense } from 'react'
import { createRoot } from 'react-dom/client'
import { expect, test, vi } from 'vitest'
import { lazyPage } from './lazy-page.ts'
import { ErrorBoundary } from './recovery/error-boundary.tsx'

Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true })

test('a page that could not be fetched is asked for again with "重试"', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => undefined)
  const fetchPage = vi.fn(async () => ({ default: () => <p>总账</p> }))
  fetchPage.mockRejectedValueOnce(new TypeError('connection lost'))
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
  expect(box.textContent).toContain('connection lost')
  await act(async () => [...box.querySelectorAll('button')].at(-1)?.click())
  expect(box.textContent).toBe('总账')
})
