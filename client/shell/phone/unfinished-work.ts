import { draftAddresses } from '#client/core/kept-drafts.ts'
import { getWorkspaceScope } from '#client/core/workspace/scope.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { pageNameFor } from '#domain/pages.ts'
import { asWholePage } from '../pages.ts'
import { tabMatchPath } from '../tabs/tab-path.ts'
import { useTabStore } from '../tabs/tab-store.ts'
import { isPageUnsaved, unsavedSections } from '../tabs/unsaved-changes.ts'

export interface UnfinishedPage {
  title: string
  to: string
  /** To be given to the link: the text may stand in the desktop's page. */
  state?: object
}

/** Pages that hold unsaved input, and drafts whose page has ended: without a tab strip nobody would find them. */
export function useUnfinishedWork(): UnfinishedPage[] {
  // Another company has other drafts.
  useWorkspace()
  const tabs = useTabStore((state) => state.tabs)
  const dirtyTabs = useTabStore((state) => state.dirtyTabs)
  const open = tabs
    .filter(({ id }) => dirtyTabs.has(id))
    .flatMap(({ id, path }): UnfinishedPage[] => {
      const sections = unsavedSections(id)
      const page = { title: pageNameFor(path), to: path, state: asWholePage }
      if (isPageUnsaved(id, false)) return [page, ...sections]
      return sections.length > 0 ? sections : [{ title: page.title, to: path }]
    })
  const kept = draftAddresses(getWorkspaceScope() ?? '')
    .filter((address) => open.every(({ to }) => tabMatchPath(to) !== tabMatchPath(address)))
    .map((address) => ({ title: pageNameFor(address), to: address }))
  return [...open, ...kept]
}
