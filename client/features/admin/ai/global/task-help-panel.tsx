/*
 * Folds the help for one kind of AI task under a bar that names the task. `TaskHelpPanel` looks
 * the texts up in `AITaskHelp` and lays three of them out through `Part`, with the tip across the
 * full width below. Whether it is open is left to `Collapsible`; the caret only follows the
 * `data-state` of the trigger, which is its `group`.
 */
import { CaretDownIcon } from '@phosphor-icons/react/CaretDown'
import type { ReactNode } from 'react'
import { Card } from '#client/ui/card.tsx'
import { Collapsible, CollapsibleContent, CollapsibleTrigger } from '#client/ui/collapsible.tsx'
import type { AITaskType } from '#domain/ai/api.ts'
import { AITaskTypeOptions } from '#domain/ai/tasks.ts'
import { labelIn } from '#domain/options.ts'
import { AITaskHelp } from './task-help.ts'

/**
 * Built once when the module loads and then called with a task to get its label.
 */
const taskLabel = labelIn(AITaskTypeOptions, '')

/**
 * `content-start` keeps title and text together at the top when a neighbour in the same grid row
 * is taller.
 */
const Part = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className="grid content-start gap-1">
    <h3 className="font-medium text-sm">{title}</h3>
    <div className="text-muted-foreground text-sm">{children}</div>
  </section>
)

export function TaskHelpPanel({ task }: { task: AITaskType }) {
  // Needs no fallback, since the record has an entry for each `AITaskType`.
  const { usage, where, recommended, tip } = AITaskHelp[task]
  return (
    <Card>
      <Collapsible>
        <CollapsibleTrigger className="focus-ring -outline-offset-2 group flex h-control w-full items-center justify-between px-table-cell-x text-left text-sm hover:bg-accent">
          {taskLabel(task)} — 使用说明与模型建议
          <CaretDownIcon
            aria-hidden
            className="size-icon text-muted-foreground transition-transform duration-micro group-data-[state=open]:rotate-180"
          />
        </CollapsibleTrigger>
        <CollapsibleContent>
          <div className="grid gap-4 border-t p-table-cell-x md:grid-cols-3">
            <Part title="功能说明">{usage}</Part>
            <Part title="用在哪里">{where}</Part>
            <Part title="推荐模型">
              <ul className="grid gap-1">
                {recommended.map(([model, reason]) => (
                  <li key={model}>
                    <code className="mr-2 break-all font-mono text-foreground text-xs">{model}</code>
                    {reason}
                  </li>
                ))}
              </ul>
            </Part>
            <p className="rounded-alert border border-warning/30 bg-warning/10 px-3 py-2 text-sm md:col-span-full">
              {tip}
            </p>
          </div>
        </CollapsibleContent>
      </Collapsible>
    </Card>
  )
}
