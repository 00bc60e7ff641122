/*
 * The bell in the side menu, with its count of unread notifications and a panel that lists them. A
 * choice in the list comes back through go, which closes the panel and then either shows an
 * announcement in a dialog or moves to the page that the notification is about. The dialog is
 * rendered beside the panel, not within it, so it stays when the panel closes.
 */
import { BellIcon } from '@phosphor-icons/react/Bell'
import { useState } from 'react'
import { useNavigate } from 'react-router'
import { Button } from '#client/ui/button.tsx'
import { lazyPart } from '#client/ui/lazy-part.tsx'
import { Popover, PopoverContent, PopoverTrigger } from '#client/ui/popover.tsx'
import { SidebarMenu, SidebarMenuButton, SidebarMenuItem, useSidebar } from '#client/ui/sidebar.tsx'
import { type AppNotification, isAnnouncement, notificationRoute } from '#domain/notifications/notification.ts'
import { hasConsolePage } from '../menus/console-pages.ts'
import { hasPage } from '../pages.ts'
import { useFocusAfterLeaving } from '../use-focus-after-leaving.ts'
import { announcementTexts } from './announcements.ts'
import {
  notificationsInPanel,
  useMarkAllNotificationsRead,
  useNotifications,
  useUnreadNotificationCount,
} from './notifications.ts'

/**
 * The code of the list and of the dialog is loaded apart from the bell, as neither is needed to
 * show the bell itself.
 */
const NotificationList = lazyPart(async () => (await import('./notification-list.tsx')).NotificationList)
const AnnouncementDialog = lazyPart(async () => (await import('./announcement-dialog.tsx')).AnnouncementDialog)

export function NotificationBell() {
  const [isOpen, setOpen] = useState(false)
  // The announcement being read; null means no dialog. It is kept apart from isOpen, as the panel
  // is already closed when the dialog shows.
  const [announced, setAnnounced] = useState<AppNotification | null>(null)
  const navigate = useNavigate()
  const { isMobile, setOpenMobile } = useSidebar()
  // Counts as 0 until the answer is there, so no badge appears before a number is known.
  const { data: unread = 0 } = useUnreadNotificationCount()
  const markAll = useMarkAllNotificationsRead()
  // Kept up to date while the panel is closed, so that it opens with the news in it.
  useNotifications({ limit: notificationsInPanel })

  const { leave, onCloseAutoFocus } = useFocusAfterLeaving()

  // Handles a choice in the list. Announcements end in the dialog; others lead to their page, if
  // they have one.
  const go = (notification: AppNotification) => {
    // Called before the panel closes, since closing is what sets off onCloseAutoFocus, which comes
    // from the same hook.
    leave()
    setOpen(false)
    // On phones the dialog stands over the menu, and would go with it.
    if (isAnnouncement(notification)) return setAnnounced(notification)
    setOpenMobile(false)
    const { path, state } = notificationRoute(notification)
    // A notification may have no path, or one that this build has no page for: then the panel
    // closes and the reader stays where they are. The state goes along for the page that opens.
    if (path && (hasPage(path) || hasConsolePage(path))) void navigate(path, { state })
  }

  // The number stands here twice: as hidden words in the button for screen readers, and as a badge
  // that they pass over. The badge shows 99 as it is, and 100 or more as 99+. On phones the panel
  // is modal and opens upwards, elsewhere to the right.
  return (
    <SidebarMenu className="w-auto">
      <SidebarMenuItem>
        <Popover open={isOpen} onOpenChange={setOpen} modal={isMobile}>
          <PopoverTrigger asChild>
            <SidebarMenuButton type="button" isSign tooltip="通知">
              <BellIcon aria-hidden />
              <span>通知</span>
              {unread > 0 && <span className="sr-only">{unread} 条未读</span>}
            </SidebarMenuButton>
          </PopoverTrigger>
          {unread > 0 && (
            <span
              aria-hidden
              data-sidebar="menu-badge"
              className="pointer-events-none absolute -top-1 left-4 min-w-4 rounded-pill bg-primary px-1 text-center font-medium text-[0.625rem] text-primary-foreground leading-4 tabular-nums"
            >
              {unread > 99 ? '99+' : unread}
            </span>
          )}
          <PopoverContent
            side={isMobile ? 'top' : 'right'}
            align="end"
            aria-label="通知"
            onCloseAutoFocus={onCloseAutoFocus}
            className="w-96 overflow-hidden p-0"
          >
            <div className="flex h-11 items-center justify-between border-b px-popover">
              <h2 className="font-medium text-body">通知</h2>
              {unread > 0 && (
                <Button
                  type="button"
                  variant="ghost"
                  size="sm"
                  disabled={markAll.isPending}
                  onClick={() => markAll.mutate()}
                >
                  全部已读
                </Button>
              )}
            </div>
            <div className="h-96 max-h-[60svh]">
              <NotificationList onNavigate={go} />
            </div>
          </PopoverContent>
        </Popover>
        {announced && <AnnouncementDialog texts={announcementTexts(announced)} onClose={() => setAnnounced(null)} />}
      </SidebarMenuItem>
    </SidebarMenu>
  )
}
