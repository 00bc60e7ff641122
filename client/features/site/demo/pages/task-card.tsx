/*
 * Lists a module's to-dos in a card and marks the one being looked at. The selection lives with
 * the parent: a click reports the row's index through onSelectTask, and the new activeTaskIndex
 * comes back as a prop.
 */
import { ListChecksIcon } from '@phosphor-icons/react/ListChecks'
import { cn } from '#client/ui/cn.ts'
import { ControlButton } from '#client/ui/control.tsx'
import type { DemoPageProps } from '../records.ts'
import { DemoBadge, DemoCard, DemoHeaderCard } from './pieces.tsx'

/**
 * Selecting a task is all the card does, so it asks for no onAction.
 */
type DemoTaskCardProps = Omit<DemoPageProps, 'onAction'>

/**
 * The badge counts all to-dos, whichever is selected: two of them read 2 open items on a regional
 * site.
 */
export const DemoTaskCard = ({ module, demoConfig, activeTaskIndex, onSelectTask }: DemoTaskCardProps) => (
  <DemoCard className="border-warning/40">
    <DemoHeaderCard title={demoConfig.taskTitle}>
      <DemoBadge tone="warning">{demoConfig.taskCount(module.todos.length)}</DemoBadge>
    </DemoHeaderCard>
    {module.todos.map((todo, index) => {
      // A null index equals no row, so nothing is marked.
      const isActive = index === activeTaskIndex
      // Both buttons of a row select the same index, and clicking the active row reports it again.
      // The to-do's text is the key, so it must be unique within the module.
      return (
        <div
          key={todo}
          className={cn(
            'flex min-h-11 items-center gap-2 border-b px-3 py-1 transition-colors last:border-0 motion-reduce:transition-none',
            isActive && 'bg-warning/8',
          )}
        >
          <ControlButton
            aria-pressed={isActive}
            // A Chinese voice reads English as well, while an English one can't read the Chinese end of this name.
            {...(isActive && { 'aria-label': `${todo}，查看中`, lang: 'zh-CN' })}
            onClick={() => onSelectTask(index)}
            className={cn('flex min-w-0 flex-1 items-center gap-2 text-left text-sm', isActive && 'font-bold')}
          >
            <ListChecksIcon aria-hidden className="size-icon shrink-0 text-warning" />
            <span className="line-clamp-2 leading-snug">{todo}</span>
          </ControlButton>
          <ControlButton
            aria-label={demoConfig.taskAction(todo)}
            onClick={() => onSelectTask(index)}
            className={cn(
              'h-7 shrink-0 whitespace-nowrap rounded-button border border-warning/40 px-2 text-sm text-warning motion-reduce:transition-none',
              isActive && 'border-warning bg-warning text-warning-foreground',
            )}
          >
            {demoConfig.taskAction('')}
          </ControlButton>
        </div>
      )
    })}
  </DemoCard>
)
