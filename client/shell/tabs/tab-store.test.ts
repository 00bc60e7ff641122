/*
 * Exercises the tab store through its public actions, together with the address rules and the
 * route sync that feed it. Each test starts from a fresh workspace holding just the first tab, so
 * the expected lists begin with that tab unless a test moves it. Later tests reach into browser
 * storage and the clock, to cover reloads, repair of stored data and suspension of idle tabs.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { providePages } from '../pages.ts'
import { canonicalTabUrl } from './tab-path.ts'
import { sanitizeRestoredTabs, useTabStore } from './tab-store.ts'
import { showTabOf } from './use-route-tab-sync.ts'

const store = () => useTabStore.getState()
const paths = () => store().tabs.map((tab) => tab.path)
/**
 * The type is the same for every path, so in these tests two tabs differ by their path and context
 * alone. The path doubles as title, which shows later whether a title was kept.
 */
const open = (path: string) => store().openTab({ title: path, type: 'reports', path })

beforeEach(() => {
  providePages({ '/dashboard': { Page: () => null, load: async () => undefined } })
  // Setting the scope that is already there does nothing, so it goes through null first: that is
  // what throws away the tabs of the test before.
  store().setWorkspaceScope(null)
  store().setWorkspaceScope('user:company')
})

// The third row shows both rules at once: q is dropped as unknown, and tab comes before context
// because the result follows the allow list. The two periodId rows differ in the version digit
// alone, 4 against 6.
test.each([
  ['/journal-entries/detail?id=7', '/journal-entries/detail'],
  ['/custom-ledgers/new?mode=copy', '/custom-ledgers/new'],
  ['/custom-ledgers/new?mode=blank', '/custom-ledgers/new?mode=blank'],
  ['/reports?q=x&context=hk&tab=cash-flow', '/reports?tab=cash-flow&context=hk'],
  ['/reports?periodId=0b8f3a52-5d3c-4c9b-8b57-1c1c5d4f2a10', '/reports?periodId=0b8f3a52-5d3c-4c9b-8b57-1c1c5d4f2a10'],
  ['/reports?periodId=0b8f3a52-5d3c-6c9b-8b57-1c1c5d4f2a10', '/reports'],
  ['/ledger?tab=detail&account=1001', '/ledger?tab=detail'],
])('%s is kept as %s', (path, kept) => expect(canonicalTabUrl(path)).toBe(kept))

describe('opening', () => {
  test('the same page again comes back to its tab, which follows the address and keeps its title', () => {
    const id = open('/reports?tab=balance-sheet')
    open('/ledger')
    // A differing tab parameter doesn't make another tab, since just the context counts in the
    // comparison. The new title is ignored, and q doesn't reach the stored path.
    expect(store().openTab({ title: 'other', type: 'reports', path: '/reports?tab=cash-flow&q=1' })).toBe(id)
    expect(store().getActiveTab()).toMatchObject({
      path: '/reports?tab=cash-flow',
      title: '/reports?tab=balance-sheet',
    })
  })

  test('another business context is another tab', () => {
    open('/reports')
    open('/reports?context=hk')
    expect(paths()).toEqual(['/dashboard', '/reports', '/reports?context=hk'])
  })

  test('goes on when the storage is full', () => {
    // Both storages share this prototype, so neither the window's own copy nor the common one can
    // be written.
    vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
      throw new DOMException('full', 'QuotaExceededError')
    })
    vi.spyOn(console, 'warn').mockImplementation(() => undefined)
    open('/ledger')
    expect(paths()).toContain('/ledger')
    vi.restoreAllMocks()
  })
})

describe('closing', () => {
  test('the tab that takes the place comes to the front, after the last one its neighbour', () => {
    const [a, b, c] = ['/a', '/b', '/c'].map(open) as [string, string, string]
    store().switchTab(b)
    // With b at index 2 gone, c has moved to index 2 and takes over. When c goes too, index 2 lies
    // past the end, so the last remaining tab, a, is chosen.
    expect(store().closeTab(b)).toBe(c)
    expect(store().closeTab(c)).toBe(a)
  })

  test('the first tab stays', () => {
    const [home] = store().tabs
    store().closeTab(home?.id ?? '')
    expect(paths()).toEqual(['/dashboard'])
  })

  test('many at once spares pinned tabs and unsaved work', () => {
    const [a, b, c, d] = ['/a', '/b', '/c', '/d'].map(open) as [string, string, string, string]
    store().pinTab(b, true)
    store().setTabDirty(c, true)
    // The tab opened last, d, is in front and is closed here, so the front passes to a. The pinned
    // b and the unsaved c lie to the right as well, yet stay.
    store().closeTabsToRight(a)
    expect(paths()).toEqual(['/dashboard', '/a', '/b', '/c'])
    expect(store().getTabById(d)).toBeUndefined()
    expect(store().activeTabId).toBe(a)
    store().closeOtherTabs(b)
    expect(paths()).toEqual(['/dashboard', '/b', '/c'])
    expect(store().activeTabId).toBe(b)
  })
})

