/*
 * Lays out the grouped settings next to the content of the chosen one. Both a select and a column
 * of buttons are rendered from the same groups, and the width of the container decides which of
 * them is visible. Either way the choice reaches the caller as a whole setting through onChoose;
 * this component keeps no state and doesn't navigate, so the mark moves only when the caller
 * passes another current setting.
 */
import { ArrowUpRightIcon } from '@phosphor-icons/react/ArrowUpRight'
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
import type { Setting, SettingsGroup } from './sections.ts'

interface SettingsNavigationProps {
  groups: readonly SettingsGroup[]
  /**
   * Must be the same object as in the groups, not a copy: the column marks it by identity, while
   * the select goes by its id.
   */
  current: Setting
  onChoose: (setting: Setting) => void
  children: ReactNode
}

/**
 * Names the hidden heading, the select and the column for screen readers.
 */
const name = '设置'

/** A column beside the content; above it where the page is narrow. */
export function SettingsNavigation({ groups, current, onChoose, children }: SettingsNavigationProps) {
  // The select hands back only an id, so the setting is looked up again among the groups on offer.
  // An id that isn't there is ignored.
  const choose = (id: string) => {
    const chosen = groups.flatMap(({ settings }) => settings).find((setting) => setting.id === id)
    if (chosen) onChoose(chosen)
  }
  return (
    <PageContainer className="md:@container">
      {/* The header above says it too. */}
      <h2 className="sr-only">{name}</h2>
      <div className="grid items-start gap-x-8 gap-y-4 @min-4xl:grid-cols-[11rem_minmax(0,1fr)]">
        <div className="mouse:max-w-64 @min-4xl:hidden">
          <Select value={current.id} onValueChange={choose}>
            <SelectTrigger aria-label={name}>
              <SelectValue placeholder="选择设置项" />
            </SelectTrigger>
            <SelectContent>
              {groups.map(({ title, settings }) => (
                <SelectGroup key={title}>
                  <SelectLabel>{title}</SelectLabel>
                  {settings.map((setting) => (
                    <SelectItem key={setting.id} value={setting.id}>
                      <SettingLabel {...setting} />
                    </SelectItem>
                  ))}
                </SelectGroup>
              ))}
            </SelectContent>
          </Select>
        </div>
        <nav
          aria-label={name}
          className="sticky top-4 -m-1 hidden max-h-[calc(100dvh-7.5rem)] gap-5 overflow-y-auto p-1 @min-4xl:grid"
        >
          {groups.map(({ title, settings }) => (
            <div key={title} className="grid gap-0.5">
              <h2 className="px-2.5 pb-1 font-medium text-muted-foreground text-xs">{title}</h2>
              {settings.map((setting) => (
                <button
                  key={setting.id}
                  type="button"
                  aria-current={setting === current ? 'page' : undefined}
                  onClick={() => onChoose(setting)}
                  className={cn(
                    'focus-ring rounded-button px-2.5 py-1.5 text-left text-body text-muted-foreground',
                    'hover:bg-accent hover:text-accent-foreground',
                    'aria-[current]:bg-accent aria-[current]:font-medium aria-[current]:text-accent-foreground',
                  )}
                >
                  <SettingLabel {...setting} />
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
 * An entry without a panel gets an arrow, since choosing it leads out of the settings. The icon is
 * renamed with a capital because JSX would take a lowercase name for an HTML element.
 */
const SettingLabel = ({ icon: SettingIcon, label, Panel }: Setting) => (
  <span className="flex items-center gap-2">
    <SettingIcon aria-hidden className="size-icon shrink-0" />
    <span className="truncate">{label}</span>
    {!Panel && <ArrowUpRightIcon aria-hidden className="ml-auto size-3.5 shrink-0" />}
  </span>
)
