import { useEffect, useId } from 'react'
import { showUnsavedWork, watchUnsavedWork } from '../unsaved-work.ts'
import { useTabContext } from './tab-context.ts'
import { useTabStore } from './tab-store.ts'

watchUnsavedWork(() => useTabStore.getState().dirtyTabs.size > 0)
useTabStore.subscribe(showUnsavedWork)

/** A tab can hold several forms: it is unsaved as long as one of them is. */
const formsByTab = new Map<string, Set<string>>()

function mark(tabId: string, form: string, dirty: boolean) {
  const forms = formsByTab.get(tabId) ?? new Set()
  if (dirty) forms.add(form)
  else forms.delete(form)
  if (forms.size) formsByTab.set(tabId, forms)
  else formsByTab.delete(tabId)
  useTabStore.getState().setTabDirty(tabId, forms.size > 0)
}

/** Tells the shell that leaving now would lose what was typed. Closing the tab, reloading and signing out then ask. */
export function useUnsavedChanges(dirty: boolean) {
  const form = useId()
  const tabId = useTabContext()?.tabId

  useEffect(() => {
    if (tabId === undefined) return watchUnsavedWork(() => dirty)
    mark(tabId, form, dirty)
    return () => {
      // A page that only went behind another tab still holds its input.
      const { activeTabId, getTabById } = useTabStore.getState()
      if (activeTabId === tabId || !getTabById(tabId)) mark(tabId, form, false)
    }
  }, [dirty, form, tabId])
}
