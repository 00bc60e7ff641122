/*
 * Plays a tour through the product's pages inside an imitated window, and hands control to the
 * visitor at the first choice of a page or action. One module id drives the whole picture: the
 * address field, the sidebar, the tabs and the page are all drawn from the module found for it. A
 * timer moves that id along until `selectModule` stops it for good. The chosen task belongs to the
 * page on show, so it is cleared whenever the id is set.
 */
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { XIcon } from '@phosphor-icons/react/X'
import { useEffect, useRef, useState } from 'react'
import { cn } from '#client/ui/cn.ts'
import { ControlButton } from '#client/ui/control.tsx'
import { DemoPageLayout } from '../pages/demo-page-layout.tsx'
import { type DemoAction, type DemoModule, type DemoShellConfig, findDemoModule } from '../records.ts'
import { useSelectedInSight } from './use-selected-in-sight.ts'
import { AddressField, DemoPageFrame, DemoSidebar, WindowFrame } from './window-frame.tsx'

/**
 * The pause before each step, the first one included, since `setInterval` does not fire at once.
 */
const stepMilliseconds = 4200

/**
 * Steps through the modules with `showInTopNav` and wraps at the end: with three of them, place 2
 * gives (2 + 1) % 3 = 0, the first. An id outside the tour has place -1 and so also leads to the
 * first. With an empty tour the remainder is `NaN`, the lookup finds nothing, and the id stays as
 * it was.
 */
const nextInTour = (id: string, modules: readonly DemoModule[]): string => {
  const tour = modules.filter(({ showInTopNav }) => showInTopNav)
  const place = tour.findIndex((module) => module.id === id)
  return tour[(place + 1) % tour.length]?.id ?? id
}

interface DemoTabsProps {
  config: DemoShellConfig
  selected: DemoModule
  onSelectModule: (id: string) => void
}

/**
 * Shows the modules of the tour, plus the selected one when it was opened from elsewhere, so the
 * current page has a tab as long as it is open. Selection is compared by object, not by id, so
 * `selected` has to be the very object held in `config.modules`; a copy would match no tab. The
 * cross and the plus are drawings and do nothing when pressed.
 */
function DemoTabs({ config, selected, onSelectModule }: DemoTabsProps) {
  const strip = useSelectedInSight<HTMLFieldSetElement>(selected.id)
  return (
    <fieldset
      ref={strip}
      aria-label="首页工作台模块切换"
      lang="zh-CN"
      className="flex h-10 min-w-0 shrink-0 items-end gap-0.5 overflow-x-auto border-b bg-sidebar px-2 [scrollbar-width:none]"
    >
      {config.modules
        .filter((module) => module.showInTopNav || module === selected)
        .map((module) => {
          const isSelected = module === selected
          return (
            <ControlButton
              key={module.id}
              lang={config.language}
              aria-pressed={isSelected}
              onClick={() => onSelectModule(module.id)}
              className={cn(
                'flex h-9 shrink-0 items-center gap-1.5 whitespace-nowrap rounded-t-control-web border border-transparent border-b-0 px-2.5 text-muted-foreground text-sm -outline-offset-2 motion-reduce:transition-none',
                isSelected && 'border-border bg-background text-foreground',
              )}
            >
              <module.icon aria-hidden className="size-icon" />
              {module.label}
              {isSelected && <XIcon aria-hidden className="size-3 text-muted-foreground" />}
            </ControlButton>
          )
        })}
      <PlusIcon aria-hidden className="mx-2 mb-2.5 size-icon shrink-0 text-muted-foreground" />
    </fieldset>
  )
}

interface HeroAppPreviewProps {
  reduceMotion: boolean
  config: DemoShellConfig
}

/** Shows one page of the product after the other, until the visitor takes over. */
export function HeroAppPreview({ reduceMotion, config }: HeroAppPreviewProps) {
  const frame = useRef<HTMLDivElement>(null)
  const [selectedModuleId, setModuleId] = useState(config.modules[0]?.id ?? '')
  const [activeTaskIndex, selectTask] = useState<number | null>(null)
  const [interacted, setInteracted] = useState(false)
  const module = findDemoModule(selectedModuleId, config.modules)

  // Once `interacted` is true the cleanup clears the timer and the effect returns early; nothing
  // sets it back to false, so the tour does not resume.
  useEffect(() => {
    if (reduceMotion || interacted) return
    const timer = setInterval(() => {
      // A step takes the page's buttons away, and with them the place of whoever goes by the keyboard.
      if (frame.current?.querySelector(':focus-visible')) return
      // The updater form reads the latest id. The timer outlives many steps, and a
      // `selectedModuleId` captured when it was set would lead to the same next page each time.
      setModuleId((id) => nextInTour(id, config.modules))
      selectTask(null)
    }, stepMilliseconds)
    return () => clearInterval(timer)
  }, [reduceMotion, interacted, config])

  const selectModule = (id: string) => {
    setInteracted(true)
    setModuleId(id)
    selectTask(null)
  }
  // An action without a target stays on the current page, but still goes through `selectModule`,
  // so it ends the tour and clears the task.
  const act = ({ targetId }: DemoAction) => selectModule(targetId ?? selectedModuleId)
  // Undefined without a chosen task, which empties the live region below. The region itself stays
  // mounted, so that a screen reader notices when a task appears in it.
  const activeTodo = activeTaskIndex === null ? undefined : module.todos[activeTaskIndex]
  return (
    <div ref={frame}>
      <WindowFrame
        config={config}
        className="h-[31rem]"
        titleBar={<AddressField config={config} module={module} />}
        sidebar={
          <DemoSidebar
            config={config}
            isDetailed
            selectedId={module.id}
            isCurrent={({ label }) => label === module.sidebarLabel}
            opens={config.language === 'en' ? 'Open product page: ' : '打开页面：'}
            onSelectModule={selectModule}
          />
        }
      >
        <DemoTabs config={config} selected={module} onSelectModule={selectModule} />
        <DemoPageFrame config={config} module={module} heading="h2">
          <DemoPageLayout
            module={module}
            demoConfig={config}
            activeTaskIndex={activeTaskIndex}
            onSelectTask={selectTask}
            onAction={act}
          />
        </DemoPageFrame>
        <p aria-live="polite" lang="zh-CN" className="sr-only">
          {activeTodo && (
            <>
              当前处理：<span lang={config.language}>{activeTodo}</span>
            </>
          )}
        </p>
      </WindowFrame>
    </div>
  )
}
