/*
 * Makes the first `newContext` fail and the second succeed, to show that a rejected window isn't
 * kept for its task.
 */
import type { Browser } from 'playwright-core'
import { expect, it, vi } from 'vitest'
import { PortalWindows } from './windows.ts'

it('opens a new window after one that failed to open', async () => {
  const context = { route: async () => undefined, on: () => undefined, pages: () => [] }
  const newContext = vi.fn().mockRejectedValueOnce(new Error('no memory')).mockResolvedValue(context)
  // `once` returns the browser itself, because `PortalWindows` keeps whatever that call gives
  // back.
  const browser = { newContext, once: () => browser } as unknown as Browser
  const portal = new PortalWindows(async () => browser)
  const run = { taskId: 'task', runtimeRunId: 'run' }
  await expect(portal.begin(run)).rejects.toThrow('no memory')
  await portal.begin(run)
  expect((await portal.of(run)).runtimeRunId).toBe('run')
})
