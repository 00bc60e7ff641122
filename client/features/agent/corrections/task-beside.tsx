import { type ReactNode, useState } from 'react'
import { ErrorState } from '#client/ui/error-state.tsx'
import { lazyPart } from '#client/ui/lazy-part.tsx'
import { useShownTask } from './tasks.ts'
import { type TypedTexts, TypedTextsContext } from './typed.ts'

const TaxCorrectionTaskPanel = lazyPart(async () => (await import('./task-panel.tsx')).TaxCorrectionTaskPanel)

interface Place {
  /** From the address. */
  taskId: string | null
  leaveTask: () => void
}

/** The task that the address names, to be drawn beside the conversation; null where it names none of this company. */
export function useTaskBeside({ taskId, leaveTask }: Place): ReactNode | null {
  const { task, failure, refetch } = useShownTask(taskId)
  const [typed] = useState<TypedTexts>(() => new Map())
  if (task) {
    return (
      <TypedTextsContext value={typed}>
        <TaxCorrectionTaskPanel key={task.id} task={task} onLeave={leaveTask} />
      </TypedTextsContext>
    )
  }
  if (!failure) return null
  return (
    <section aria-label="报税更正任务" className="min-w-0 flex-1 overflow-y-auto p-4 @5xl:border-l">
      <ErrorState title="报税更正任务读取失败" error={failure} onRetry={() => void refetch()} onBack={leaveTask} />
    </section>
  )
}
