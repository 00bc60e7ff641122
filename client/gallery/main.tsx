import '#client/ui/theme.css'
import { BookOpenIcon } from '@phosphor-icons/react/BookOpen'
import { ChartBarIcon } from '@phosphor-icons/react/ChartBar'
import { CursorClickIcon } from '@phosphor-icons/react/CursorClick'
import { DeviceMobileIcon } from '@phosphor-icons/react/DeviceMobile'
import { ListBulletsIcon } from '@phosphor-icons/react/ListBullets'
import { MoonIcon } from '@phosphor-icons/react/Moon'
import { StackIcon } from '@phosphor-icons/react/Stack'
import { SunIcon } from '@phosphor-icons/react/Sun'
import { TextboxIcon } from '@phosphor-icons/react/Textbox'
import { WarningCircleIcon } from '@phosphor-icons/react/WarningCircle'
import { StrictMode, useState } from 'react'
import { createRoot } from 'react-dom/client'
import { Button } from '#client/ui/button.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import {
  Sidebar,
  SidebarContent,
  SidebarFooter,
  SidebarGroup,
  SidebarGroupContent,
  SidebarGroupLabel,
  SidebarHeader,
  SidebarInset,
  SidebarMenu,
  SidebarMenuBadge,
  SidebarMenuButton,
  SidebarMenuItem,
  SidebarProvider,
  SidebarTrigger,
} from '#client/ui/sidebar.tsx'
import { skipTarget } from '#client/ui/skip-link.tsx'
import { Toaster } from '#client/ui/toaster.tsx'
import { TooltipProvider } from '#client/ui/tooltip.tsx'
import { Actions } from './actions.tsx'
import { Data } from './data.tsx'
import { Feedback } from './feedback.tsx'
import { Fields } from './fields.tsx'
import { ListPage } from './list-page.tsx'
import { Overlays } from './overlays.tsx'
import { Phone } from './phone.tsx'

const pages = {
  list: { title: '列表页', icon: ListBulletsIcon, Page: ListPage },
  data: { title: '数据', icon: ChartBarIcon, Page: Data },
  actions: { title: '操作', icon: CursorClickIcon, Page: Actions },
  fields: { title: '表单', icon: TextboxIcon, Page: Fields },
  overlays: { title: '浮层', icon: StackIcon, Page: Overlays },
  feedback: { title: '反馈', icon: WarningCircleIcon, Page: Feedback },
  phone: { title: '手机', icon: DeviceMobileIcon, Page: Phone },
}
type PageName = keyof typeof pages
const names = Object.keys(pages) as PageName[]

const parameters = new URLSearchParams(location.search)
document.documentElement.classList.toggle('dark', parameters.get('theme') === 'dark')

function ThemeButton() {
  const [dark, setDark] = useState(() => document.documentElement.classList.contains('dark'))
  const change = () => {
    document.documentElement.classList.toggle('dark', !dark)
    setDark(!dark)
  }
  return (
    <Button variant="ghost" size="icon" aria-label={dark ? '浅色主题' : '深色主题'} onClick={change}>
      {dark ? <SunIcon aria-hidden /> : <MoonIcon aria-hidden />}
    </Button>
  )
}

function Gallery() {
  const [current, setCurrent] = useState(() => names.find((name) => name === parameters.get('page')) ?? 'data')
  const { title, Page } = pages[current]
  return (
    <SidebarProvider>
      <Sidebar collapsible="icon">
        <SidebarHeader>
          <SidebarMenu>
            <SidebarMenuItem>
              <SidebarMenuButton size="lg" tooltip="控件陈列">
                <BookOpenIcon aria-hidden />
                <span>控件陈列</span>
              </SidebarMenuButton>
            </SidebarMenuItem>
          </SidebarMenu>
        </SidebarHeader>
        <SidebarContent>
          <nav aria-label="控件">
            <SidebarGroup>
              <SidebarGroupLabel>控件</SidebarGroupLabel>
              <SidebarGroupContent>
                <SidebarMenu>
                  {names.map((name) => {
                    const { title: label, icon: PageIcon } = pages[name]
                    return (
                      <SidebarMenuItem key={name}>
                        <SidebarMenuButton isActive={name === current} tooltip={label} onClick={() => setCurrent(name)}>
                          <PageIcon aria-hidden />
                          <span>{label}</span>
                        </SidebarMenuButton>
                        {name === 'feedback' && <SidebarMenuBadge>12</SidebarMenuBadge>}
                      </SidebarMenuItem>
                    )
                  })}
                </SidebarMenu>
              </SidebarGroupContent>
            </SidebarGroup>
          </nav>
        </SidebarContent>
        <SidebarFooter>
          <SidebarMenu>
            <SidebarMenuItem>
              <SidebarMenuButton variant="outline" size="sm" tooltip="版本">
                <StackIcon aria-hidden />
                <span>开发版本</span>
              </SidebarMenuButton>
            </SidebarMenuItem>
          </SidebarMenu>
        </SidebarFooter>
      </Sidebar>
      <SidebarInset>
        <header className="sticky top-0 z-20 flex h-12 items-center gap-2 border-b bg-background px-3">
          <SidebarTrigger />
          <span className="flex-1 truncate text-muted-foreground">Zelmora</span>
          <ThemeButton />
        </header>
        <PageContainer {...skipTarget}>
          <h1>{title}</h1>
          <Page />
        </PageContainer>
      </SidebarInset>
    </SidebarProvider>
  )
}

const root = document.getElementById('root')
if (root)
  createRoot(root).render(
    <StrictMode>
      <TooltipProvider>
        <Gallery />
      </TooltipProvider>
      <Toaster />
    </StrictMode>,
  )
