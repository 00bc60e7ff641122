/*
 * Holds the open tabs of one user and workspace, which of them is in front, and which have unsaved
 * input. Opening looks for a tab with the same type and matching address before it adds one, and
 * closing picks the neighbour that comes to the front. The tabs, the active id and the scope go to
 * browser storage and pass through a repair step on the way back. A change of scope replaces the
 * whole set, so the stored state must be in place before the current scope is applied at the end.
 */
import { create } from 'zustand'
import { createJSONStorage, persist } from 'zustand/middleware'
import { getWorkspaceScope, subscribeWorkspaceScope } from '#client/core/workspace/scope.ts'
import { type TabType, tabFor } from '#domain/pages.ts'
import { homePath } from '../pages.ts'
import { canonicalTabUrl, splitAppPath, tabMatchPath } from './tab-path.ts'

export interface WorkspaceTab {
  id: string
  title: string
  type: TabType
  /**
   * Opening stores the canonical form; updateTabPath stores what it is given, so its caller has to
   * shorten the address first.
   */
  path: string
  /** Whatever the tab's page wants to find again after a reload. */
  state?: unknown
  /**
   * Moves with changes of the path or the page's state as well as with use, whereas lastActiveTime
   * moves with use alone.
   */
  timestamp: number
  lastActiveTime: number
  pinned?: boolean
  /**
   * False for the tab that is always there, which is also how that tab is recognised.
   */
  closable: boolean
  /** Keeps its place in the strip, but its page isn't mounted. */
  suspended: boolean
}

interface KeptState {
  tabs: WorkspaceTab[]
  activeTabId: string | null
  /** Whose tabs these are: user and workspace. */
  workspaceScope: string | null
}

export interface TabStoreState extends KeptState {
  /**
   * Replaced by a new set on each change, never altered in place, since subscribers compare by
   * identity. It isn't stored, so a reload starts with none.
   */
  dirtyTabs: ReadonlySet<string>
  openTab: (input: { title: string; type: TabType; path: string; closable?: boolean }) => string
  /**
   * Returns the id that is active afterwards, also when the tab could not be closed.
   */
  closeTab: (id: string) => string | null
  switchTab: (id: string) => void
  updateTabState: (id: string, state: unknown) => void
  updateTabTitle: (id: string, title: string) => void
  updateTabPath: (id: string, path: string) => void
  reorderTabs: (from: number, to: number) => void
  pinTab: (id: string, pinned: boolean) => void
  closeOtherTabs: (id: string) => void
  closeTabsToRight: (id: string) => void
  getTabById: (id: string) => WorkspaceTab | undefined
  getActiveTab: () => WorkspaceTab | undefined
  setTabDirty: (id: string, dirty: boolean) => void
  isTabDirty: (id: string) => boolean
  suspendTab: (id: string) => void
  unsuspendTab: (id: string) => void
  resetTabs: () => void
  /** Makes the tab of another page the one that is always there; the former one may stay as a tab like others. */
  moveHome: (path: string, keepsFormer?: boolean) => void
  setWorkspaceScope: (scope: string | null) => void
  autoSuspendInactiveTabs: () => void
}

const idleBeforeSuspension = 30 * 60 * 1000

/** The tab that is always there. */
export function createDashboardTab(path: string = homePath()): WorkspaceTab {
  const now = Date.now()
  const info = tabFor(path)
  return {
    id: `tab-${now}-dashboard`,
    title: info?.name ?? '',
    type: info?.type ?? 'dashboard',
    path,
    timestamp: now,
    lastActiveTime: now,
    pinned: false,
    closable: false,
    suspended: false,
  }
}

const newTabId = () => `tab-${Date.now()}-${Math.random().toString(36).slice(2, 11)}`

