/*
 * Turns the task parameter of the address into what stands beside the conversation: the task's
 * panel, an error with a retry, or nothing. Leaving removes the parameter, and with it the panel
 * or the error.
 */
import { type ReactNode, useState } from 'react'
import { useSearchParams } from 'react-router'
import { withParameters } from '#client/core/with-parameters.ts'
import { ErrorState } from '#client/ui/error-state.tsx'
import { lazyPart } from '#client/ui/lazy-part.tsx'
import { useShownTask } from './tasks.ts'
import { type TypedTexts, TypedTextsContext } from './typed-texts.ts'

const TaxCorrectionTaskPanel = lazyPart(async () => (await import('./task-panel.tsx')).TaxCorrectionTaskPanel)

/** The task that the address names, to be drawn beside the conversation; null where it names none of this company. */
export function useTaskBeside(): ReactNode | null {
  const [parameters, setParameters] = useSearchParams()
  // Replaces the history entry, so that going back doesn't open the task just left.
  const leave = () => setParameters(withParameters({ task: null }), { replace: true })
  const { task, failure, refetch } = useShownTask(parameters.get('task'))
  // Made once and held above the panel: the key remounts the panel when another task is named,
  // while the typed texts live on in this map.
  const [typed] = useState<TypedTexts>(() => new Map())
  if (task) {
    return (
      <TypedTextsContext value={typed}>
        <TaxCorrectionTaskPanel key={task.id} task={task} onLeave={leave} />
      </TypedTextsContext>
    )
  }
  // Covers a list still loading as well as an id that the loaded list doesn't hold.
  if (!failure) return null
  return (
    <section aria-label="报税更正任务" className="min-w-0 flex-1 overflow-y-auto p-4 @5xl:border-l">
      <ErrorState title="报税更正任务读取失败" error={failure} onRetry={() => void refetch()} onBack={leave} />
    </section>
  )
}
