/*
 * Keeps each display preference in local storage, shows it on the page and carries it to and from
 * the user's profile. `preference` builds one object for each key: `set` stores, shows and sends a
 * user's choice, while `take` stores and shows a profile's value without sending it.
 * `applyLocalPreferences` shows what is stored, and `syncPreferencesFromServer` then pulls the
 * profile once for each session. The module's variables `meanwhile`, `isTaking` and `pull` settle
 * what happens when choices, reads and changes of session overlap.
 */
import { useTheme } from 'next-themes'
import { useSyncExternalStore } from 'react'
import { applyAccentColor, applyFontSize, applyThemeClass, watchThemeClassForAccent } from '#client/ui/appearance.ts'
import { failureFrom } from '#domain/failures.ts'
import {
  ACCENT_COLORS,
  type AccentId,
  FONT_SIZE_OPTIONS,
  type FontSize,
  type Language,
  Languages,
  type NavCustomization,
  normalizeLandingPage,
  normalizeNavCustomization,
  type ThemeMode,
  ThemeModes,
  type UserPreferences,
} from '#domain/preferences.ts'
import { isAlwaysLight } from '../page-paths.ts'
import { getTokens, sessionNumber, userOfToken } from '../request/tokens.ts'
import { readStored, removeStored, StorageKeys, writeStored } from '../storage.ts'
import { pushPreference, readPreferences } from './save.ts'
import { adoptScriptVariant } from './script-variant.tsx'

const fire = (event: string, detail: Record<string, unknown>): void => {
  window.dispatchEvent(new CustomEvent(event, { detail }))
}

const oneOf =
  <T extends string>(known: readonly T[]) =>
  (value: unknown): T | undefined =>
    known.find((one) => one === value)

/** Choices made while the profile is being read; they win over it and are sent afterwards. */
let meanwhile: Map<string, () => void> | undefined
/**
 * True only while `pullPreferences` hands out values in one go, without an await. With an await in
 * between, a real choice made at that moment would be dropped.
 */
let isTaking = false

function push<Key extends keyof UserPreferences>(key: Key, value: UserPreferences[Key], name: string): void {
  // What listeners do in answer to a pulled value is no choice of the user.
  if (isTaking) return
  const send = () => pushPreference(key, value, name)
  // Kept by key, so of two choices for the same preference during one read only the later is sent.
  if (meanwhile) meanwhile.set(key, send)
  else send()
}

/**
 * One set serves all preferences, so any change calls each follower. `useSyncExternalStore`
 * compares the values and redraws only where its own has changed.
 */
const followers = new Set<() => void>()
const follow = (onChange: () => void) => {
  followers.add(onChange)
  return () => followers.delete(onChange)
}

interface Definition<Key extends keyof UserPreferences, T> {
  /** Name in the user's profile. */
  key: Key
  /** Name in local storage. */
  stored: string
  /** Name in warnings. */
  name: string
  /** A value from storage or profile; undefined for what is none. */
  check: (value: unknown) => T | undefined
  /**
   * Must undo what `format` does: the sidebar's `true` is stored as the text `true` and has to
   * come back as a boolean before `check` sees it.
   */
  parse?: (text: string) => unknown
  format?: (value: T) => string
  show: (value: T) => void
}

function preference<Key extends keyof UserPreferences, T extends UserPreferences[Key]>({
  key,
  stored,
  name,
  check,
  show,
  parse = (text) => text,
  format = String,
}: Definition<Key, T>) {
  const keep = (value: T) => {
    // Stored first, because followers answer by calling the getters, which read storage again.
    writeStored(stored, format(value))
    show(value)
    for (const onChange of followers) onChange()
  }
  return {
    key,
    get(): T | undefined {
      const text = readStored(stored)
      // A missing entry doesn't go through `parse`, which would turn it into `false` for the
      // sidebar and hide that nothing was chosen.
      return text === null ? undefined : check(parse(text))
    },
    set(value: T): void {
      keep(value)
      push(key, value, name)
    },
    // Undefined is also what a profile without this key gives, so the device's own value then
    // stays.
    take(value: unknown): void {
      const known = check(value)
      if (known !== undefined) keep(known)
    },
  }
}

const theme = preference({
  key: 'theme_mode',
  stored: StorageKeys.THEME_MODE,
  name: 'theme',
  check: oneOf(ThemeModes),
  show: (mode) => fire('zelm:preferences-theme-synced', { mode }),
})

const language = preference({
  key: 'language',
  stored: StorageKeys.LANGUAGE,
  name: 'language',
  check: oneOf(Languages),
  // `setLanguage` fires its own event, so a language taken from the profile is stored and told to
  // the followers, but fires none.
  show: () => undefined,
})

