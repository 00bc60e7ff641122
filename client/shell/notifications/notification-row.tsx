/*
 * Draws one notification, or a group that folds out into rows of the same component. A press first
 * reports what has been read through the callbacks, then asks the parent to navigate if there is
 * somewhere to go. The row sends no request itself. Whether a group is unfolded is its own local
 * state, apart from what has been read.
 */
import { CaretDownIcon } from '@phosphor-icons/react/CaretDown'
import { useState } from 'react'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import {
  type AppNotification,
  isAnnouncement,
  notificationRoute,
  notificationTypeLabel,
  unreadNotificationIds,
} from '#domain/notifications/notification.ts'
import { hasConsolePage } from '../menus/console-pages.ts'
import { hasPage } from '../pages.ts'
import { iconOfNotification } from './notification-icons.ts'
import { timeAgoLabel } from './time-ago.ts'

interface NotificationRowProps {
  notification: AppNotification
  /**
   * Called with one id. It also serves groups, once for each unread id, when the parent gives no
   * onMarkGroupRead.
   */
  onMarkRead: (id: string) => void
  onMarkGroupRead?: (ids: string[]) => void
  onNavigate: (notification: AppNotification) => void
  className?: string
  /** One of the members of a group that has been opened. */
  isDetail?: boolean
}

/**
 * className and isDetail are taken out and the rest stays together in row, because row is spread
 * onto the member rows below. Members thus share the callbacks but not the class meant for the
 * outer row.
 */
export function NotificationRow({ className, isDetail = false, ...row }: NotificationRowProps) {
  const { notification, onMarkRead, onMarkGroupRead, onNavigate } = row
  const {
    id,
    type,
    title,
    content,
    created_at,
    is_read,
    group_count = 0,
    unread_count = 0,
    details = [],
  } = notification
  const [isOpen, setOpen] = useState(false)
  const TypeIcon = iconOfNotification(type)
  // A group of one, or one without a count, is drawn as a plain row. The isDetail check ends the
  // nesting after one level, whatever a member says of itself.
  const isGroup = !isDetail && notification.is_group === true && group_count > 1

  const activate = () => {
    // A single row that is already read sends no mark again, yet the press still goes on to the
    // navigation below.
    if (!isGroup) {
      if (!is_read) onMarkRead(id)
    } else if (onMarkGroupRead) onMarkGroupRead(unreadNotificationIds(notification))
    else unreadNotificationIds(notification).forEach(onMarkRead)
    const { canNavigate, path } = notificationRoute(notification)
    const isConversation = notification.metadata?.conversation_id !== undefined
    // A route alone is not enough, because its page may not be registered in this client.
    // Conversations are let through without that check, but still need canNavigate and a path.
    const hasScreen = canNavigate && path && (isConversation || hasPage(path) || hasConsolePage(path))
    // Announcements are handed over even without a screen, since the parent can show their text in
    // place.
    if (hasScreen || isAnnouncement(notification)) onNavigate(notification)
  }

  return (
    <li className={cn('border-border/60 border-b last:border-b-0', className)}>
      <div className="relative">
        <button
          type="button"
          onClick={activate}
          className={cn(
            'focus-ring flex w-full flex-col gap-0.5 px-popover py-2.5 text-left -outline-offset-2 hover:bg-accent',
            isGroup && '[&>:not(:first-child)]:pr-10',
            isDetail && 'pl-8',
            !is_read && 'bg-primary/5',
          )}
        >
          <span className="flex w-full items-center gap-1.5 text-muted-foreground text-xs">
            <TypeIcon aria-hidden className="size-4 shrink-0" />
            {notificationTypeLabel(type)}
            {isGroup && <span className="rounded-pill bg-muted px-1.5 tabular-nums">{group_count}条</span>}
            {!is_read && (
              <span className="size-1.5 rounded-pill bg-primary">
                <span className="sr-only">未读</span>
              </span>
            )}
            <time dateTime={created_at} className="ml-auto">
              {timeAgoLabel(created_at)}
            </time>
          </span>
          <span className={cn('w-full truncate text-body', !is_read && 'font-medium')}>{title}</span>
          {content && <span className="line-clamp-2 text-muted-foreground text-xs">{content}</span>}
          {isGroup && unread_count > 0 && <span className="text-primary text-xs">{unread_count} 条未读</span>}
        </button>
        {isGroup && (
          <Button
            type="button"
            variant="ghost"
            size="icon-sm"
            aria-expanded={isOpen}
            aria-label={isOpen ? '收起明细' : '展开明细'}
            className="absolute right-0 bottom-0"
            onClick={() => setOpen(!isOpen)}
          >
            <CaretDownIcon aria-hidden className={cn('transition-transform duration-micro', isOpen && 'rotate-180')} />
          </Button>
        )}
      </div>
      {isGroup && isOpen && details.length > 0 && (
        <ul className="border-border/60 border-t">
          {details.map((detail) => (
            <NotificationRow key={detail.id} {...row} notification={detail} isDetail />
          ))}
        </ul>
      )}
    </li>
  )
}
