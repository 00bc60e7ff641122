import type { ComponentProps } from 'react'
import { SidebarGroup, SidebarGroupContent, SidebarMenu, SidebarMenuItem } from '#client/ui/sidebar.tsx'
import type { NavItem } from '#domain/navigation.ts'
import { isNavItemActive } from '../menus/is-nav-item-active.ts'
import { isExternalHref } from '../site-links.ts'
import { NavEntry } from './sidebar-nav-groups.tsx'

type SidebarNavListProps = ComponentProps<typeof SidebarGroup> & { items: readonly NavItem[]; currentPath: string }

export function SidebarNavList({ items, currentPath, ...props }: SidebarNavListProps) {
  return (
    <SidebarGroup {...props}>
      <SidebarGroupContent>
        <SidebarMenu>
          {items.map((item) => (
            <SidebarMenuItem key={item.id}>
              <NavEntry item={item} isActive={!isExternalHref(item.url) && isNavItemActive(item.url, currentPath)} />
            </SidebarMenuItem>
          ))}
        </SidebarMenu>
      </SidebarGroupContent>
    </SidebarGroup>
  )
}
