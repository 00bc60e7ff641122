import { ACCENT_COLORS, type AccentId, FONT_SIZE_OPTIONS, type FontSize, type ThemeMode } from '#domain/preferences.ts'

const root = (): HTMLElement => document.documentElement

export function applyThemeClass(mode: ThemeMode): void {
  const isDark = mode === 'system' ? matchMedia('(prefers-color-scheme: dark)').matches : mode === 'dark'
  root().classList.remove('light', 'dark')
  root().classList.add(isDark ? 'dark' : 'light')
}

const colourVariables = ['--primary', '--ring', '--sidebar-primary', '--sidebar-ring']
const wordsVariable = '--primary-foreground'
const buttonVariable = '--mobile-button-primary-bg'
const pressedVariable = '--mobile-button-primary-pressed-bg'

let chosenAccent: AccentId = 'default'

const white = '0 0% 100%'
const black = '222 50% 4%'

/** White can't be read well on the two lightest. The dark theme has dark words on all of them. */
export const wordsOnAccent = (id: AccentId): string => (id === 'green' || id === 'orange' ? black : white)

/** Replaces the built-in primary colour, in the shade that fits the present theme. */
export function applyAccentColor(id: AccentId): void {
  chosenAccent = id
  const { style, classList } = root()
  const accent = ACCENT_COLORS.find((row) => row.id === id)
  if (!accent) {
    for (const name of [...colourVariables, wordsVariable, buttonVariable, pressedVariable]) style.removeProperty(name)
    return
  }
  const isDark = classList.contains('dark')
  const shade = isDark ? accent.dark : accent.light
  if (isDark) style.removeProperty(wordsVariable)
  else style.setProperty(wordsVariable, wordsOnAccent(id))
  for (const name of colourVariables) style.setProperty(name, shade)
  style.setProperty(buttonVariable, accent.mobileBg)
  style.setProperty(pressedVariable, accent.mobilePressedBg)
}

let watcher: MutationObserver | undefined

/** From now on the accent changes its shade together with the theme. */
export function watchThemeClassForAccent(): void {
  if (watcher) return
  watcher = new MutationObserver(() => applyAccentColor(chosenAccent))
  watcher.observe(root(), { attributes: true, attributeFilter: ['class'] })
}

export function applyFontSize(size: FontSize): void {
  const pixels = FONT_SIZE_OPTIONS.find(({ id }) => id === size)?.rootPx ?? 16
  if (pixels === 16) root().style.removeProperty('font-size')
  else root().style.fontSize = `${pixels}px`
}
