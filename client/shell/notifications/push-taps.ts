/*
 * Turns a tapped push into a navigation. The native side leaves its data in the tappedPush store;
 * the effect takes it out, readPush derives route and company, enter switches company if needed,
 * and then the page opens. The component renders nothing and must be mounted inside the providers
 * whose hooks it uses.
 */
import { useEffect, useEffectEvent } from 'react'
import { useNavigate } from 'react-router'
import { useStore } from 'zustand'
import { tappedPush } from '#client/core/native/push.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { useSidebar } from '#client/ui/sidebar.tsx'
import { toast } from '#client/ui/toaster.tsx'
import { useLayoutClass } from '#client/ui/use-layout-class.ts'
import { type NotificationMetadata, notificationRoute } from '#domain/notifications/notification.ts'
import { recordOf } from '#domain/records.ts'
import { usePageAssistantDockStore } from '../assistant/dock-store.ts'
import { hasPage } from '../pages.ts'
import { confirmLeavingTabs } from '../tabs/leave-work.tsx'

/** What the service sends along: the notification's kind and company, and the record that it speaks of. */
function readPush(data: unknown) {
  // What remains after type and workspace_id are taken out is the metadata from which the route is
  // made.
  const { type, workspace_id, ...metadata } = recordOf(data)
  return {
    target: notificationRoute({
      ...{ id: '', title: '', created_at: '', is_read: false },
      type: String(type),
      metadata: metadata as NotificationMetadata,
    }),
    company: typeof workspace_id === 'string' ? workspace_id : undefined,
  }
}

/** The shell's own overlays would hide what is opened below them; those of a page go with it. */
function useUncoveredPages() {
  const { setOpenMobile } = useSidebar()
  const isPhone = useLayoutClass() === 'compact'
  return () => {
    setOpenMobile(false)
    window.dispatchEvent(new Event('global-search:close'))
    if (isPhone) usePageAssistantDockStore.getState().setOpen(false)
  }
}

/** Opens what a tapped push speaks of, in its own company. */
export default function PushTaps() {
  const data = useStore(tappedPush, (state) => state.data)
  const navigate = useNavigate()
  const uncoverPages = useUncoveredPages()
  const { workspaces, currentWorkspace, switchWorkspace } = useWorkspace()

  const enter = async (company: string | undefined): Promise<boolean> => {
    // A push without a company, or from the present one, needs no switch and no question about
    // open work.
    if (!company || company === currentWorkspace?.id) return true
    if (!workspaces.some(({ id }) => id === company)) {
      toast('无法打开这条消息', { variant: 'error', description: '您已不在它所属的企业中。' })
      return false
    }
    // Asked after the membership check, so nobody is asked to leave their tabs for a company they
    // cannot enter. A refusal drops the tap.
    if (!(await confirmLeavingTabs())) return false
    switchWorkspace(company)
    return true
  }
  // As an effect event it sees the latest workspaces and navigate without being a dependency, so a
  // change in those does not run the effect again.
  const open = useEffectEvent(async (tapped: unknown) => {
    const { target, company } = readPush(tapped)
    if (!(await enter(company))) return
    // Without a route of its own the push leads to the list of notifications.
    const path = target.path ?? '/notifications'
    if (!hasPage(path)) return
    uncoverPages()
    void navigate(path, { state: target.state })
  })
  useEffect(() => {
    if (data === null) return
    // Emptied before opening, so that a later mount does not open the same tap twice. The change
    // runs the effect once more, which ends at the null check.
    tappedPush.setState({ data: null })
    void open(data)
  }, [data])
  return null
}
