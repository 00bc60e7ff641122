import { useState } from 'react'
import { useToday } from '#client/core/today.ts'

/** Until the page is opened again, or a new day begins: it may stay open for weeks. */
export function useDismissal(): [isDismissed: boolean, dismiss: () => void] {
  const today = useToday()
  const [dismissedOn, setDismissedOn] = useState<string>()
  return [dismissedOn === today, () => setDismissedOn(today)]
}
