/*
 * Lists the latest notifications on the phone and opens what a tapped one speaks of.
 * MobileNotifications loads them and chooses between the loading, failed, empty and filled states;
 * News draws the rows and handles taps. An announcement opens in a dialog on this page, any other
 * notification leads to its route if it has one. UnreadBar stands above the rows while some of the
 * loaded ones are unread.
 */
import { useState } from 'react'
import { useNavigate } from 'react-router'
import { AnnouncementDialog } from '#client/shell/notifications/announcement-dialog.tsx'
import { announcementTexts } from '#client/shell/notifications/announcements.ts'
import { NotificationRow } from '#client/shell/notifications/notification-row.tsx'
import {
  useMarkAllNotificationsRead,
  useMarkNotificationsRead,
  useNotifications,
} from '#client/shell/notifications/notifications.ts'
import { PhonePage } from '#client/shell/phone/phone-page.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card } from '#client/ui/card.tsx'
import { ErrorState } from '#client/ui/error-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import {
  type AppNotification,
  isAnnouncement,
  notificationRoute,
  unreadIn,
} from '#domain/notifications/notification.ts'

/**
 * Also bounds the number in the unread bar, which is counted from the loaded list.
 */
const shown = 50

/** All news, each leading to what it speaks of. */
export default function MobileNotifications() {
  const { data = [], isPending, isError, refetch } = useNotifications({ limit: shown })
  // An error and a list can stand together, when older data is there but a later read failed. The
  // text for an empty list waits until the read has ended without an error, since data is []
  // before that too.
  return (
    <PhonePage>
      {isError && <ErrorState variant="inline" title="通知加载失败，请重试" onRetry={() => void refetch()} />}
      {isPending ? <LoadingIndicator tone="muted" className="py-16" /> : data.length > 0 && <News list={data} />}
      {data.length === 0 && !isPending && !isError && (
        <p className="py-16 text-center text-muted-foreground text-sm">暂无消息</p>
      )}
    </PhonePage>
  )
}

function News({ list }: { list: readonly AppNotification[] }) {
  const [announced, setAnnounced] = useState<AppNotification | null>(null)
  const { mutate: markRead } = useMarkNotificationsRead()
  const navigate = useNavigate()
  // An announcement is kept in the state of this component, which shows the dialog until it is
  // closed. For the others both canNavigate and a path are needed; without them a tap leads
  // nowhere.
  const open = (notification: AppNotification) => {
    if (isAnnouncement(notification)) return setAnnounced(notification)
    const { canNavigate, path, state } = notificationRoute(notification)
    if (canNavigate && path) void navigate(path, { state })
  }
  return (
    <Card>
      <UnreadBar count={unreadIn(list)} />
      <ul>
        {list.map((notification) => (
          <NotificationRow
            key={notification.id}
            notification={notification}
            onMarkRead={markRead}
            onMarkGroupRead={markRead}
            onNavigate={open}
          />
        ))}
      </ul>
      {announced && <AnnouncementDialog texts={announcementTexts(announced)} onClose={() => setAnnounced(null)} />}
    </Card>
  )
}

function UnreadBar({ count }: { count: number }) {
  const { mutate, isPending } = useMarkAllNotificationsRead()
  // Stands after the hook, which has to run on each render, also when the bar is hidden.
  if (count === 0) return null
  return (
    <div className="flex min-h-11 items-center justify-between border-b pl-popover text-muted-foreground text-sm">
      {count} 条未读
      <Button
        type="button"
        variant="ghost"
        className="font-normal text-primary"
        disabled={isPending}
        onClick={() => mutate()}
      >
        全部已读
      </Button>
    </div>
  )
}
