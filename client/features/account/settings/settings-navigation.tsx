/*
 * Frames a settings page with its list of sections, as a select on narrow pages and as a column of
 * buttons on wide ones. Both are built from the same sections and report a chosen tab's id through
 * onChoose. The component keeps no state: the page passes in the current id and the content that
 * belongs to it.
 */
import type { Icon } from '@phosphor-icons/react'
import type { ReactNode } from 'react'
import { cn } from '#client/ui/cn.ts'
import { PageContainer } from '#client/ui/page-container.tsx'
import {
  Select,
  SelectContent,
  SelectGroup,
  SelectItem,
  SelectLabel,
  SelectTrigger,
  SelectValue,
} from '#client/ui/select.tsx'

/**
 * Tabs are grouped under the title, which also serves as the React key, so two sections of a page
 * mustn't share one.
 */
export interface SettingsSection {
  title: string
  /** Ids are unique across the sections of a page. */
  tabs: readonly { id: string; label: string; icon?: Icon }[]
}

interface SettingsNavigationProps {
  /**
   * Names three things: the hidden heading, the select's trigger and the navigation column.
   */
  label: string
  sections: readonly SettingsSection[]
  /**
   * The id of the tab to mark. A click doesn't move the mark by itself; that takes a new value
   * from the page.
   */
  current: string
  /**
   * Gets the bare tab id. Turning it into an address is the caller's part.
   */
  onChoose: (id: string) => void
  children: ReactNode
}

/** The frame of all settings: a column beside the content; above it where the page is narrow. */
export function SettingsNavigation({ label, sections, current, onChoose, children }: SettingsNavigationProps) {
  return (
    <PageContainer className="md:@container">
      {/* The header above says it too. */}
      <h2 className="sr-only">{label}</h2>
      <div className="grid items-start gap-x-8 gap-y-4 @min-4xl:grid-cols-[11rem_minmax(0,1fr)]">
        <div className="mouse:max-w-64 @min-4xl:hidden">
          <Select value={current} onValueChange={onChoose}>
            <SelectTrigger aria-label={label}>
              <SelectValue placeholder="选择设置项" />
            </SelectTrigger>
            <SelectContent>
              {sections.map(({ title, tabs }) => (
                <SelectGroup key={title}>
                  <SelectLabel>{title}</SelectLabel>
                  {tabs.map((tab) => (
                    <SelectItem key={tab.id} value={tab.id}>
                      <TabLabel {...tab} />
                    </SelectItem>
                  ))}
                </SelectGroup>
              ))}
            </SelectContent>
          </Select>
        </div>
        <nav aria-label={label} className="sticky top-4 hidden gap-5 @min-4xl:grid">
          {sections.map(({ title, tabs }) => (
            <div key={title} className="grid gap-0.5">
              <h2 className="px-2.5 pb-1 font-medium text-muted-foreground text-xs">{title}</h2>
              {tabs.map((tab) => (
                <button
                  key={tab.id}
                  type="button"
                  aria-current={tab.id === current ? 'page' : undefined}
                  onClick={() => onChoose(tab.id)}
                  className={cn(
                    'focus-ring rounded-button px-2.5 py-1.5 text-left text-body text-muted-foreground',
                    'hover:bg-accent hover:text-accent-foreground',
                    'aria-[current]:bg-accent aria-[current]:font-medium aria-[current]:text-accent-foreground',
                  )}
                >
                  <TabLabel {...tab} />
                </button>
              ))}
            </div>
          ))}
        </nav>
        <div className="min-w-0 max-w-3xl">{children}</div>
      </div>
    </PageContainer>
  )
}

/**
 * Shared by both lists so that a tab looks alike in each. The icon is renamed because JSX would
 * take a lower-case tag for an HTML element; a tab without one shows just its text.
 */
const TabLabel = ({ icon: TabIcon, label }: { icon?: Icon; label: string }) => (
  <span className="flex items-center gap-2">
    {TabIcon && <TabIcon aria-hidden className="size-icon shrink-0" />}
    <span className="truncate">{label}</span>
  </span>
)
