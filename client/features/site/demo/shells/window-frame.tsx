/*
 * Supplies the parts of a demo window: the frame with its title bar and two columns, an address
 * field, a sidebar and the frame of a page. A shell passes the title bar and sidebar to
 * `WindowFrame` as nodes and puts `DemoPageFrame` inside it. Config and module flow down as props,
 * and a choice in the sidebar goes out through a callback. No part keeps the selection itself, so
 * the caller has to pass the new one back in.
 */
import { MagnifyingGlassIcon } from '@phosphor-icons/react/MagnifyingGlass'
import { SidebarSimpleIcon } from '@phosphor-icons/react/SidebarSimple'
import type { ReactNode } from 'react'
import { BrandMark } from '#client/shell/brand-mark.tsx'
import { cn } from '#client/ui/cn.ts'
import { ControlButton } from '#client/ui/control.tsx'
import type { DemoModule, DemoShellConfig, DemoSidebarItem } from '../records.ts'
import { DemoScreen } from './demo-screen.tsx'
import { useSelectedInSight } from './use-selected-in-sight.ts'

interface WindowFrameProps {
  /**
   * Its `language` becomes the `lang` of the frame, so the demo may speak another language than
   * the page around it and still be read out correctly.
   */
  config: DemoShellConfig
  /**
   * Stands after the three dots in a row that is `relative`, so a title with absolute position is
   * placed within the bar and not within the page.
   */
  titleBar: ReactNode
  /**
   * Comes first in the grid. Below the `sm` width there is one column, and `DemoSidebar` hides
   * itself there; a node that stayed visible would take a row above the page.
   */
  sidebar: ReactNode
  /**
   * The frame sets no height of its own. The caller gives one here, such as `h-full`, and the body
   * then shrinks and scrolls within it.
   */
  className?: string
  children: ReactNode
}

/** The product's own frame at its real size: what visitors see here is what they find after signing in. */
export const WindowFrame = ({ config, titleBar, sidebar, className, children }: WindowFrameProps) => (
  <div
    lang={config.language}
    className={cn(
      'flex flex-col overflow-hidden rounded-overlay border border-input/50 bg-background text-left text-foreground shadow-overlay',
      className,
    )}
  >
    <div className="relative flex h-9 shrink-0 items-center gap-3 border-b bg-muted px-3.5 text-muted-foreground text-xs">
      <span aria-hidden className="flex gap-1.5">
        {[0, 1, 2].map((dot) => (
          <span key={dot} className="size-2.5 rounded-pill bg-input/45" />
        ))}
      </span>
      {titleBar}
    </div>
    <div className="grid min-h-0 flex-1 grid-cols-1 sm:grid-cols-[11rem_minmax(0,1fr)] lg:grid-cols-[12.5rem_minmax(0,1fr)]">
      {sidebar}
      <div className="flex min-h-0 min-w-0 flex-col">{children}</div>
    </div>
  </div>
)

/**
 * Host and path are joined without a separator, so `module.url` brings its own leading slash, as
 * in `/us-tax/intake#intake`. JSX drops the line break between the two expressions, so no space
 * gets in.
 */
export const AddressField = ({ config, module }: { config: DemoShellConfig; module: DemoModule }) => (
  <span className="min-w-0 truncate rounded-control-web bg-background px-2.5 py-0.5 font-mono">
    {config.hostname}
    {module.url}
  </span>
)

interface DemoSidebarProps {
  config: DemoShellConfig
  /**
   * Marks no entry, which is the task of `isCurrent`. A change of this id makes the list scroll to
   * the pressed button.
   */
  selectedId: string
  /**
   * Called twice for an entry in one render, for the pressed state and for the highlight, so it
   * should be cheap and free of side effects. If it holds for several entries, the list scrolls to
   * the first.
   */
  isCurrent: (item: DemoSidebarItem) => boolean
  /** What a screen reader says before the name of an entry. */
  opens: string
  /** With the workspace's name and the entries' badges. */
  isDetailed?: boolean
  /**
   * Gets the `moduleId` of the clicked entry, even if that entry is current already.
   */
  onSelectModule: (id: string) => void
}

/**
 * The spoken name is `opens` and the label joined as they are, so an English `opens` ends in a
 * space: "Open product page: " and "Document intake". Group titles serve as keys and have to
 * differ from each other. A badge lies over its button with pointer events off, so a click on it
 * still reaches the button.
 */
