import { useLayoutEffect } from 'react'
import { useNavigate } from 'react-router'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { useAddress } from './address.tsx'
import { canOpen, firstPageOf } from './menu.ts'
import { isBeginning } from './pages.ts'
import { useNavContext } from './sidebar/use-nav-context.ts'
import { useTabStore } from './tabs/tab-store.ts'

/** Where most people begin, some have nothing to see: they are led to a page of theirs, which their first tab shows. */
export function useOwnBeginning() {
  const { pathname, search } = useAddress()
  const navigate = useNavigate()
  const context = useNavContext()
  const { currentMember, memberLoading } = useWorkspace()
  const isKnown = currentMember !== null || !memberLoading
  const first = firstPageOf(context)
  const home = useTabStore((state) => state.tabs.find((tab) => !tab.closable)?.path)
  const hasForeignHome = home !== undefined && !canOpen(home, context)
  // An address that says more than where to begin was meant: its page tells why it stays closed.
  const isAstray = isKnown && !search && isBeginning(pathname) && !canOpen(pathname, context)

  useLayoutEffect(() => {
    if (hasForeignHome) useTabStore.getState().moveHome(first)
    if (isAstray) void navigate(first, { replace: true })
  }, [hasForeignHome, isAstray, first, navigate])
}
