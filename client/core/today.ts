import { useSyncExternalStore } from 'react'
import { accountingDay, type Day } from '#domain/dates.ts'
import { useWorkspace } from './workspace/workspace-provider.tsx'

function subscribe(onChange: () => void): () => void {
  const timer = setInterval(onChange, 30_000)
  document.addEventListener('visibilitychange', onChange)
  return () => {
    clearInterval(timer)
    document.removeEventListener('visibilitychange', onChange)
  }
}

/** The accounting day of the present company, wherever its user is. Moves on at midnight by itself. */
export function useToday(): Day {
  const jurisdiction = useWorkspace().currentWorkspace?.jurisdiction_profile.jurisdiction
  return useSyncExternalStore(subscribe, () => accountingDay(new Date(), jurisdiction))
}
