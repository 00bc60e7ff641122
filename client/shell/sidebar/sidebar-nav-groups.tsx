import { type DragEvent, useState } from 'react'
import {
  SidebarGroup,
  SidebarGroupContent,
  SidebarGroupLabel,
  SidebarMenu,
  SidebarMenuBadge,
  SidebarMenuButton,
  SidebarMenuItem,
} from '#client/ui/sidebar.tsx'
import type { NavGroup, NavItem } from '#domain/navigation.ts'
import type { NavCustomization } from '#domain/preferences.ts'
import { isNavItemActive } from '../menus/is-nav-item-active.ts'
import { pageIcons } from '../menus/page-icons.ts'
import { preloadRoute } from '../preload.ts'
import { isExternalHref } from '../site-links.ts'
import { type DragSource, reorderNavigation } from './reorder.ts'
import { useOpenNavItem } from './use-open-nav-item.ts'

interface SidebarNavGroupsProps {
  groups: readonly NavGroup[]
  currentPath: string
  currentSearch: string
  customization: NavCustomization
  /** Reordering by dragging is offered only with it. */
  onCustomizationChange?: (customization: NavCustomization) => void
}

export function SidebarNavGroups(props: SidebarNavGroupsProps) {
  const { groups, customization, onCustomizationChange } = props
  const [dragged, setDragged] = useState<DragSource | null>(null)

  const dragging = (source: DragSource) =>
    onCustomizationChange && {
      draggable: true,
      onDragStart: (event: DragEvent) => {
        event.stopPropagation()
        event.dataTransfer.effectAllowed = 'move'
        setDragged(source)
      },
      onDragOver: (event: DragEvent) => event.preventDefault(),
      onDragEnd: () => setDragged(null),
      onDrop: (event: DragEvent) => {
        event.preventDefault()
        event.stopPropagation()
        setDragged(null)
        const changed = dragged && reorderNavigation(groups, customization, dragged, source)
        if (changed) onCustomizationChange(changed)
      },
    }

  return groups.map((group) => (
    <SidebarGroup key={group.label} {...dragging({ type: 'group', id: group.label })}>
      <SidebarGroupLabel className={onCustomizationChange && 'cursor-grab'}>{group.label}</SidebarGroupLabel>
      <SidebarGroupContent>
        <SidebarMenu>
          {group.items.map((item) => (
            <SidebarMenuItem key={item.id} {...dragging({ type: 'item', id: item.id })}>
              <NavEntry item={item} isActive={isNavItemActive(item.url, props.currentPath, props.currentSearch)} />
              {item.badge && <SidebarMenuBadge>{item.badge}</SidebarMenuBadge>}
            </SidebarMenuItem>
          ))}
        </SidebarMenu>
      </SidebarGroupContent>
    </SidebarGroup>
  ))
}

export function NavEntry({ item, isActive }: { item: NavItem; isActive: boolean }) {
  const open = useOpenNavItem()
  const Icon = pageIcons[item.icon]
  return (
    <SidebarMenuButton
      type="button"
      tooltip={item.title}
      isActive={isActive}
      aria-current={isActive ? 'page' : undefined}
      onClick={() => open(item.url)}
      onPointerEnter={() => !isExternalHref(item.url) && preloadRoute(item.url)}
    >
      <Icon aria-hidden weight={isActive ? 'duotone' : 'regular'} />
      <span>{item.title}</span>
    </SidebarMenuButton>
  )
}
