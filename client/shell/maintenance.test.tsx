/*
 * Follows the maintenance flag from the refusal that sets it to the answer that clears it. The
 * service is simulated, and the flag lives in a store shared by the tests, so it is reset after
 * each one.
 */
import { act, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { AuthProvider } from '#client/core/auth/auth-provider.tsx'
import { apiFetch } from '#client/core/request/api-fetch.ts'
import { maintenanceStore, setMaintenance } from '#client/core/request/maintenance.ts'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import MaintenancePage from './maintenance-page.tsx'

/**
 * A function, so that each request gets a fresh response; a body can be read only once.
 */
const closed = () => json({ code: 'MAINTENANCE', message: '系统正在维护，请稍后再试' }, 503)
const { getState } = maintenanceStore

beforeEach(() => void vi.spyOn(console, 'error').mockImplementation(() => undefined))
afterEach(() => {
  setMaintenance(false)
  vi.useRealTimers()
})

it('is noticed by the first refusal, which isn’t repeated', async () => {
  const sent = serve({ 'GET /api/accounts': closed })
  await expect(apiFetch('/api/accounts', { headers: { 'x-workspace-id': 'w1' } })).rejects.toThrow('系统正在维护')
  expect(sent).toHaveLength(1)
  expect(getState().isOn).toBe(true)
})

it('is looked for again each minute, until the pages can go on', async () => {
  // Lets the fake clock also move with real time, so waits that rely on timers don't hang.
  vi.useFakeTimers({ shouldAdvanceTime: true })
  let isOver = false
  const sent = serve({ 'GET /api/workspaces': () => (isOver ? json([]) : closed()) })
  setMaintenance(true)
  openScreen(
    <AuthProvider>
      <MaintenancePage />
    </AuthProvider>,
  )
  expect(screen.getByRole('heading', { name: '系统维护中' })).toBeTruthy()
  const looks = () => sent.filter(({ path }) => path === '/api/workspaces').length
  const aMinute = () => act(() => vi.advanceTimersByTimeAsync(60_000))
  await aMinute()
  // Exactly one look after 60 seconds: mounting sends none, the first tick sends one, and its 503
  // leaves the flag on.
  expect([looks(), getState().isOn]).toEqual([1, true])
  isOver = true
  await aMinute()
  // The second tick gets an empty list, which counts as success, so `goOn` clears the flag.
  expect(getState().isOn).toBe(false)
})
