import { useId, useInsertionEffect } from 'react'
import { showUnsavedWork, watchUnsavedWork } from '../unsaved-work.ts'
import { type KeptSection, useTabContext } from './tab-context.ts'
import { useTabStore } from './tab-store.ts'

watchUnsavedWork(() => useTabStore.getState().dirtyTabs.size > 0)
useTabStore.subscribe(showUnsavedWork)

interface Form {
  tabId: string
  isPhone: boolean
  /** What was typed outlives the section in which it was typed. */
  isKeptByPage: boolean
  section: KeptSection | undefined
}

/** A tab can hold several forms: it is unsaved as long as one of them is. */
const forms = new Map<string, Form>()

/** Not at once: React forbids effects of this kind to draw anything. */
const showOnTab = (tabId: string) =>
  queueMicrotask(() =>
    useTabStore.getState().setTabDirty(
      tabId,
      [...forms.values()].some((form) => form.tabId === tabId),
    ),
  )

function holdInTab(id: string, form: Form): () => void {
  forms.set(id, form)
  showOnTab(form.tabId)
  return () => {
    forms.delete(id)
    showOnTab(form.tabId)
  }
}

/** Whether something typed would go with the section that is open. */
export const isSectionUnsaved = (tabId: string, isPhone = false): boolean =>
  [...forms.values()].some((form) => form.tabId === tabId && form.isPhone === isPhone && !form.isKeptByPage)

/** Whether something was typed in the tab's page, or in the phone's screen in its place. */
export const isPageUnsaved = (tabId: string, isPhone: boolean): boolean =>
  [...forms.values()].some((form) => form.tabId === tabId && form.isPhone === isPhone)

/** Where the typed text stands, when the page has gone on to another of its sections. */
export function unsavedSections(tabId: string): KeptSection[] {
  const sections = [...forms.values()].flatMap((form) => (form.tabId === tabId && form.section ? [form.section] : []))
  return [...new Map(sections.map((section) => [section.title, section])).values()]
}

/**
 * Tells the shell that leaving now would lose what was typed: closing the tab, reloading, signing out, changing company
 * and moving to another section then ask. A page that keeps it among its sections says so. What closes by itself, like a dialog, asks with `useLeaveQuestion`.
 */
export function useUnsavedChanges(isDirty: boolean, { isKeptByPage = false } = {}): void {
  const form = useId()
  const { tabId, isPhone = false, keptSection: section } = useTabContext() ?? {}
  const isKept = isKeptByPage || section !== undefined
  // Other effects end when a page or the shell is hidden, which then still holds its input; this one when it is gone.
  useInsertionEffect(() => {
    if (!isDirty) return
    return tabId === undefined
      ? watchUnsavedWork(() => true)
      : holdInTab(form, { tabId, isPhone, isKeptByPage: isKept, section })
  }, [isDirty, form, tabId, isPhone, isKept, section])
}
