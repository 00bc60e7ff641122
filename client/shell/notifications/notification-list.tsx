/*
 * Fills the panel of the bell with one of four things: a sign of loading, an error with a button
 * to try again, a note that there is nothing, or the rows.
 */
import { Button } from '#client/ui/button.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { ScrollArea } from '#client/ui/scroll-area.tsx'
import type { AppNotification } from '#domain/notifications/notification.ts'
import { NotificationRow } from './notification-row.tsx'
import { notificationsInPanel, useMarkNotificationsRead, useNotifications } from './notifications.ts'

export interface NotificationListProps {
  /**
   * Called with the chosen notification; the list itself neither closes the panel nor changes the
   * page.
   */
  onNavigate: (notification: AppNotification) => void
}

export function NotificationList({ onNavigate }: NotificationListProps) {
  // Asks with the same limit as the bell, which does so even while the panel is closed.
  const { data = [], isPending, isError, refetch } = useNotifications({ limit: notificationsInPanel })
  const { mutate: markRead } = useMarkNotificationsRead()
  const note = 'flex h-full flex-col items-center justify-center gap-2 text-muted-foreground text-sm'

  if (isPending) return <LoadingIndicator tone="muted" className="h-full" />
  // An error is told only when there are no rows: if a later reading fails, those already here
  // stay in sight.
  if (data.length === 0) {
    return isError ? (
      <div role="alert" className={note}>
        通知加载失败
        <Button type="button" variant="outline" size="sm" onClick={() => void refetch()}>
          重试
        </Button>
      </div>
    ) : (
      <p className={note}>暂无通知</p>
    )
  }
  return (
    <ScrollArea className="h-full">
      <ul>
        {data.map((notification) => (
          <NotificationRow
            key={notification.id}
            notification={notification}
            onMarkRead={markRead}
            onMarkGroupRead={markRead}
            onNavigate={onNavigate}
          />
        ))}
      </ul>
    </ScrollArea>
  )
}
