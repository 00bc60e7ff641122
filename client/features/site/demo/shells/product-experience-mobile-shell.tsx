/*
 * Imitates a phone that shows one module: a title bar, a scrolling page and a navigation bar at
 * the bottom. The bar and the page report through the two callbacks, and the parent answers with a
 * new `module`, from which the title, the page and the current mark are drawn. Only `DemoScreen`
 * scrolls; the title and the navigation keep their height, so they stay in view however long the
 * page is.
 */
import { ListIcon } from '@phosphor-icons/react/List'
import { MagnifyingGlassIcon } from '@phosphor-icons/react/MagnifyingGlass'
import { cn } from '#client/ui/cn.ts'
import { ControlButton } from '#client/ui/control.tsx'
import { DemoMobileLayout } from '../pages/demo-mobile-layout.tsx'
import type { DemoMobileProps } from '../records.ts'
import { DemoScreen } from './demo-screen.tsx'

interface ProductExperienceMobileShellProps extends DemoMobileProps {
  onSelectModule: (id: string) => void
}

/**
 * The list and search icons are drawings without a handler, hidden from screen readers. The
 * navigation grid has five columns, so a sixth item would start a second row.
 */
export const ProductExperienceMobileShell = ({
  module,
  config,
  onSelectModule,
  onAction,
}: ProductExperienceMobileShellProps) => (
  <div
    lang={config.language}
    className="mx-auto flex h-full w-full max-w-[21.5rem] flex-col overflow-hidden rounded-[2.25rem] border-[0.625rem] border-foreground bg-background text-left shadow-overlay dark:border-input"
  >
    <div className="flex h-12 shrink-0 items-center justify-between gap-2 border-b px-4">
      <ListIcon aria-hidden className="size-5" />
      <h3 className="truncate font-semibold">{module.sidebarLabel}</h3>
      <MagnifyingGlassIcon aria-hidden className="size-5" />
    </div>
    <DemoScreen module={module} className="bg-sidebar p-3">
      <DemoMobileLayout module={module} config={config} onAction={onAction} />
    </DemoScreen>
    <nav aria-label="移动端主导航" lang="zh-CN" className="grid shrink-0 grid-cols-5 border-t px-1 pt-1 pb-2">
      {config.mobileNavItems.map(({ moduleId, label, icon: Drawing }) => {
        // A module opened by an action or the switcher may not be in the bar, and then no button
        // is current. `aria-current` is spread in for the match alone, so the other buttons do not
        // carry the attribute.
        const isCurrent = moduleId === module.id
        return (
          <ControlButton
            key={moduleId}
            lang={config.language}
            aria-label={`Mobile: ${label}`}
            {...(isCurrent && { 'aria-current': 'page' })}
            onClick={() => onSelectModule(moduleId)}
            className={cn(
              'grid min-w-0 justify-items-center gap-0.5 rounded-control-web py-1 text-muted-foreground text-xs -outline-offset-2',
              isCurrent && 'font-medium text-primary',
            )}
          >
            <Drawing aria-hidden className="size-5" />
            <span className="max-w-full truncate tracking-tight">{label}</span>
          </ControlButton>
        )
      })}
    </nav>
  </div>
)
