import type { Icon } from '@phosphor-icons/react'
import type { ReactNode } from 'react'
import { Link } from 'react-router'
import { cn } from '#client/ui/cn.ts'
import type { NavContext, NavGroup } from '#domain/navigation.ts'
import { isNavRailItemActive } from '#domain/phone/navigation.ts'
import { useAddress } from '../address.tsx'
import { ExternalLink } from '../external-link.tsx'
import { canOpen, helpItem } from '../menus/menu.ts'
import { isExternalHref } from '../site-links.ts'

/** What of a menu is open to the member; the help stands with the settings. */
export const openPagesOf = (groups: readonly NavGroup[], context: NavContext): NavGroup[] =>
  groups
    .map((group) => ({
      ...group,
      items: (group.label === '系统' ? [...group.items, helpItem] : group.items).filter(({ url }) =>
        canOpen(url, context),
      ),
    }))
    .filter(({ items }) => items.length > 0)

interface MenuPageProps {
  title: string
  url: string
  icon: Icon
  onClick?: () => void
  className?: string
  /** At its right end. */
  children?: ReactNode
}

export function MenuPage({ title, url, icon: PageIcon, onClick, className, children }: MenuPageProps) {
  const { pathname } = useAddress()
  const isCurrent = isNavRailItemActive(url, pathname)
  const link = {
    onClick,
    'aria-current': isCurrent ? ('page' as const) : undefined,
    className: cn(
      'focus-ring flex h-11 items-center gap-3 rounded-sidebar-item px-2 active:bg-sidebar-accent',
      isCurrent && 'bg-primary/10 font-medium text-primary',
      className,
    ),
    children: (
      <>
        <PageIcon aria-hidden weight={isCurrent ? 'duotone' : 'regular'} className="size-5 shrink-0" />
        <span className="min-w-0 flex-1 truncate">{title}</span>
        {children}
      </>
    ),
  }
  return isExternalHref(url) ? <ExternalLink href={url} {...link} /> : <Link to={url} {...link} />
}
