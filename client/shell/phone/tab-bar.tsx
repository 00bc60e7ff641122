import type { Icon } from '@phosphor-icons/react'
import { BookOpenIcon } from '@phosphor-icons/react/BookOpen'
import { CalendarCheckIcon } from '@phosphor-icons/react/CalendarCheck'
import { DotsThreeCircleIcon } from '@phosphor-icons/react/DotsThreeCircle'
import { HouseIcon } from '@phosphor-icons/react/House'
import { PercentIcon } from '@phosphor-icons/react/Percent'
import { SparkleIcon } from '@phosphor-icons/react/Sparkle'
import { Fragment } from 'react'
import { Link } from 'react-router'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { cn } from '#client/ui/cn.ts'
import { journalEntriesApi } from '#domain/bookkeeping/api.ts'
import { isPhoneTabActive, type PhoneTabBarItem, PhoneTabBarItems } from '#domain/phone/navigation.ts'
import { useAddress } from '../address.tsx'
import { canOpen, firstPageOf } from '../menus/menu.ts'
import { useNavContext } from '../menus/use-nav-context.ts'
import { useUnreadNotificationCount } from '../notifications/notifications.ts'
import { MobileQuickEntry, useQuickEntry } from './quick-entry.tsx'
import { wayBackFrom } from './way-back.ts'

const icons: Readonly<Record<PhoneTabBarItem['id'], Icon>> = {
  dashboard: HouseIcon,
  'calendar-todos': CalendarCheckIcon,
  agent: SparkleIcon,
  bookkeeping: BookOpenIcon,
  'tax-hub': PercentIcon,
  more: DotsThreeCircleIcon,
}

/**
 * Stands below every page without a way back, in a place of its own, so it covers nothing. On a phone held sideways the
 * names stand beside the signs: height is what is scarce there.
 */
export default function MobileTabBar() {
  const address = useAddress()
  const { pathname } = address
  const context = useNavContext()
  const hasQuickEntry = useQuickEntry()
  const mayCreate = usePermissions().may(journalEntriesApi.create)
  const { data: unread = 0 } = useUnreadNotificationCount()
  const first = firstPageOf(context)
  const items = PhoneTabBarItems.map((item) => (item.id === 'dashboard' ? { ...item, path: first } : item)).filter(
    ({ id, path }) => canOpen(path, context) && (id === 'dashboard' || path !== first),
  )
  if (wayBackFrom(address, context)) return null
  const current = items.find(({ path }) => path === pathname) ?? items.find((item) => isPhoneTabActive(item, pathname))
  // Where it is missing, the others keep their places.
  const quickEntry = hasQuickEntry ? <MobileQuickEntry className="flex-1" /> : mayCreate && <span className="flex-1" />
  return (
    <nav aria-label="底部导航" className="flex shrink-0 border-t bg-background keyboard:hidden">
      {items.map((item, place) => {
        const TabIcon = icons[item.id]
        const isCurrent = item === current
        return (
          <Fragment key={item.id}>
            {place === Math.floor(items.length / 2) && quickEntry}
            <Link
              to={item.path}
              aria-current={isCurrent ? 'page' : undefined}
              className={cn(
                'focus-ring flex h-14 min-w-0 flex-1 flex-col items-center justify-center gap-0.5 -outline-offset-2',
                'max-[22rem]:text-[10px] text-[12px] text-muted-foreground leading-4 sideways:h-11 sideways:flex-row sideways:gap-1.5',
                isCurrent && 'font-medium text-primary',
              )}
            >
              <span className="relative">
                <TabIcon aria-hidden weight={isCurrent ? 'duotone' : 'regular'} className="size-6 sideways:size-5" />
                {item.id === 'more' && unread > 0 && (
                  <span className="absolute -top-1 left-4 min-w-4 sideways:-top-1.5 sideways:left-2.5 rounded-pill bg-destructive px-1 text-center text-destructive-foreground text-[0.625rem] leading-4 tabular-nums">
                    {unread > 99 ? '99+' : unread}
                    <span className="sr-only"> 条未读</span>
                  </span>
                )}
              </span>
              <span className="whitespace-nowrap">{item.label}</span>
            </Link>
          </Fragment>
        )
      })}
    </nav>
  )
}
