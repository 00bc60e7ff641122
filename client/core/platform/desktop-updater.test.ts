/*
 * Runs the update watcher on fake time against a fake desktop bridge and a mocked toaster. `check`
 * decides which version is found, `shown` lists the titles of the messages so far, and `press`
 * clicks the button of the latest one, so a test goes from check to offer to installation without
 * real waiting.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { toast } from '#client/ui/toaster.tsx'
import { setAgentStreamActive } from '../agent-activity.ts'
import { watchForUpdates } from './desktop-updater.ts'

vi.mock('#client/ui/toaster.tsx', () => ({ toast: vi.fn(), dismissToast: vi.fn() }))

const minute = 60_000
const shown = () => vi.mocked(toast).mock.calls.map(([title]) => title)
const press = () => vi.mocked(toast).mock.lastCall?.[1]?.action?.onClick()
const update = { version: '2.0', downloadAndInstall: vi.fn(async () => undefined) }
const check = vi.fn(async () => update)
let stop: () => void

beforeEach(() => {
  vi.useFakeTimers()
  vi.clearAllMocks()
  window.zelmoraDesktop = { invoke: async () => undefined, updater: { check } }
  stop = watchForUpdates()
})
afterEach(() => {
  // A test may have stopped the watcher already, so the stop function has to bear a second call.
  stop()
  setAgentStreamActive(false)
  vi.useRealTimers()
})

it('offers each version once, and a newer one again', async () => {
  await vi.advanceTimersByTimeAsync(minute)
  // The checks fall at minutes 1, 360 and 720. The second finds 2.0 again and stays silent; the
  // third finds 2.1.
  await vi.advanceTimersByTimeAsync(360 * minute)
  check.mockResolvedValueOnce({ ...update, version: '2.1' })
  await vi.advanceTimersByTimeAsync(360 * minute)
  expect(shown()).toEqual(['发现新版本 2.0', '发现新版本 2.1'])
})

it('waits until the agent has finished its answer', async () => {
  setAgentStreamActive(true)
  await vi.advanceTimersByTimeAsync(minute)
  expect(shown()).toEqual([])
  // The update found meanwhile was kept, so the end of the answer brings the offer at once,
  // without another check.
  setAgentStreamActive(false)
  expect(shown()).toEqual(['发现新版本 2.0'])
})

it('installs on a click, and once more after a failure', async () => {
  await vi.advanceTimersByTimeAsync(minute)
  const offer = vi.mocked(toast).mock.lastCall?.[1]?.id
  update.downloadAndInstall.mockRejectedValueOnce(new Error('磁盘已满'))
  press()
  // No time passes here; the wait only lets the rejected installation reach its error message.
  await vi.advanceTimersByTimeAsync(0)
  expect(vi.mocked(toast)).toHaveBeenLastCalledWith(
    '更新失败',
    expect.objectContaining({ description: '磁盘已满。可以稍后重试。' }),
  )
  // The pressed message is still on its way out, and would take along what bears its id.
  expect(vi.mocked(toast).mock.lastCall?.[1]?.id).not.toBe(offer)
  press()
  await vi.advanceTimersByTimeAsync(0)
  expect(shown().at(-1)).toBe('更新已安装')
})

it('keeps quiet about a check that failed, and about everything once it is over', async () => {
  check.mockRejectedValueOnce(new Error('offline'))
  await vi.advanceTimersByTimeAsync(minute)
  stop()
  await vi.advanceTimersByTimeAsync(360 * minute)
  expect(shown()).toEqual([])
})
