import { beforeEach, expect, test, vi } from 'vitest'

// Has to come before the import further down: the module reads the id as soon as it is evaluated.
vi.stubGlobal('__BUILD_ID__', 'present')
const site = vi.fn<() => Promise<Response>>()
vi.stubGlobal('fetch', site)
const goTo = vi.hoisted(() => vi.fn())
vi.mock('#client/shell/recovery/go-to.ts', () => ({ goTo }))
const { checkBuildVersion } = await import('./build-check.ts')

const key = 'zelm-build-version'

beforeEach(() => {
  localStorage.clear()
  sessionStorage.clear()
  goTo.mockClear()
  vi.spyOn(console, 'warn').mockImplementation(() => undefined)
})

test.each([
  ['a first visit', null, 'present', undefined],
  ['nothing new', 'present', 'present', undefined],
  ['a newer deployment', 'present', 'newer', 'newer'],
  ['a page newer than the kept one', 'older', 'present', 'present'],
  ['no answer', 'older', undefined, undefined],
])('%s', async (_, remembered, live, reloadedFor) => {
  if (remembered) localStorage.setItem(key, remembered)
  site.mockImplementation(async () => {
    if (!live) throw new TypeError('offline')
    return Response.json({ build: live })
  })
  await checkBuildVersion()
  // With “older” kept and “present” live, the compiled id is stored and a reload follows; without
  // an answer it is stored too, but nothing reloads.
  expect(localStorage.getItem(key)).toBe(reloadedFor ?? 'present')
  if (reloadedFor) expect(goTo).toHaveBeenCalledWith(expect.stringContaining(`_zelm_build=${reloadedFor}`))
  else expect(goTo).not.toHaveBeenCalled()
})

test('a server that keeps naming a foreign build gets one reload', async () => {
  site.mockImplementation(async () => Response.json({ build: 'foreign' }))
  for (let load = 0; load < 4; load += 1) await checkBuildVersion()
  expect(goTo).toHaveBeenCalledTimes(1)
})

test('while another page has unsaved work, the files of its build stay', async () => {
  site.mockImplementation(async () => Response.json({ build: 'newer' }))
  const held = [{ name: 'zelm-unsaved-work' }]
  Object.assign(navigator, { locks: { query: async () => ({ held }) } })
  await checkBuildVersion()
  expect(goTo).not.toHaveBeenCalled()
  // Empties the very array that the lock query returns, so the second check finds no unsaved work.
  held.pop()
  await checkBuildVersion()
  expect(goTo).toHaveBeenCalled()
})
