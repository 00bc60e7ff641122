import { useId, useInsertionEffect } from 'react'
import { showUnsavedWork, watchUnsavedWork } from '../unsaved-work.ts'
import { useTabContext } from './tab-context.ts'
import { useTabStore } from './tab-store.ts'

watchUnsavedWork(() => useTabStore.getState().dirtyTabs.size > 0)
useTabStore.subscribe(showUnsavedWork)

/** A tab can hold several forms: it is unsaved as long as one of them is. */
const tabOfForm = new Map<string, string>()

/** Not at once: React forbids effects of this kind to draw anything. */
const showOnTab = (tabId: string) =>
  queueMicrotask(() => useTabStore.getState().setTabDirty(tabId, [...tabOfForm.values()].includes(tabId)))

function holdInTab(tabId: string, form: string): () => void {
  tabOfForm.set(form, tabId)
  showOnTab(tabId)
  return () => {
    tabOfForm.delete(form)
    showOnTab(tabId)
  }
}

/**
 * Tells the shell that leaving now would lose what was typed: closing the tab, reloading, signing out, changing company
 * and moving to another section then ask. What closes by itself, like a dialog, asks with `useLeaveQuestion`.
 */
export function useUnsavedChanges(isDirty: boolean): void {
  const form = useId()
  const tabId = useTabContext()?.tabId
  // Other effects end when a page or the shell is hidden, which then still holds its input; this one when it is gone.
  useInsertionEffect(() => {
    if (!isDirty) return
    return tabId === undefined ? watchUnsavedWork(() => true) : holdInTab(tabId, form)
  }, [isDirty, form, tabId])
}
