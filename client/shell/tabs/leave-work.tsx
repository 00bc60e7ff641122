import { create } from 'zustand'
import { allDraftAddresses } from '#client/core/kept-drafts.ts'
import { pageNameFor } from '#domain/pages.ts'
import { hasUnsavedWork, isWorkUnsavedAnywhere, placesOfUnsavedWork } from '../unsaved-work.ts'
import { tabMatchPath } from './tab-path.ts'
import { useTabStore, type WorkspaceTab } from './tab-store.ts'
import { isPageUnsaved, unsavedSections } from './unsaved-changes.ts'
import { UnsavedTabCloseDialog } from './unsaved-tab-close-dialog.tsx'

interface Question {
  answer?: ((leave: boolean) => void) | undefined
  /** What would be lost beside the tabs. */
  places: readonly string[]
}

const useQuestion = create<Question>(() => ({ places: [] }))

function ask(drafts: readonly string[] = []): Promise<boolean> {
  const places = [...placesOfUnsavedWork(), ...drafts]
  if (useTabStore.getState().dirtyTabs.size + places.length === 0) return Promise.resolve(true)
  return new Promise((answer) => useQuestion.setState({ answer, places }))
}

/** Asks before all tabs go at once, as they do with another workspace. True when nothing holds them. */
export const confirmLeavingTabs = (): Promise<boolean> => ask()

/** The same for a sign-out, which also takes the drafts whose page has ended, and what is typed in other windows. */
export async function confirmSigningOut(): Promise<boolean> {
  const { tabs, dirtyTabs } = useTabStore.getState()
  const open = new Set(tabs.filter(({ id }) => dirtyTabs.has(id)).map(({ path }) => tabMatchPath(path)))
  const ended = allDraftAddresses().filter((address) => !open.has(tabMatchPath(address)))
  const isElsewhere = !hasUnsavedWork() && (await isWorkUnsavedAnywhere())
  return ask([...ended.map(pageNameFor), ...(isElsewhere ? ['其他窗口'] : [])])
}

/** A page with tools behind its menu is known by the one in which somebody has typed. */
function placesIn({ id, title }: WorkspaceTab): string[] {
  const sections = unsavedSections(id).map((section) => section.title)
  return sections.length === 0 || isPageUnsaved(id, false) ? [title, ...sections] : sections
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
  const titles = tabs.filter((tab) => dirtyTabs.has(tab.id)).flatMap(placesIn)
  return (
    <UnsavedTabCloseDialog
      open={answer !== undefined}
      title={[...new Set([...titles, ...places])].join('」、「')}
      onOpenChange={(open) => !open && settle(false)}
      onDiscard={() => settle(true)}
    />
  )
}
