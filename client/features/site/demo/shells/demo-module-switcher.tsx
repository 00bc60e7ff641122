/*
 * Draws a row of toggle buttons, one for each module, and reports the id of the one pressed. It
 * keeps no state: the parent passes `activeModuleId` back in, and that alone decides which button
 * looks and reads as pressed.
 */
import { cn } from '#client/ui/cn.ts'
import { ControlButton } from '#client/ui/control.tsx'
import type { DemoModule, DemoShellConfig } from '../records.ts'

interface DemoModuleSwitcherProps {
  language: DemoShellConfig['language']
  modules: readonly DemoModule[]
  /**
   * Compared with each module's `id`. An id that is not among `modules` leaves every button
   * unpressed.
   */
  activeModuleId: string
  onSelectModule: (id: string) => void
}

export const DemoModuleSwitcher = ({ language, modules, activeModuleId, onSelectModule }: DemoModuleSwitcherProps) => (
  <fieldset
    aria-label="真实产品模块切换"
    lang="zh-CN"
    className="flex min-w-0 max-w-full gap-1 overflow-x-auto p-0.5 [scrollbar-width:none] xl:max-w-[32rem] xl:flex-wrap xl:justify-end"
  >
    {modules.map(({ id, label, icon: Drawing }) => (
      <ControlButton
        key={id}
        lang={language}
        aria-pressed={id === activeModuleId}
        onClick={() => onSelectModule(id)}
        className={cn(
          'flex h-8 shrink-0 items-center gap-1.5 whitespace-nowrap rounded-pill border border-input/60 px-2.5 text-sm',
          id === activeModuleId && 'border-primary/50 bg-primary/8 text-primary',
        )}
      >
        <Drawing aria-hidden className="size-icon" />
        {label}
      </ControlButton>
    ))}
  </fieldset>
)
