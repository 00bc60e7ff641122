import { ShieldCheckIcon } from '@phosphor-icons/react/ShieldCheck'
import { type ComponentProps, type RefObject, useEffect, useRef } from 'react'
import { Link, useNavigate } from 'react-router'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import {
  Sidebar,
  SidebarContent,
  SidebarFooter,
  SidebarHeader,
  SidebarMenu,
  SidebarMenuButton,
  SidebarMenuItem,
} from '#client/ui/sidebar.tsx'
import { useScrollHint } from '#client/ui/use-scroll-hint.ts'
import {
  BottomNavItems,
  filterFooterNavItems,
  filterNavGroups,
  type NavContext,
  type NavGroup,
  type NavItem,
} from '#domain/navigation.ts'
import { roleLabel } from '#domain/role-label.ts'
import { useAddress } from '../address.tsx'
import { BrandMark } from '../brand-mark.tsx'
import { canOpen, helpItem } from '../menus/menu.ts'
import { useNavContext } from '../menus/use-nav-context.ts'
import { useNavCustomization } from '../menus/use-nav-customization.ts'
import { NotificationBell } from '../notifications/notification-bell.tsx'
import { sidebarBrandFor } from '../site-branding.ts'
import { NavUser, type NavUserRecord } from './nav-user.tsx'
import { SidebarNavGroups } from './sidebar-nav-groups.tsx'
import { SidebarNavList } from './sidebar-nav-list.tsx'
import { SidebarThemeToggle } from './sidebar-theme-toggle.tsx'

function useNavUser(): NavUserRecord {
  const { user } = useAuth()
  const { currentMember } = useWorkspace()
  const role = currentMember?.role || 'owner'
  return {
    name: user?.name || user?.email.split('@')[0] || '用户',
    email: user?.email ?? '',
    role: roleLabel(role),
    avatar: user?.avatar_url ?? '',
  }
}

const withPages = (groups: readonly NavGroup[], context: NavContext) =>
  groups
    .map((group) => ({ ...group, items: group.items.filter((item) => canOpen(item.url, context)) }))
    .filter((group) => group.items.length > 0)

/** People look for these below, however long the menu is. */
const pinned = ['settings', helpItem.id]

/** A menu longer than the window must not hide where one is. */
function useOpenEntryInSight(content: RefObject<HTMLElement | null>, key: string): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: the key stands for the place and the entries
  useEffect(() => {
    content.current?.querySelector('[aria-current=page]')?.scrollIntoView({ block: 'nearest' })
  }, [content, key])
}

const AdminLink = () => (
  <SidebarMenu className="w-auto">
    <SidebarMenuItem>
      <SidebarMenuButton asChild isSign tooltip="超管后台">
        <Link to="/admin">
          <ShieldCheckIcon aria-hidden />
          <span>超管后台</span>
        </Link>
      </SidebarMenuButton>
    </SidebarMenuItem>
  </SidebarMenu>
)

function Brand() {
  const navigate = useNavigate()
  const { name, tagline } = sidebarBrandFor(useNavContext().siteKey)
  return (
    <SidebarMenu>
      <SidebarMenuItem>
        <SidebarMenuButton type="button" size="lg" onClick={() => void navigate('/')}>
          <BrandMark variant="dark" name={name} />
          <span className="grid min-w-0 flex-1 text-left leading-tight">
            <span data-testid="app-sidebar-brand" className="truncate font-bold">
              {name}
            </span>
            <span className="truncate text-muted-foreground text-xs">{tagline}</span>
          </span>
        </SidebarMenuButton>
      </SidebarMenuItem>
    </SidebarMenu>
  )
}

export function AppSidebar(props: ComponentProps<typeof Sidebar>) {
  const { pathname, search } = useAddress()
  const { user } = useAuth()
  const context = useNavContext()
  const { groups, customization, saveCustomization } = useNavCustomization()
  const navUser = useNavUser()
  const content = useRef<HTMLDivElement>(null)

  const shown = withPages(filterNavGroups(groups, context), context)
  const footer = [...filterFooterNavItems(BottomNavItems, context), helpItem].filter((item) => canOpen(item.url))
  const isPinned = ({ id }: NavItem) => pinned.includes(id)
  const count = shown.reduce((total, group) => total + group.items.length, 0)
  const { canScrollUp, canScrollDown } = useScrollHint(content, `${shown.length}:${count}`)
  useOpenEntryInSight(content, `${pathname}${search} ${count}`)

  return (
    <Sidebar collapsible="icon" {...props}>
      <SidebarHeader>
        <Brand />
      </SidebarHeader>
      <nav aria-label="主导航" className="flex min-h-0 flex-1 flex-col">
        <div className="relative flex min-h-0 flex-1 flex-col">
          <SidebarContent ref={content} className="scroll-py-8">
            <SidebarNavGroups
              groups={shown}
              currentPath={pathname}
              currentSearch={search}
              customization={customization}
              onCustomizationChange={saveCustomization}
            />
            <SidebarNavList
              items={footer.filter((item) => !isPinned(item))}
              currentPath={pathname}
              className="mt-auto"
            />
          </SidebarContent>
          {canScrollUp && (
            <div
              aria-hidden
              className="pointer-events-none absolute inset-x-0 top-0 h-6 bg-linear-to-t from-transparent to-sidebar"
            />
          )}
          {canScrollDown && (
            <div
              aria-hidden
              data-testid="sidebar-scroll-hint"
              className="pointer-events-none absolute inset-x-0 bottom-0 h-6 bg-linear-to-b from-transparent to-sidebar"
            />
          )}
        </div>
        <SidebarNavList items={footer.filter(isPinned)} currentPath={pathname} className="pb-0" />
      </nav>
      <SidebarFooter className="flex-row items-center gap-0.5 pt-0 group-data-[collapsible=icon]:flex-col-reverse">
        <NavUser user={navUser} />
        {user?.is_operator && canOpen('/admin') && <AdminLink />}
        <SidebarThemeToggle />
        <NotificationBell />
      </SidebarFooter>
    </Sidebar>
  )
}
