import { beforeEach, expect, it, vi } from 'vitest'
import type { LocalRunResult } from '#domain/agent/local/desktop.ts'
import { isAwaitingSync, LocalRunRegistry, LocalRunRegistryCache } from './run-registry.ts'

const id = (digit: number) => `${String(digit).repeat(8)}-1111-4111-8111-111111111111`
const result: LocalRunResult = {
  status: 'completed',
  persisted: true,
  runId: id(1),
  sessionId: id(2),
  chatId: id(3),
  jurisdiction: 'CN',
}
const admission = { runId: id(1), sessionId: id(2), chatId: id(3), workspaceKey: 'w', jurisdiction: 'CN' as const }
const given = { sessionId: 'local:s', workspaceKey: 'w' }

beforeEach(() => localStorage.clear())
const registry = () => new LocalRunRegistry('runs', localStorage)

/** A run that ends when the test says so. */
function begun(runs: LocalRunRegistry, runId: string, more: object = {}) {
  let resolve = (_: LocalRunResult) => {}
  let reject = (_: Error) => {}
  const execution = new Promise<LocalRunResult>((...ends) => {
    ;[resolve, reject] = ends
  })
  return { resolve, reject, ended: runs.start({ id: runId, ...given, execute: () => execution, ...more }) }
}

it('tells what a restart has cut off as failed, and takes no id twice', async () => {
  const before = registry()
  await before.start({ id: 'a', ...given, execute: async () => result })
  void begun(before, 'b')
  const after = registry()
  expect(after.get('a')).toMatchObject({ status: 'completed', result })
  expect(after.get('b')).toMatchObject({
    status: 'failed',
    error: 'Desktop 重启后该运行未自动重放，请手动重试',
  })
  expect(await after.cancel('b')).toBe(false)
  await expect(begun(after, 'a').ended).rejects.toThrow('本地请求 ID 已存在，不能覆盖或重放')
})

it('goes on when the agent can’t stop, and keeps what it brought when it could', async () => {
  const runs = registry()
  const answers = [false, true]
  const cancel = vi.fn(async () => answers.shift() ?? true)
  const run = begun(runs, 'a', { cancel, retainCancelledResult: true })
  expect(await Promise.all([runs.cancel('a'), runs.cancel('a')])).toEqual([false, false])
  expect(cancel).toHaveBeenCalledOnce()
  expect(runs.get('a')?.status).toBe('running')
  expect(await runs.cancel('a')).toBe(true)
  expect(runs.get('a')).toMatchObject({ status: 'cancelled', result: null })
  run.resolve(result)
  expect(await run.ended).toMatchObject({ status: 'cancelled', result })
})

it('binds a run to one admission, while it is under way', async () => {
  const runs = registry()
  const run = begun(runs, 'a')
  for (const other of [{ jurisdiction: 'TW' as 'CN' }, { runId: 'x' }, { workspaceKey: 'other' }]) {
    expect(() => runs.bindAdmission('a', { ...admission, ...other })).toThrow('本地请求准入身份不匹配')
  }
  runs.bindAdmission('a', admission)
  runs.bindAdmission('a', admission)
  expect(runs.get('a')).toMatchObject({ canonicalRunId: id(1), sessionId: id(2) })
  expect(() => runs.bindAdmission('a', { ...admission, runId: id(9) })).toThrow('本地请求准入身份不匹配')
  expect(() => runs.replaceTerminalResult('a', result, 'completed')).toThrow('只有已结束的本地请求可以更新终态回执')
  run.reject(new Error('坏了'))
  expect(await run.ended).toMatchObject({ status: 'failed', error: '坏了' })
  await runs.start({ id: 'b', ...given, execute: async () => result })
  expect(() => runs.bindAdmission('b', admission)).toThrow('已结束的本地请求不能重新准入')
})

it('forgets the oldest ended runs, but none whose outcome the service may still take', async () => {
  const runs = registry()
  const run = (name: string, more: Partial<LocalRunResult>) =>
    runs.start({ id: name, ...given, execute: async () => ({ ...result, ...more }) })
  const [late, early] = ['2999-01-01T00:00:00Z', '2020-01-01T00:00:00Z']
  await run('waiting', { persisted: false, leaseExpiresAt: late })
  await run('lapsed', { persisted: false, leaseExpiresAt: early })
  expect(runs.list().map(isAwaitingSync)).toEqual([true, false])
  for (let count = 0; count < 200; count++) await run(`run ${count}`, {})
  expect(runs.list()).toHaveLength(201)
  expect(runs.get('waiting')).not.toBeNull()
  expect(runs.get('lapsed')).toBeNull()
})

it('keeps an answer that finds the storage full', async () => {
  const storage = {
    getItem: () => null,
    setItem: () => {
      throw new DOMException('full', 'QuotaExceededError')
    },
  }
  const runs = new LocalRunRegistry('runs', storage)
  expect(await runs.start({ ...given, execute: async () => result })).toMatchObject({ status: 'completed', result })
})

it('drops the registry used longest ago, unless something of it is still under way', () => {
  expect(() => new LocalRunRegistryCache(localStorage, 0)).toThrow('Registry capacity must be positive')
  const cache = new LocalRunRegistryCache(localStorage, 2)
  const [a, b] = [cache.activate('a'), cache.activate('b')]
  void begun(a, 'x')
  const release = cache.retain(b)
  cache.activate('c')
  expect([cache.activate('a'), cache.activate('b')]).toEqual([a, b])
  release()
  release()
  cache.activate('c')
  expect(cache.activate('a')).toBe(a)
  expect(cache.activate('b')).not.toBe(b)
})
