import { ArrowsLeftRightIcon } from '@phosphor-icons/react/ArrowsLeftRight'
import { CaretUpDownIcon } from '@phosphor-icons/react/CaretUpDown'
import { GearIcon } from '@phosphor-icons/react/Gear'
import { SignOutIcon } from '@phosphor-icons/react/SignOut'
import { useNavigate } from 'react-router'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { Avatar, AvatarFallback, AvatarImage } from '#client/ui/avatar.tsx'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '#client/ui/dropdown-menu.tsx'
import { SidebarMenu, SidebarMenuButton, SidebarMenuItem, useSidebar } from '#client/ui/sidebar.tsx'
import { initialsOf } from '#domain/account/initials.ts'
import { useSignOut } from '../use-sign-out.ts'

export interface NavUserRecord {
  name: string
  email: string
  role: string
  avatar: string
}

const Portrait = ({ user }: { user: NavUserRecord }) => (
  <Avatar size="md" shape="rounded">
    <AvatarImage src={user.avatar || undefined} alt="" />
    <AvatarFallback className="bg-primary text-primary-foreground">{initialsOf(user.name)}</AvatarFallback>
  </Avatar>
)

export function NavUser({ user }: { user: NavUserRecord }) {
  const navigate = useNavigate()
  const { leave } = useSignOut()
  const { workspaces } = useWorkspace()
  const { isMobile } = useSidebar()

  return (
    <SidebarMenu className="min-w-0 flex-1">
      <SidebarMenuItem>
        <DropdownMenu>
          <DropdownMenuTrigger asChild>
            <SidebarMenuButton type="button" size="lg" className="data-[state=open]:bg-sidebar-accent">
              <Portrait user={user} />
              <span className="grid min-w-0 flex-1 text-left leading-tight">
                <span className="truncate font-medium">{user.name}</span>
                <span className="truncate text-muted-foreground text-xs">{user.role}</span>
              </span>
              <CaretUpDownIcon aria-hidden className="ml-auto" />
            </SidebarMenuButton>
          </DropdownMenuTrigger>
          <DropdownMenuContent
            side={isMobile ? 'bottom' : 'right'}
            align="end"
            sideOffset={4}
            className="w-(--radix-dropdown-menu-trigger-width) min-w-56"
          >
            <div className="flex items-center gap-2 px-2 py-1.5">
              <Portrait user={user} />
              <div className="grid min-w-0 leading-tight">
                <span className="truncate font-medium text-sm">{user.name}</span>
                <span className="truncate text-muted-foreground text-xs">{user.email}</span>
              </div>
            </div>
            <DropdownMenuSeparator />
            <DropdownMenuItem onSelect={() => void navigate('/workspace/select')}>
              <ArrowsLeftRightIcon aria-hidden />
              {workspaces.length > 0 ? '切换工作区' : '创建工作区'}
            </DropdownMenuItem>
            <DropdownMenuItem onSelect={() => void navigate('/settings')}>
              <GearIcon aria-hidden />
              设置
            </DropdownMenuItem>
            <DropdownMenuSeparator />
            <DropdownMenuItem onSelect={leave}>
              <SignOutIcon aria-hidden />
              退出登录
            </DropdownMenuItem>
          </DropdownMenuContent>
        </DropdownMenu>
      </SidebarMenuItem>
    </SidebarMenu>
  )
}
