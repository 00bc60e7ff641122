import { useSyncExternalStore } from 'react'
import { accountingDay, type Day } from '#domain/dates.ts'

function subscribe(onChange: () => void): () => void {
  const timer = setInterval(onChange, 30_000)
  document.addEventListener('visibilitychange', onChange)
  return () => {
    clearInterval(timer)
    document.removeEventListener('visibilitychange', onChange)
  }
}

const today = (): Day => accountingDay(new Date())

/** The accounting day, which is the same for everybody wherever they are. Moves on at midnight by itself. */
export const useToday = (): Day => useSyncExternalStore(subscribe, today)