describe('the address', () => {
  test('opens its tab and finds it again, suspended or not', () => {
    showTabOf('/reports', '?tab=cash-flow')
    const id = store().activeTabId ?? ''
    showTabOf('/ledger', '')
    store().suspendTab(id)
    showTabOf('/reports', '?tab=balance-sheet')
    expect(store().getActiveTab()).toMatchObject({ id, path: '/reports?tab=balance-sheet', suspended: false })
    // The first tab, the reports and the ledger: the suspended tab was woken, not doubled.
    expect(store().tabs).toHaveLength(3)
  })

  test('of another section stays in the tab of its page', () => {
    showTabOf('/settings/workspace/general', '')
    showTabOf('/settings/workspace/members', '')
    expect(paths()).toEqual(['/dashboard', '/settings/workspace/members'])
  })

  test('of no page changes nothing', () => {
    const before = store().tabs
    showTabOf('/nowhere', '')
    // Compares the array itself, not its contents: even a rewrite with equal tabs would fail.
    expect(store().tabs).toBe(before)
  })
})

test('another company starts with its first tab only', () => {
  store().setTabDirty(open('/ledger'), true)
  // The scope is unchanged, so this call must leave the tabs alone.
  store().setWorkspaceScope('user:company')
  expect(paths()).toContain('/ledger')
  store().setWorkspaceScope('user:other')
  expect(paths()).toEqual(['/dashboard'])
  expect(store().dirtyTabs.size).toBe(0)
  store().setWorkspaceScope(null)
  expect(store()).toMatchObject({ tabs: [], activeTabId: null })
})

test('the first tab moves to a page of their own for those who may not open the usual one', () => {
  open('/ledger')
  const id = open('/expense-claims')
  // The page is already open, so its tab moves to the first place with its id, and the former
  // first tab is dropped. That tab wasn't in front, so the active id needs no change.
  store().moveHome('/expense-claims')
  expect(store().tabs.map(({ path, closable }) => [path, closable])).toEqual([
    ['/expense-claims', false],
    ['/ledger', true],
  ])
  expect(store().activeTabId).toBe(id)
})

test('whoever began elsewhere in an older build keeps that page in a tab like others', () => {
  store().moveHome('/journal-entries')
  // Here the former first tab is kept and was in front, so it stays in front although it is now
  // second.
  store().moveHome('/dashboard', true)
  expect(store().tabs.map(({ path, closable }) => [path, closable])).toEqual([
    ['/dashboard', false],
    ['/journal-entries', true],
  ])
  expect(store().getActiveTab()?.path).toBe('/journal-entries')
})

test('a reload finds the tabs of this window, whatever another one has stored since', async () => {
  open('/ledger')
  const others = JSON.stringify({ state: { tabs: [], activeTabId: null, workspaceScope: 'user:other' }, version: 0 })
  // Just the shared copy is overwritten, as another window would do; this window's session copy
  // still holds its own tabs and is read first.
  localStorage.setItem('tab-storage', others)
  await useTabStore.persist.rehydrate()
  expect(store().workspaceScope).toBe('user:company')
  expect(paths()).toEqual(['/dashboard', '/ledger'])

  // Without a session copy, as in a new window, reading falls through to the shared one.
  sessionStorage.clear()
  localStorage.setItem('tab-storage', others)
  await useTabStore.persist.rehydrate()
  expect(store().workspaceScope).toBe('user:other')
})

test('tabs idle for more than half an hour are suspended, but not those in use', () => {
  const ids = ['/a', '/b', '/c', '/d'].map(open) as [string, string, string, string]
  const now = Date.now()
  // The limit is a strict comparison, so the extra 60 milliseconds put even a tab opened at this
  // very moment past it. The last tab, /d, is spared for being in front.
  vi.spyOn(Date, 'now').mockReturnValue(now + 30 * 60_000 + 60)
  store().pinTab(ids[1], true)
  store().setTabDirty(ids[2], true)
  store().autoSuspendInactiveTabs()
  expect(ids.map((id) => store().getTabById(id)?.suspended)).toEqual([true, false, false, false])
  vi.restoreAllMocks()
})

test('stored tabs are repaired', () => {
  const tab = (id: string, path: unknown, title = id, type = 'reports') => ({ id, path, title, type })
  // The tabs d and e match, because tab isn't part of the comparison. The earlier d keeps its id
  // and title, but takes the path of e, which was in front, and becomes the active one. A blank
  // path removes b, and a blank title gives c the fallback name.
  const restored = sanitizeRestoredTabs({
    tabs: [
      tab('a', '/dashboard', '仪表盘', 'dashboard'),
      tab('b', '  '),
      tab('c', '/elsewhere', ' '),
      tab('d', '/reports?tab=cash-flow'),
      { ...tab('e', '/reports?tab=balance-sheet'), suspended: true },
    ],
    activeTabId: 'e',
    workspaceScope: 'user:company',
  })
  expect(restored.tabs.map(({ id, title, path }) => [id, title, path])).toEqual([
    ['a', '经营概览', '/dashboard'],
    ['c', '功能页', '/elsewhere'],
    ['d', 'd', '/reports?tab=balance-sheet'],
  ])
  expect(restored).toMatchObject({ activeTabId: 'd', workspaceScope: 'user:company' })
  expect(sanitizeRestoredTabs('rubbish')).toEqual({ tabs: [], activeTabId: null, workspaceScope: null })
})
