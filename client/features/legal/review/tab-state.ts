/*
 * Keeps the state of the review tab: the opened reviews, which one is active, and what has been
 * typed. The hook starts from what the tab store holds, works on React state from then on, and
 * copies changes back to the store after a short pause. The returned object joins the state with
 * open, close and change.
 */
import { useEffect, useState } from 'react'
import { useTabContext } from '#client/shell/tabs/tab-context.ts'
import { useTabStore } from '#client/shell/tabs/tab-store.ts'
import type { ReviewPerspective } from '#domain/legal/review/catalogues.ts'
import type { ReviewStatus } from '#domain/legal/review/records.ts'
import { isRecord } from '#domain/records.ts'

interface OpenedReview {
  id: string
  reviewId: string
  fileName: string
  status: ReviewStatus
}

/**
 * Written to the store and compared as JSON, so its fields must be plain data.
 */
interface TabState {
  opened: OpenedReview[]
  activeId: string | null
  perspective: ReviewPerspective
  focus: string
  playbookId: string | null
  question: string
}

const empty: TabState = {
  opened: [],
  activeId: null,
  perspective: 'neutral',
  focus: '',
  playbookId: null,
  question: '',
}

/**
 * Stored state of another shape is dropped for the defaults. Spreading over empty fills in fields
 * that the stored state lacks.
 */
const kept = (tabId: string | undefined): TabState => {
  const state = tabId ? useTabStore.getState().getTabById(tabId)?.state : undefined
  return isRecord(state) && Array.isArray(state.opened) ? { ...empty, ...state } : empty
}

/** What was opened and typed here survives a reload, with the tab that it belongs to. */
export function useContractReviewTabState() {
  const tabId = useTabContext()?.tabId
  const [state, setState] = useState(() => kept(tabId))
  useEffect(() => {
    if (!tabId) return
    // Each change restarts the 300 ms, so a quickly typed sentence is stored once and not per
    // letter.
    const timer = setTimeout(() => {
      const { getTabById, updateTabState } = useTabStore.getState()
      const tab = getTabById(tabId)
      // Looks the tab up when the timer fires, as it may have been closed meanwhile; equal state
      // isn't written again.
      if (tab && JSON.stringify(tab.state) !== JSON.stringify(state)) updateTabState(tabId, state)
    }, 300)
    return () => clearTimeout(timer)
  }, [tabId, state])

  const open = ({ reviewId, fileName, status }: Omit<OpenedReview, 'id'>) =>
    setState((before) => {
      // A review opened twice gets one entry: the second time only activates it.
      const known = before.opened.find((one) => one.reviewId === reviewId)
      if (known) return { ...before, activeId: known.id }
      const entry = { id: `tab-${Date.now()}`, reviewId, fileName, status }
      return { ...before, opened: [...before.opened, entry], activeId: entry.id }
    })
  const close = (reviewId: string) =>
    setState((before) => {
      const opened = before.opened.filter((one) => one.reviewId !== reviewId)
      // True when the active entry is not among those left. Closing b while active in a, b, c
      // activates c, the last; closing a leaves b active.
      const isActive = !opened.some(({ id }) => id === before.activeId)
      return { ...before, opened, activeId: isActive ? (opened.at(-1)?.id ?? null) : before.activeId }
    })
  return {
    ...state,
    active: state.opened.find(({ id }) => id === state.activeId),
    change: (fields: Partial<TabState>) => setState((before) => ({ ...before, ...fields })),
    open,
    close,
  }
}
export type ContractReviewTabState = ReturnType<typeof useContractReviewTabState>
