import { useLayoutEffect } from 'react'
import { useNavigate } from 'react-router'
import { useIsMemberKnown } from '#client/core/workspace/permissions.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { pathnameOf } from '#domain/paths.ts'
import { useAddress } from './address.tsx'
import { canOpen, firstPageOf } from './menus/menu.ts'
import { useNavContext } from './menus/use-nav-context.ts'
import { hasPage, isBeginning } from './pages.ts'
import { tabMatchPath } from './tabs/tab-path.ts'
import { useTabStore } from './tabs/tab-store.ts'

/** Where most people begin, some have nothing to see: they are led to a page of theirs, which their first tab shows. */
export function useOwnBeginning() {
  const { pathname, search } = useAddress()
  const navigate = useNavigate()
  const context = useNavContext()
  const { currentMember } = useWorkspace()
  const isKnown = useIsMemberKnown()
  const first = firstPageOf(context)
  const home = useTabStore(
    ({ tabs, dirtyTabs }) => tabs.find(({ id, closable }) => !closable && !dirtyTabs.has(id))?.path,
  )
  // An earlier build may have kept another first page.
  const hasForeignHome = currentMember !== null && home !== undefined && tabMatchPath(home) !== tabMatchPath(first)
  const keepsFormer = home !== undefined && canOpen(home, context)
  // An address that names a record was meant: its page tells why it stays closed.
  const isOnlyBeginning = isBeginning(pathname) && (!search || !hasPage(pathname))
  const isAstray = isKnown && isOnlyBeginning && !canOpen(pathname, context)

  useLayoutEffect(() => {
    const { moveHome, closeTab, getActiveTab } = useTabStore.getState()
    if (hasForeignHome) moveHome(first, keepsFormer)
    if (!isAstray) return
    const opened = getActiveTab()
    if (opened && pathnameOf(opened.path) === pathname) closeTab(opened.id)
    void navigate(first, { replace: true })
  }, [hasForeignHome, keepsFormer, isAstray, first, pathname, navigate])
}