/** The tab that shows an address of this kind, if one is open. */
export function findTab(tabs: readonly WorkspaceTab[], type: TabType, path: string): WorkspaceTab | undefined {
  // Both sides are reduced in the same way, so a tab stored with a section or filter in its path
  // is still found. Type and address must both agree.
  const matchPath = tabMatchPath(path)
  return tabs.find((tab) => tab.type === type && tabMatchPath(tab.path) === matchPath)
}

/**
 * Each window finds its own tabs again, also with one of another company beside it; a new window takes over those that
 * changed last. A full or blocked storage must not keep a tab from opening: the tabs then live until the page is left.
 */
const storage = {
  // The session copy belongs to this window and wins; the shared one is read just when there is
  // none.
  getItem: (key: string) => sessionStorage.getItem(key) ?? localStorage.getItem(key),
  setItem: (key: string, value: string) => {
    try {
      // The session copy comes first: if only the shared storage refuses, this window still finds
      // its tabs after a reload.
      sessionStorage.setItem(key, value)
      localStorage.setItem(key, value)
    } catch (error) {
      console.warn('[Tabs] Failed to store the open tabs:', error)
    }
  },
  removeItem: (key: string) => {
    sessionStorage.removeItem(key)
    localStorage.removeItem(key)
  },
}

const isObject = (value: unknown): value is Record<string, unknown> => typeof value === 'object' && value !== null

function restoredTitle(title: unknown, pathname: string): string {
  // This stored title is replaced by the page's present name, but only at this address; elsewhere
  // it is kept.
  const outdated = title === '仪表盘' && pathname === '/dashboard'
  if (typeof title === 'string' && title.trim() && !outdated) return title
  return tabFor(pathname)?.name ?? '功能页'
}

/**
 * Leaves one tab for each combination of type and matching address. The first one keeps its place,
 * id and title. If a later duplicate was in front, its path is carried over to the first, so the
 * user returns to the section last seen.
 */
function dedupeRestoredTabs(tabs: WorkspaceTab[], activeTabId: string | null) {
  const kept = new Map<string, WorkspaceTab>()
  let active = activeTabId
  for (const tab of tabs) {
    const key = `${tab.type}:${tabMatchPath(tab.path)}`
    const path = canonicalTabUrl(tab.path)
    const first = kept.get(key)
    if (!first) kept.set(key, { ...tab, path })
    else if (tab.id === active) {
      kept.set(key, { ...first, path, suspended: false })
      // The duplicate's id is about to vanish, so the active id must move to the survivor.
      active = first.id
    }
  }
  return { tabs: [...kept.values()], active }
}

/** Stored tabs come from older builds and from other windows: whatever is unusable is repaired or left out. */
export function sanitizeRestoredTabs(stored: unknown): KeptState {
  const record = isObject(stored) ? stored : {}
  const usable = (Array.isArray(record.tabs) ? record.tabs : []).filter(
    (tab): tab is WorkspaceTab => isObject(tab) && typeof tab.path === 'string' && tab.path.trim() !== '',
  )
  // An absent closable counts as true, so just an explicit false marks the tab that stays.
  const cleaned = usable.map((tab) => ({
    ...tab,
    title: restoredTitle(tab.title, splitAppPath(tab.path).pathname),
    closable: tab.closable !== false,
  }))
  const { tabs, active } = dedupeRestoredTabs(
    cleaned,
    typeof record.activeTabId === 'string' ? record.activeTabId : null,
  )
  // An active id that names no surviving tab falls back to the first one, and to null when nothing
  // is left. The chosen tab is woken below, because a suspended tab in front would show no page.
  const activeTabId = (tabs.find((tab) => tab.id === active) ?? tabs[0])?.id ?? null
  return {
    tabs: tabs.map((tab) => (tab.id === activeTabId ? { ...tab, suspended: false } : tab)),
    activeTabId,
    workspaceScope: typeof record.workspaceScope === 'string' ? record.workspaceScope : null,
  }
}

