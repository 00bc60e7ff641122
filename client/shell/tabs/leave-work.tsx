import { create } from 'zustand'
import { placesOfUnsavedWork } from '../unsaved-work.ts'
import { useTabStore } from './tab-store.ts'
import { UnsavedTabCloseDialog } from './unsaved-tab-close-dialog.tsx'

interface Question {
  answer?: ((leave: boolean) => void) | undefined
  /** What would be lost beside the tabs. */
  places: readonly string[]
}
const useQuestion = create<Question>(() => ({ places: [] }))

/** Asks before all tabs go at once, as they do at sign-out and with another workspace. True when nothing holds them. */
export function confirmLeavingTabs(): Promise<boolean> {
  const places = placesOfUnsavedWork()
  if (useTabStore.getState().dirtyTabs.size + places.length === 0) return Promise.resolve(true)
  return new Promise((answer) => useQuestion.setState({ answer, places }))
}

/** Stands outside the shell, which may be hidden when the question comes up. */
export default function LeaveWorkDialog() {
  const { answer, places } = useQuestion()
  const tabs = useTabStore((state) => state.tabs)
  const dirtyTabs = useTabStore((state) => state.dirtyTabs)
  const settle = (leave: boolean) => {
    useQuestion.setState({ answer: undefined })
    answer?.(leave)
  }
  const titles = tabs.filter((tab) => dirtyTabs.has(tab.id)).map((tab) => tab.title)
  return (
    <UnsavedTabCloseDialog
      open={answer !== undefined}
      title={[...new Set([...titles, ...places])].join('」、「')}
      onOpenChange={(open) => !open && settle(false)}
      onDiscard={() => settle(true)}
    />
  )
}
