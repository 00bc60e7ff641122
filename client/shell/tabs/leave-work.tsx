import { create } from 'zustand'
import { allDraftAddresses } from '#client/core/kept-drafts.ts'
import { pageTitleFor } from '#domain/pages.ts'
import { useTabStore } from './tab-store.ts'
import { UnsavedTabCloseDialog } from './unsaved-tab-close-dialog.tsx'

interface Question {
  answer?: ((leave: boolean) => void) | undefined
  /** What would be lost beside the open pages. */
  drafts: readonly string[]
}

const useQuestion = create<Question>(() => ({ drafts: [] }))

function ask(drafts: readonly string[]): Promise<boolean> {
  if (drafts.length === 0 && useTabStore.getState().dirtyTabs.size === 0) return Promise.resolve(true)
  return new Promise((answer) => useQuestion.setState({ answer, drafts }))
}

/** Asks before all tabs go at once, as they do with another workspace. True when nothing holds them. */
export const confirmLeavingTabs = (): Promise<boolean> => ask([])

/** The same for a sign-out, which also takes the drafts whose page has ended. */
export const confirmSigningOut = (): Promise<boolean> => ask(allDraftAddresses().map(pageTitleFor))

/** Stands outside the shell, which may be hidden when the question comes up. */
export default function LeaveWorkDialog() {
  const { answer, drafts } = useQuestion()
  const tabs = useTabStore((state) => state.tabs)
  const dirtyTabs = useTabStore((state) => state.dirtyTabs)
  const settle = (leave: boolean) => {
    useQuestion.setState({ answer: undefined })
    answer?.(leave)
  }
  const open = tabs.filter((tab) => dirtyTabs.has(tab.id)).map((tab) => tab.title)
  const titles = [...new Set([...open, ...drafts])]
  return (
    <UnsavedTabCloseDialog
      open={answer !== undefined}
      title={titles.join('」、「')}
      onOpenChange={(open) => !open && settle(false)}
      onDiscard={() => settle(true)}
    />
  )
}