export const useTabStore = create<TabStoreState>()(
  persist(
    (set, get) => {
      // Single-tab edits go through here. The tab is copied and the others keep their identity, so
      // what depends on one of those sees no change. An unknown id alters no tab.
      const change = (id: string, fields: (now: number) => Partial<WorkspaceTab>) => {
        const now = Date.now()
        set(({ tabs }) => ({ tabs: tabs.map((tab) => (tab.id === id ? { ...tab, ...fields(now) } : tab)) }))
      }
      const home = () => {
        const tab = createDashboardTab()
        return { tabs: [tab], activeTabId: tab.id, dirtyTabs: new Set<string>() }
      }
      /** What many tabs are closed for at once never includes typed work: those tabs are asked about one by one. */
      const staysOpen = (tab: WorkspaceTab) => tab.pinned || !tab.closable || get().isTabDirty(tab.id)

      return {
        tabs: [],
        activeTabId: null,
        workspaceScope: null,
        dirtyTabs: new Set(),

        openTab({ title, type, path, closable }) {
          const now = Date.now()
          // The given title and closable are used only for a new tab; one found here keeps its
          // own.
          const open = findTab(get().tabs, type, path)
          if (open) {
            change(open.id, () => ({
              path: canonicalTabUrl(path),
              suspended: false,
              lastActiveTime: now,
              timestamp: now,
            }))
            set({ activeTabId: open.id })
            return open.id
          }
          const tab: WorkspaceTab = {
            id: newTabId(),
            title,
            type,
            path: canonicalTabUrl(path),
            timestamp: now,
            lastActiveTime: now,
            closable: closable !== false,
            suspended: false,
          }
          set(({ tabs }) => ({ tabs: [...tabs, tab], activeTabId: tab.id }))
          return tab.id
        },

        closeTab(id) {
          const { tabs, activeTabId } = get()
          const index = tabs.findIndex((tab) => tab.id === id)
          // An unknown id gives index -1 and so no tab, which ends here just like a tab that can't
          // be closed.
          if (!tabs[index]?.closable) return activeTabId
          const left = tabs.filter((tab) => tab.id !== id)
          // Closing index 2 of four tabs brings up the one that moved into index 2; closing the
          // last, index 3, is capped to 2, its left neighbour.
          const neighbour = left[Math.min(index, left.length - 1)]
          // Otherwise the id of a closed tab would remain in the dirty set for good.
          get().setTabDirty(id, false)
          set({ tabs: left, activeTabId: id === activeTabId ? (neighbour?.id ?? null) : activeTabId })
          return get().activeTabId
        },

        switchTab(id) {
          if (!get().getTabById(id)) return
          change(id, (now) => ({ timestamp: now, lastActiveTime: now, suspended: false }))
          set({ activeTabId: id })
        },

        // Leaves lastActiveTime alone, so a page that saves its state in the background doesn't
        // put off its suspension.
        updateTabState: (id, state) => change(id, (now) => ({ state, timestamp: now })),
        updateTabTitle: (id, title) => change(id, () => ({ title })),
        updateTabPath: (id, path) => change(id, (now) => ({ path, timestamp: now })),

        reorderTabs: (from, to) =>
          set(({ tabs }) => {
            const moved = tabs[from]
            // The target index counts after the removal: moving 0 to 2 in a, b, c gives b, c, a. A
            // source index without a tab changes nothing.
            return moved ? { tabs: tabs.toSpliced(from, 1).toSpliced(to, 0, moved) } : {}
          }),

        pinTab: (id, pinned) => change(id, () => ({ pinned })),

        closeOtherTabs: (id) =>
          set(({ tabs }) => ({ tabs: tabs.filter((tab) => tab.id === id || staysOpen(tab)), activeTabId: id })),

        closeTabsToRight: (id) =>
          set(({ tabs, activeTabId }) => {
            const index = tabs.findIndex((tab) => tab.id === id)
            if (index < 0) return {}
            const left = tabs.filter((tab, at) => at <= index || staysOpen(tab))
            // The front stays where it was if that tab survived, otherwise it passes to the tab
            // the command was given for.
            return { tabs: left, activeTabId: left.some((tab) => tab.id === activeTabId) ? activeTabId : id }
          }),

        getTabById: (id) => get().tabs.find((tab) => tab.id === id),
        getActiveTab: () => get().tabs.find((tab) => tab.id === get().activeTabId),

        setTabDirty(id, dirty) {
          // Pages may report the same status repeatedly; returning here spares subscribers and
          // storage a needless update.
          if (get().dirtyTabs.has(id) === dirty) return
          const dirtyTabs = new Set(get().dirtyTabs)
          if (dirty) dirtyTabs.add(id)
          else dirtyTabs.delete(id)
          set({ dirtyTabs })
        },
        isTabDirty: (id) => get().dirtyTabs.has(id),

        suspendTab: (id) => change(id, () => ({ suspended: true })),
        unsuspendTab: (id) => change(id, (now) => ({ suspended: false, lastActiveTime: now })),

        resetTabs: () => set(home()),

        moveHome(path, keepsFormer = false) {
          const { tabs, activeTabId } = get()
          const former = tabs.find((tab) => !tab.closable)
          // The id from createDashboardTab is just the time in milliseconds, so a former first tab
          // made in the same millisecond would share it; a random one avoids that.
          const next = { ...createDashboardTab(path), id: newTabId() }
          const open = findTab(tabs, next.type, path)
          // An open tab of the page is promoted with its id and state, so its mounted page isn't
          // lost.
          const moved = open ? { ...open, closable: false } : next
          // The promoted tab is left out because it is put back in front below. The former first
          // tab goes too unless it is to be kept, and then it becomes closable like the rest.
          const others = tabs.filter((tab) => tab !== open && (keepsFormer || tab !== former))
          set({
            tabs: [moved, ...others.map((tab) => ({ ...tab, closable: true }))],
            activeTabId: activeTabId === former?.id && !keepsFormer ? moved.id : activeTabId,
          })
        },

        setWorkspaceScope(scope) {
          // After a reload the owner's scope equals the stored one, and this return is what lets
          // the restored tabs survive.
          if (scope === get().workspaceScope) return
          set({
            workspaceScope: scope,
            ...(scope ? home() : { tabs: [], activeTabId: null, dirtyTabs: new Set<string>() }),
          })
        },

        autoSuspendInactiveTabs() {
          // At 12:00 this gives 11:30, and a tab last used exactly then is still spared. A
          // restored tab without lastActiveTime is judged by its timestamp.
          const idleSince = Date.now() - idleBeforeSuspension
          set(({ tabs, activeTabId }) => ({
            tabs: tabs.map((tab) =>
              tab.id !== activeTabId &&
              !tab.pinned &&
              !tab.suspended &&
              !get().isTabDirty(tab.id) &&
              (tab.lastActiveTime ?? tab.timestamp) < idleSince
                ? { ...tab, suspended: true }
                : tab,
            ),
          }))
        },
      }
    },
    {
      name: 'tab-storage',
      version: 0,
      storage: createJSONStorage<KeptState>(() => storage),
      partialize: ({ tabs, activeTabId, workspaceScope }) => ({ tabs, activeTabId, workspaceScope }),
      // Stored data is repaired before it reaches the state, and what it doesn't cover, such as
      // the actions and an empty dirty set, comes from the initial state.
      merge: (stored, initial) => ({ ...initial, ...sanitizeRestoredTabs(stored) }),
    },
  ),
)

const { setWorkspaceScope } = useTabStore.getState()
// These storages are synchronous, so the stored tabs and their scope are already in place when
// create returns; a scope arriving here is compared with the restored one.
subscribeWorkspaceScope(setWorkspaceScope)
// Nobody signed in may just mean that the session is still being restored: the stored tabs wait for their owner.
const scope = getWorkspaceScope()
if (scope) setWorkspaceScope(scope)
