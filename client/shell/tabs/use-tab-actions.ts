import { useState } from 'react'
import { useNavigate } from 'react-router'
import { useAddress } from '../address.tsx'
import { tabMatchPath } from './tab-path.ts'
import { useTabStore, type WorkspaceTab } from './tab-store.ts'

/** What the strip does with tabs, and the tabs it has to ask about first. */
export function useTabActions() {
  const navigate = useNavigate()
  const { pathname, search } = useAddress()
  const [unsaved, setUnsaved] = useState<readonly string[]>([])

  /** The address follows the tab in front; where it already shows that tab it keeps its filters. */
  const follow = () => {
    const active = useTabStore.getState().getActiveTab()
    if (active && tabMatchPath(active.path) !== tabMatchPath(pathname + search)) void navigate(active.path)
  }

  const discard = (id: string) => {
    useTabStore.getState().closeTab(id)
    setUnsaved((ids) => ids.filter((other) => other !== id))
    follow()
  }

  const askAbout = (tabs: readonly WorkspaceTab[]) => {
    const { isTabDirty } = useTabStore.getState()
    setUnsaved(tabs.filter((tab) => tab.closable && !tab.pinned && isTabDirty(tab.id)).map((tab) => tab.id))
    follow()
  }

  return {
    /** The first of the tabs that nobody has decided about. */
    pendingTab: useTabStore((state) => state.tabs.find((tab) => tab.id === unsaved[0])),
    discard,
    keep: (id: string) => setUnsaved((ids) => ids.filter((other) => other !== id)),

    switchTo(tab: WorkspaceTab) {
      useTabStore.getState().switchTab(tab.id)
      void navigate(tab.path)
    },
    close(tab: WorkspaceTab) {
      if (useTabStore.getState().isTabDirty(tab.id)) setUnsaved([tab.id])
      else discard(tab.id)
    },
    closeOthers(tab: WorkspaceTab) {
      useTabStore.getState().closeOtherTabs(tab.id)
      askAbout(useTabStore.getState().tabs.filter((other) => other.id !== tab.id))
    },
    closeToRight(tab: WorkspaceTab) {
      useTabStore.getState().closeTabsToRight(tab.id)
      const { tabs } = useTabStore.getState()
      askAbout(tabs.slice(tabs.findIndex((other) => other.id === tab.id) + 1))
    },
  }
}
