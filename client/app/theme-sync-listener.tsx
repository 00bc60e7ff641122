import { useTheme } from 'next-themes'
import { useEffect } from 'react'

const modes: unknown[] = ['light', 'dark', 'system']

/** Takes over a theme that was chosen elsewhere: in the settings, or on another device. */
export function ThemeSyncListener() {
  const { theme, setTheme } = useTheme()
  useEffect(() => {
    const follow = (event: Event) => {
      const mode = (event as CustomEvent<{ mode?: string } | null>).detail?.mode
      if (mode && modes.includes(mode) && mode !== theme) setTheme(mode)
    }
    window.addEventListener('zelm:preferences-theme-synced', follow)
    return () => window.removeEventListener('zelm:preferences-theme-synced', follow)
  }, [theme, setTheme])
  return null
}