const navigation = preference({
  key: 'nav_customization',
  stored: StorageKeys.NAV_CUSTOMIZATION,
  name: 'nav customization',
  check: normalizeNavCustomization,
  parse: parseJson,
  format: JSON.stringify,
  show: (customization) => fire('zelm:preferences-nav-synced', { customization }),
})

const landingPage = preference({
  key: 'default_landing_page',
  stored: StorageKeys.DEFAULT_LANDING_PAGE,
  name: 'default landing page',
  // An empty path counts as no choice, and the getter then falls back to `/dashboard`.
  check: (path) => (typeof path === 'string' && path ? normalizeLandingPage(path) : undefined),
  show: (path) => fire('zelm:preferences-landing-synced', { path }),
})

const sidebar = preference({
  key: 'sidebar_collapsed',
  stored: StorageKeys.SIDEBAR_COLLAPSED,
  name: 'sidebar state',
  // From the profile only a real boolean counts; the text `true` is refused there, though storage
  // uses it.
  check: (value) => (typeof value === 'boolean' ? value : undefined),
  parse: (text) => text === 'true',
  show: (collapsed) => fire('zelm:preferences-sidebar-synced', { collapsed }),
})

const accent = preference({
  key: 'accent_color',
  stored: StorageKeys.ACCENT_COLOR,
  name: 'accent color',
  check: oneOf<AccentId>(['default', ...ACCENT_COLORS.map(({ id }) => id)]),
  show: applyAccentColor,
})

const fontSize = preference({
  key: 'font_size',
  stored: StorageKeys.FONT_SIZE,
  name: 'font size',
  check: oneOf(FONT_SIZE_OPTIONS.map(({ id }) => id)),
  show: applyFontSize,
})

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}

export const getThemeMode = (): ThemeMode => theme.get() ?? 'system'
export const getLanguage = (): Language => language.get() ?? 'zh-CN'
export const getAccentColor = (): AccentId => accent.get() ?? 'default'
export const getFontSize = (): FontSize => fontSize.get() ?? 'standard'
export const getNavCustomization = (): NavCustomization | undefined => navigation.get()
export const getDefaultLandingPage = (): string => landingPage.get() ?? '/dashboard'
export const getSidebarCollapsed = (): boolean => sidebar.get() ?? false

/** The present choice, also when another window or the user's profile changes it. */
export const useAccentColor = (): AccentId => useSyncExternalStore(follow, getAccentColor)
export const useFontSize = (): FontSize => useSyncExternalStore(follow, getFontSize)

export const setThemeMode = theme.set
export const setAccentColor = accent.set
export const setFontSize = fontSize.set
export const setSidebarCollapsed = sidebar.set
export const setDefaultLandingPage = (path: string): void => landingPage.set(normalizeLandingPage(path))

export function setLanguage(lang: Language): void {
  language.set(lang)
  fire('language-change', { lang })
}

/**
 * Undefined brings back the standard menu. The stored entry is removed, but the profile gets two
 * empty lists, since JSON would leave an undefined value out of the request.
 */
export function setNavCustomization(customization: NavCustomization | undefined): void {
  if (customization) {
    navigation.set(customization)
    return
  }
  removeStored(StorageKeys.NAV_CUSTOMIZATION)
  fire('zelm:preferences-nav-synced', { customization: undefined })
  push('nav_customization', { hidden: [], order: [] }, 'nav customization')
}

export function useThemePreference() {
  const { theme: current, resolvedTheme, setTheme } = useTheme()
  return {
    themeMode: oneOf(ThemeModes)(current) ?? getThemeMode(),
    resolvedTheme,
    setThemePreference: (mode: ThemeMode): void => {
      // next-themes keeps the mode in local storage itself, so `theme.set` isn't used here: no
      // theme event is fired, and `push` tells the profile.
      setTheme(mode)
      push('theme_mode', mode, 'theme')
    },
  }
}

/** Runs at start-up, before anything is drawn. */
export function applyLocalPreferences(): void {
  // What is no theme would stand as a class on the page, and neither the light nor the dark colours would hold.
  if (theme.get() === undefined) removeStored(StorageKeys.THEME_MODE)
  // Read after the check above, so an unusable value under the present key makes room for a good
  // one under the old key: `medium` there and `dark` here end as `dark`.
  const old = readStored('theme')
  if (!readStored(StorageKeys.THEME_MODE) && old && oneOf(ThemeModes)(old)) {
    writeStored(StorageKeys.THEME_MODE, old)
    removeStored('theme')
    console.info('[Preferences] Moved the theme to its present key:', old)
  }
  // Only the class is forced to light on such pages; the stored mode stays as it was chosen.
  applyThemeClass(isAlwaysLight(location) ? 'light' : getThemeMode())
  applyAccentColor(getAccentColor())
  applyFontSize(getFontSize())
  watchThemeClassForAccent()
  // This runs again with each sync. Adding the same named function twice registers it once, which
  // a function written in place here wouldn't achieve.
  window.addEventListener('storage', followOtherWindows)
}

