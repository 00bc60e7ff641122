/*
 * Lets a visitor try the product in three imitated forms, web, desktop and mobile, with one switch
 * for the form and another for the module. The state lives here, above the shells, so the chosen
 * module survives a change of platform. Shells and switches only report back: `selectModule` and
 * `act` change the state, and the module found for the id flows down again. Web and desktop share
 * one shell, told apart by `platform`, and mobile has its own.
 */
import type { Icon } from '@phosphor-icons/react'
import { DesktopIcon } from '@phosphor-icons/react/Desktop'
import { DeviceMobileIcon } from '@phosphor-icons/react/DeviceMobile'
import { GlobeSimpleIcon } from '@phosphor-icons/react/GlobeSimple'
import { useState } from 'react'
import { cn } from '#client/ui/cn.ts'
import { ControlButton } from '#client/ui/control.tsx'
import { Reveal } from '../../motion/reveal.tsx'
import { type DemoAction, type DemoShellConfig, type DemoSiteKey, findDemoModule } from '../records.ts'
import { DemoModuleSwitcher } from './demo-module-switcher.tsx'
import { ProductExperienceMobileShell } from './product-experience-mobile-shell.tsx'
import { ProductExperienceShell } from './product-experience-shell.tsx'

type Platform = 'web' | 'desktop' | 'mobile'

/**
 * The order here is the order of the buttons. The description is hidden from screen readers and,
 * on narrow screens, from sight, so the label has to be enough by itself.
 */
export const DemoPlatforms: readonly { id: Platform; label: string; description: string; icon: Icon }[] = [
  { id: 'web', label: 'Web app', description: 'Browser workspace', icon: GlobeSimpleIcon },
  { id: 'desktop', label: 'Desktop', description: 'macOS / Windows', icon: DesktopIcon },
  { id: 'mobile', label: 'Mobile', description: 'iOS / Android', icon: DeviceMobileIcon },
]

/**
 * Holds no choice of its own; `chosen` comes from the parent. The group is named in Chinese and
 * its buttons are English, hence the two `lang` marks.
 */
const PlatformSwitch = ({ chosen, onChoose }: { chosen: Platform; onChoose: (platform: Platform) => void }) => (
  <fieldset
    aria-label="产品平台切换"
    lang="zh-CN"
    className="flex min-w-0 max-w-full shrink-0 overflow-x-auto rounded-tabs-list bg-muted p-tabs-list-inset"
  >
    {DemoPlatforms.map(({ id, label, description, icon: Drawing }) => (
      <ControlButton
        key={id}
        lang="en"
        aria-pressed={id === chosen}
        onClick={() => onChoose(id)}
        className={cn(
          'flex h-7 items-center gap-1.5 whitespace-nowrap rounded-tabs-trigger px-2 text-muted-foreground text-sm',
          id === chosen && 'bg-background text-foreground shadow-sm',
        )}
      >
        <Drawing aria-hidden className="size-icon" />
        {label}
        <span aria-hidden className="text-muted-foreground text-xs max-sm:hidden">
          {description}
        </span>
      </ControlButton>
    ))}
  </fieldset>
)

interface ProductExperienceDemoProps {
  siteKey: DemoSiteKey
  config: DemoShellConfig
}

/** The product to try without an account: nothing here asks the service, or leaves the demo. */
export function ProductExperienceDemo({ siteKey, config }: ProductExperienceDemoProps) {
  const [platform, choosePlatform] = useState<Platform>('web')
  // Starts with the first module, or with an empty id when the config lists none.
  const [selectedModuleId, setModuleId] = useState(config.modules[0]?.id ?? '')
  const [activeTaskIndex, selectTask] = useState<number | null>(null)
  const module = findDemoModule(selectedModuleId, config.modules)
  // Clears the task together with the module, since the index counts within one module's tasks and
  // would mean another task on the next.
  const selectModule = (id: string) => {
    setModuleId(id)
    selectTask(null)
  }
  // An action with a target opens that module; one without stays on the page and only drops the
  // chosen task.
  const act = ({ targetId }: DemoAction) => (targetId ? selectModule(targetId) : selectTask(null))
  // What both shells take. The task props are left out because only the web and desktop shell gets
  // them; a chosen task therefore outlasts a visit to mobile, unless a module is selected or an
  // action is taken there.
  const shared = { module, config, onSelectModule: selectModule, onAction: act }
  // The `key` on the frame makes React build a new element for each platform. Without it the same
  // element would stay, and the `starting:` styles, which apply when an element first appears,
  // would not play again. It also means that anything a shell keeps in its own state is lost on a
  // switch.
  return (
    <Reveal y={48} duration={0.7} data-demo-site={siteKey} className="grid grid-cols-1 gap-3">
      <div className="flex flex-col items-center justify-between gap-3 xl:flex-row">
        <PlatformSwitch chosen={platform} onChoose={choosePlatform} />
        <DemoModuleSwitcher
          language={config.language}
          modules={config.switcherModuleIds.map((id) => findDemoModule(id, config.modules))}
          activeModuleId={selectedModuleId}
          onSelectModule={selectModule}
        />
      </div>
      <div
        key={platform}
        className="h-[34rem] transition-[opacity,translate] duration-200 starting:opacity-0 motion-safe:starting:translate-y-3"
      >
        {platform === 'mobile' ? (
          <ProductExperienceMobileShell {...shared} />
        ) : (
          <ProductExperienceShell
            platform={platform}
            activeTaskIndex={activeTaskIndex}
            onSelectTask={selectTask}
            {...shared}
          />
        )}
      </div>
    </Reveal>
  )
}
