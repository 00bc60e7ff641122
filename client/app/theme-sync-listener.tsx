import { useTheme } from 'next-themes'
import { useEffect } from 'react'
import { phoneBridge } from '#client/core/platform/bridges.ts'

const modes: unknown[] = ['light', 'dark', 'system']

const StatusBarColors = { light: '#FAFAFA', dark: '#101114' } as const

/** The phone's own signs at the top of the screen stay readable on the page's background. */
function useStatusBarThemeSync() {
  const { resolvedTheme } = useTheme()
  useEffect(() => {
    const bar = phoneBridge()?.statusBar
    if (!bar || (resolvedTheme !== 'dark' && resolvedTheme !== 'light')) return
    bar
      .setStyle(resolvedTheme === 'dark' ? 'LIGHT' : 'DARK')
      .then(() => bar.setBackgroundColor(StatusBarColors[resolvedTheme]))
      .catch(() => undefined)
  }, [resolvedTheme])
}

/** Takes over a theme that was chosen elsewhere: in the settings, or on another device. */
export function ThemeSyncListener() {
  useStatusBarThemeSync()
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
