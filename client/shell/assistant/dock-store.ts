import { create } from 'zustand'
import { readStored, writeStored } from '#client/core/storage.ts'
import { normalizeAgentMode } from '#domain/agent/conversations/mode.ts'
import type { AgentMode } from '#domain/agent/conversations/records.ts'
import { recordOf } from '#domain/records.ts'

export interface DockPreferences {
  open: boolean
  width: number
  followCurrentTab: boolean
  mode: AgentMode
}

const defaultWidth = 380
const narrowest = 320
const defaults: DockPreferences = { open: false, width: defaultWidth, followCurrentTab: true, mode: 'ask' }

interface DockStore extends DockPreferences {
  /** Somebody has called the assistant, here or on its own page, and will want to write. */
  isSummoned: boolean
  summon: () => void
  promptReached: () => void
  setOpen: (open: boolean) => void
  setWidth: (width: number) => void
  setFollowCurrentTab: (follow: boolean) => void
  setMode: (mode: AgentMode) => void
}

/** The panel beside the pages. Its button in the header stands in the shell, the rest with the assistant. */
export const usePageAssistantDockStore = create<DockStore>()((set) => ({
  ...defaults,
  isSummoned: false,
  summon: () => set({ isSummoned: true }),
  promptReached: () => set({ isSummoned: false }),
  setOpen: (open) => set({ open, isSummoned: open }),
  setWidth: (width) => set({ width }),
  setFollowCurrentTab: (followCurrentTab) => set({ followCurrentTab }),
  setMode: (mode) => set({ mode }),
}))

export function clampDockWidth(width: number, viewport: number, fallback = defaultWidth): number {
  const widest = Math.max(narrowest, Math.floor(viewport * 0.45))
  return Math.min(widest, Math.max(narrowest, Math.round(Number.isFinite(width) ? width : fallback)))
}

export const dockPreferencesKey = (scope: string, site: string): string =>
  `ai-dock-preferences:${scope.trim() || 'anonymous'}:${site.trim() || 'cn'}`

export function readDockPreferences(key: string): DockPreferences {
  const stored = storedRecord(key)
  return {
    open: stored.open === true,
    width: typeof stored.width === 'number' ? stored.width : defaultWidth,
    followCurrentTab: stored.followCurrentTab !== false,
    mode: normalizeAgentMode(stored.mode, 'ask'),
  }
}

function storedRecord(key: string): Readonly<Record<string, unknown>> {
  try {
    return recordOf(JSON.parse(readStored(key) ?? 'null'))
  } catch {
    return {}
  }
}

export const writeDockPreferences = (key: string, { open, width, followCurrentTab, mode }: DockPreferences): void =>
  void writeStored(key, JSON.stringify({ open, width, followCurrentTab, mode }))

/** The assistant's own page needs no second one beside it. */
export const isDockAllowedOnPath = (pathname: string): boolean => !/^\/agent(\/|$)/.test(pathname)

export const dockToggleLabel = (isOpen: boolean): string => (isOpen ? '关闭页面助手' : '打开页面助手')

/** Which data a drag carries that wants to open the panel at the window's edge. */
export const dockDrag = { type: 'text/ai-dock', value: 'dock', event: 'ai-dock-drag-start' }