/** The theme's provider follows by itself, and each window keeps its own sidebar. */
function followOtherWindows({ key }: StorageEvent): void {
  if (key === StorageKeys.ACCENT_COLOR) applyAccentColor(getAccentColor())
  if (key === StorageKeys.FONT_SIZE) applyFontSize(getFontSize())
  if (key === StorageKeys.NAV_CUSTOMIZATION)
    fire('zelm:preferences-nav-synced', { customization: getNavCustomization() })
  // Clearing the whole storage sends a null key, which matches no line above, but the followers
  // still read their values anew.
  for (const onChange of followers) onChange()
}

function migrateMiniProgramTheme(): void {
  // The old entry is left alone while the present key holds something. Otherwise it is removed
  // even if it names no known theme.
  const old = readStored('theme_mode')
  if (!old || readStored(StorageKeys.THEME_MODE)) return
  const mode = oneOf(ThemeModes)(old)
  if (mode) {
    setThemeMode(mode)
    console.info('[Preferences] Migrated theme from mini-program:', mode)
  }
  removeStored('theme_mode')
}

let pull: { session: number; end: Promise<void> } | undefined

/** Applies what this device knows, then once for each session what the user's profile says. */
export function syncPreferencesFromServer(): Promise<void> {
  // Goes first, so that a moved theme is already stored when the next line applies it.
  migrateMiniProgramTheme()
  applyLocalPreferences()
  const user = userOfToken(getTokens().access)
  if (!user) return Promise.resolve()
  const session = sessionNumber()
  // Callers of the same session share one promise, whether the read is still running or done. A
  // new session starts its own.
  if (pull?.session !== session) pull = { session, end: pullPreferences(user, session) }
  return pull.end
}

const OWNER_KEY = 'zelm_preferences_user'

/** Theme and size may suit the next person too, but not the menu entries that the last one hid. */
function clearForNextUser(user: string): void {
  const owner = readStored(OWNER_KEY)
  writeStored(OWNER_KEY, user)
  // With no owner noted, the stored choices are a visitor's, and the first user to sign in keeps
  // them.
  if (!owner || owner === user) return
  // Removed directly instead of through `set`, which would write into the next user's profile. The
  // events come after, so that listeners read the emptied storage.
  removeStored(StorageKeys.NAV_CUSTOMIZATION)
  removeStored(StorageKeys.DEFAULT_LANDING_PAGE)
  removeStored(StorageKeys.SIDEBAR_COLLAPSED)
  fire('zelm:preferences-nav-synced', { customization: undefined })
  fire('zelm:preferences-landing-synced', { path: getDefaultLandingPage() })
  fire('zelm:preferences-sidebar-synced', { collapsed: false })
}

async function pullPreferences(user: string, session: number): Promise<void> {
  clearForNextUser(user)
  // Held in a variable of its own as well, because a pull for a later session replaces `meanwhile`
  // while this one still waits.
  const chosen = new Map<string, () => void>()
  meanwhile = chosen
  try {
    const { preferences: kept } = await readPreferences()
    // Someone else may have signed in during the read, and this answer belongs to the person
    // before.
    if (sessionNumber() !== session) return
    isTaking = true
    for (const one of [theme, language, navigation, landingPage, sidebar, accent, fontSize]) {
      if (!chosen.has(one.key)) one.take(kept[one.key])
    }
    adoptScriptVariant(kept.script_variant)
    console.info('[Preferences] Synced from backend:', kept)
  } catch (error) {
    // Forgets the failed pull, so the next sync of this session tries again instead of getting the
    // finished promise.
    if (pull?.session === session) pull = undefined
    if (!failureFrom(error).skipRetry) console.warn('[Preferences] Failed to sync from backend:', error)
  } finally {
    isTaking = false
    if (meanwhile === chosen) meanwhile = undefined
    // Reached after a failed read too, so choices made meanwhile still go out. After a change of
    // session they are dropped, as they would land in another person's profile.
    if (sessionNumber() === session) for (const send of chosen.values()) send()
  }
}
