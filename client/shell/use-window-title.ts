import { useEffect } from 'react'
import { SiteBranding } from './site-branding.ts'

/** Names the window, from what tells it apart soonest to what all have in common. */
export function useWindowTitle(...parts: readonly (string | undefined)[]): void {
  const title = parts.filter(Boolean).join(' - ')
  useEffect(() => {
    document.title = title
    return () => {
      document.title = SiteBranding.main.name
    }
  }, [title])
}
