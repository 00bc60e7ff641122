import { useTheme } from 'next-themes'
import { useEffect } from 'react'
import { phoneBridge } from '#client/core/platform/bridges.ts'
import { useSyncedPreference } from '#client/core/preferences/index.ts'
import { ThemeModes } from '#domain/preferences.ts'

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
  useSyncedPreference('theme', (detail) => {
    const mode = ThemeModes.find((known) => known === detail.mode)
    if (mode && mode !== theme) setTheme(mode)
  })
  return null
}
