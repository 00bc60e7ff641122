import { MoonIcon } from '@phosphor-icons/react/Moon'
import { SunIcon } from '@phosphor-icons/react/Sun'
import { useThemePreference } from '#client/core/preferences/index.ts'
import { SidebarMenu, SidebarMenuButton, SidebarMenuItem } from '#client/ui/sidebar.tsx'

export function SidebarThemeToggle() {
  const { resolvedTheme, setThemePreference } = useThemePreference()
  const isDark = resolvedTheme === 'dark'
  const Icon = isDark ? SunIcon : MoonIcon
  const label = isDark ? '亮色模式' : '暗色模式'
  return (
    <SidebarMenu className="w-auto">
      <SidebarMenuItem>
        <SidebarMenuButton
          type="button"
          isSign
          tooltip={`切换到${label}`}
          onClick={() => setThemePreference(isDark ? 'light' : 'dark')}
        >
          <Icon
            key={label}
            aria-hidden
            className="transition-transform duration-standard motion-safe:starting:-rotate-90"
          />
          <span>{label}</span>
        </SidebarMenuButton>
      </SidebarMenuItem>
    </SidebarMenu>
  )
}
