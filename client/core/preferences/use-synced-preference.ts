import { useEffect, useEffectEvent } from 'react'
import { recordOf } from '#domain/records.ts'

/** Hears of a choice that was made elsewhere: on another screen, in another window, or in the user's profile. */
export function useSyncedPreference(
  choice: 'theme' | 'nav' | 'landing' | 'sidebar',
  follow: (detail: Record<string, unknown>) => void,
): void {
  const hear = useEffectEvent((event: Event) => follow(recordOf((event as CustomEvent<unknown>).detail)))
  useEffect(() => {
    const name = `zelm:preferences-${choice}-synced`
    const listener = (event: Event) => hear(event)
    window.addEventListener(name, listener)
    return () => window.removeEventListener(name, listener)
  }, [choice])
}
