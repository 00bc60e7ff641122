/*
 * Runs the reload rules against a stubbed fetch and a mocked goTo, so that a test sees the address
 * that would be loaded while its own page stays. The guard keeps its memory in session storage and
 * its marker in the address, so both are put back before each test.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { watchUnsavedWork } from '../unsaved-work.ts'
import { isStaleChunkError, recordReloadAttempt, recoverFromStaleChunk, stripReloadMarker } from './reload-guard.ts'

const site = vi.fn<() => Promise<Response>>()
vi.stubGlobal('fetch', site)
const reload = vi.hoisted(() => vi.fn())
vi.mock('./go-to.ts', () => ({ goTo: reload }))

beforeEach(() => {
  sessionStorage.clear()
  reload.mockClear()
  history.replaceState(null, '', '/ledger?account=1001')
  // Set anew each time, because the offline test leaves a rejecting fetch behind.
  site.mockImplementation(async () => Response.json({ build: 'b' }))
})

/**
 * A timer fires after the promises that are ready have run, by which time the stubbed recovery has
 * come to its end.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve))

test('the page is reloaded once in twenty seconds, whoever asks', () => {
  expect(recordReloadAttempt('build-version-mismatch', 1000)).toBe(true)
  // 20,999 − 1,000 is 19,999 and still inside the window; at 21,000 the difference is the full
  // 20,000, which no longer counts as recent.
  expect(recordReloadAttempt('preload-error', 20_999)).toBe(false)
  expect(recordReloadAttempt('preload-error', 21_000)).toBe(true)
})

test('a page of an older deployment loads the new one, once', async () => {
  const givenUp = vi.fn()
  expect(recoverFromStaleChunk(givenUp)).toBe(true)
  await settled()
  expect(reload).toHaveBeenCalledWith(expect.stringMatching(/\/ledger\?account=1001&_zelm_reload=\d+$/))
  expect(recoverFromStaleChunk(givenUp)).toBe(false)
  expect(givenUp).not.toHaveBeenCalled()

  history.replaceState(null, '', '/ledger?account=1001&_zelm_reload=1')
  stripReloadMarker()
  expect(location.search).toBe('?account=1001')
  // Stands for the twenty seconds going by; the other key went with the marker.
  sessionStorage.removeItem('zelm-reload-attempt')
  expect(recoverFromStaleChunk(givenUp)).toBe(true)
})

test('nothing is reloaded while the site is out of reach, and the next failure may try again', async () => {
  site.mockRejectedValue(new TypeError('offline'))
  const givenUp = vi.fn()
  recoverFromStaleChunk(givenUp)
  await settled()
  expect(givenUp).toHaveBeenCalled()
  expect(reload).not.toHaveBeenCalled()
  expect(recoverFromStaleChunk(givenUp)).toBe(true)
})

test('unsaved work comes before a new deployment', async () => {
  const stop = watchUnsavedWork(() => true)
  expect(recoverFromStaleChunk(vi.fn())).toBe(false)
  stop()
  expect(recoverFromStaleChunk(vi.fn())).toBe(true)
})

test.each([
  [new TypeError('Failed to fetch dynamically imported module: https://x/assets/ledger.js'), true],
  [new Error('Unable to preload CSS for /assets/a.css'), true],
  [new TypeError('x is undefined'), false],
  [undefined, false],
])('%s', (error, isStale) => expect(isStaleChunkError(error)).toBe(isStale))