export function DemoSidebar(props: DemoSidebarProps) {
  const { config, selectedId, isCurrent, opens, isDetailed = false, onSelectModule } = props
  // Belongs on the scrolling box and not on the whole sidebar, since the hook changes the scroll
  // position of the element it is given. It keeps 24 px of room below: an entry that ends at 410
  // in a box that ends at 400 scrolls the list by 34.
  const list = useSelectedInSight<HTMLDivElement>(selectedId)
  return (
    <div className="flex min-h-0 flex-col border-r bg-sidebar px-2 py-3 text-sidebar-foreground max-sm:hidden">
      <div className="flex items-center gap-2 px-2 pb-2">
        <BrandMark variant="compact" showName name="" nameClassName="hidden" />
        <span className="grid min-w-0 leading-tight">
          <span className="truncate font-bold tracking-tight">{config.productName}</span>
          {isDetailed && <span className="truncate text-muted-foreground text-xs">{config.workspaceLabel}</span>}
        </span>
      </div>
      <div
        ref={list}
        className="min-h-0 flex-1 overflow-y-auto mask-b-from-[calc(100%-1rem)] pb-4 [scrollbar-width:none]"
      >
        {config.sidebarGroups.map((group) => (
          <div key={group.title} className="pt-2.5">
            <p className="px-2 pb-0.5 text-muted-foreground text-xs">{group.title}</p>
            {group.items.map((item) => (
              <div key={item.moduleId} className="relative">
                <ControlButton
                  aria-pressed={isCurrent(item)}
                  aria-label={opens + item.label}
                  onClick={() => onSelectModule(item.moduleId)}
                  className={cn(
                    'flex h-7.5 w-full items-center gap-2 rounded-sidebar-item px-2 text-left text-sm -outline-offset-2',
                    isCurrent(item) && 'bg-sidebar-accent font-medium text-sidebar-accent-foreground',
                  )}
                >
                  <item.icon aria-hidden className="size-icon shrink-0" />
                  <span className="truncate">{item.label}</span>
                </ControlButton>
                {isDetailed && item.badge && (
                  <span className="pointer-events-none absolute top-1/2 right-2 -translate-y-1/2 rounded-pill bg-primary/10 px-1.5 text-primary text-xs">
                    {item.badge}
                  </span>
                )}
              </div>
            ))}
          </div>
        ))}
      </div>
      <div className="flex items-center gap-2 px-2 pt-2.5">
        <span
          aria-hidden
          className="grid size-7 shrink-0 place-items-center rounded-avatar-rounded bg-primary font-semibold text-primary-foreground text-xs"
        >
          {config.demoUser.slice(0, 1)}
        </span>
        <span className="grid min-w-0 leading-tight">
          <span className="truncate text-sm">{config.demoUser}</span>
          <span className="text-muted-foreground text-xs">{config.demoRole}</span>
        </span>
      </div>
    </div>
  )
}

interface DemoPageFrameProps {
  config: DemoShellConfig
  /**
   * Gives the title, the subtitle and the word for `config.searchLabel`. The search field is drawn
   * from spans and takes no input.
   */
  module: DemoModule
  /** Below the title of whatever stands around the window. */
  heading: 'h2' | 'h3'
  children: ReactNode
}

/**
 * `heading` is renamed with a capital because JSX takes a lower-case tag for a literal element
 * name. The fragment makes the header and the screen direct children of the column in
 * `WindowFrame`, where the header keeps its height and the screen gets what is left.
 */
export const DemoPageFrame = ({ config, module, heading: Heading, children }: DemoPageFrameProps) => (
  <>
    <div className="flex h-12 shrink-0 items-center gap-3 border-b px-4">
      <SidebarSimpleIcon aria-hidden className="size-icon shrink-0" />
      <span aria-hidden className="h-4 w-px shrink-0 bg-border" />
      <Heading className="whitespace-nowrap font-semibold">{module.sidebarLabel}</Heading>
      <p className="min-w-0 flex-1 truncate text-muted-foreground text-xs">{module.subtitle}</p>
      <span className="flex h-control-default min-w-0 max-w-72 items-center gap-2 rounded-control-web border border-input/40 bg-sidebar px-2.5 text-muted-foreground text-sm max-md:hidden">
        <MagnifyingGlassIcon aria-hidden className="size-icon shrink-0" />
        <span className="truncate">{config.searchLabel(module.sidebarLabel)}</span>
      </span>
    </div>
    <DemoScreen module={module} className="p-3 sm:p-4">
      {children}
    </DemoScreen>
  </>
)
