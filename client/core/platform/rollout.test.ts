/*
 * Checks how loosely typed build settings become a rollout, and whom that rollout admits. The
 * first table covers parsing with its limits and defaults; the second test fixes the hash by known
 * values and then uses them to probe the percentage.
 */
import { expect, test } from 'vitest'
import { isLocalExecutorRolloutEnabled, readRolloutSettings, rolloutBucket } from './rollout.ts'

const none = { enabled: false, workspaceAllowlist: [], percentage: 0 }

test.each([
  [{}, none],
  [{ flag: 'TRUE' }, none],
  [{ flag: 'yes' }, none],
  [
    { flag: '1', percentage: '37.9' },
    { ...none, enabled: true, percentage: 37 },
  ],
  [
    { isDevelopment: true, percentage: 150 },
    { ...none, enabled: true, percentage: 100 },
  ],
  [{ percentage: -5 }, none],
  [{ percentage: 'half' }, none],
  [{ workspaces: ' w1 ,, w2,w1' }, { ...none, workspaceAllowlist: ['w1', 'w2'] }],
])('settings %j', (build, settings) => {
  expect(readRolloutSettings(build)).toEqual(settings)
})

test('a company falls into the same hundredth each time, and the list goes before it', () => {
  const ids = ['a', 'abc', '00000000-0000-0000-0000-000000000000']
  expect(ids.map(rolloutBucket)).toEqual([20, 31, 57])
  const admitted = (settings: object) =>
    ['a', 'abc', ''].filter((id) => isLocalExecutorRolloutEnabled(id, { ...none, enabled: true, ...settings }))
  // The share is compared with "less than": `a` falls into 20, so 20 percent leaves it out, while
  // 32 admits both 20 and 31.
  expect(admitted({ percentage: 20 })).toEqual([])
  expect(admitted({ percentage: 32 })).toEqual(['a', 'abc'])
  expect(admitted({ workspaceAllowlist: ['a'] })).toEqual(['a'])
  // The switch stands above everything: when it is off, neither the list nor a full percentage
  // admits anybody.
  expect(admitted({ enabled: false, workspaceAllowlist: ['a'], percentage: 100 })).toEqual([])
})
