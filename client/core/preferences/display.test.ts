/*
 * Follows the display preferences through local storage, the page's root element, other windows
 * and the user's profile. A fake service records the requests, so the tests can tell what was
 * read, what was written and in which order. Storage and tokens are emptied before each test; a
 * test that needs a signed-in user saves a token first.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { clearTokens, saveTokens } from '../request/tokens.ts'
import { accessToken, json, type SentRequest, serve } from '../testing/service.ts'
import {
  applyLocalPreferences,
  getAccentColor,
  getDefaultLandingPage,
  getFontSize,
  getNavCustomization,
  getSidebarCollapsed,
  getThemeMode,
  setAccentColor,
  setFontSize,
  setNavCustomization,
  setSidebarCollapsed,
  setThemeMode,
  syncPreferencesFromServer,
} from './display.ts'
import { readPreferences, savePreference } from './save.ts'
import { loadScriptConverter } from './script-variant.tsx'

const root = document.documentElement
const PREFERENCES = '/api/auth/profile/preferences'
const written = (sent: SentRequest[]) => sent.filter(({ method }) => method === 'PUT').map(({ body }) => body)
/**
 * Gives a request that shouldn't happen the time to show up before its absence is checked.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve, 20))

beforeEach(() => {
  vi.stubGlobal('matchMedia', () => ({ matches: false }))
  localStorage.clear()
  clearTokens()
})

test('unknown stored values read as the defaults', () => {
  // `medium` is no theme, accent or size, and it isn't JSON either, so the menu's entry must come
  // out as undefined instead of throwing.
  for (const key of ['theme_mode', 'accent_color', 'font_size', 'nav_customization', 'default_landing_page'])
    localStorage.setItem(`zelm_${key}`, 'medium')
  expect([getThemeMode(), getAccentColor(), getFontSize(), getNavCustomization(), getDefaultLandingPage()]).toEqual([
    'system',
    'default',
    'standard',
    undefined,
    '/dashboard',
  ])
})

test('an accent follows the theme, and the sizes act on the root', async () => {
  applyLocalPreferences()
  // Set after `applyLocalPreferences`, which puts a theme class of its own on the root.
  root.className = 'dark'
  setAccentColor('teal')
  expect(root.style.getPropertyValue('--primary')).toBe('185 60% 50%')
  // Only the class changes here. The watcher that `applyLocalPreferences` started has to notice it
  // and bring the lighter theme's shade, which happens a little later.
  root.className = 'light'
  await vi.waitFor(() => expect(root.style.getPropertyValue('--primary')).toBe('185 70% 32%'), 20_000)
  setFontSize('small')
  expect(root.style.fontSize).toBe('14px')
  setFontSize('standard')
  setAccentColor('default')
  // The standard size and the default accent take their inline styles away rather than writing
  // values of their own.
  expect(root.getAttribute('style')).toBeFalsy()
})

test('a choice made in another window shows in this one too', () => {
  applyLocalPreferences()
  const menus: unknown[] = []
  window.addEventListener('zelm:preferences-nav-synced', (event) => menus.push((event as CustomEvent).detail))
  const hidden = { hidden: ['tax'], order: [] }
  for (const [key, value] of [
    ['zelm_accent_color', 'rose'],
    ['zelm_font_size', 'large'],
    ['zelm_nav_customization', JSON.stringify(hidden)],
  ] as const) {
    localStorage.setItem(key, value)
    // Browsers send `storage` only to the windows that didn't make the change, so the test sends
    // it by hand.
    window.dispatchEvent(new StorageEvent('storage', { key }))
  }
  expect(root.style.getPropertyValue('--primary')).toBe('340 65% 48%')
  expect(root.style.fontSize).toBe('18px')
  // One entry, though three keys changed: only the menu's key fires the menu event.
  expect(menus).toEqual([{ customization: hidden }])
})

test('a visitor’s choices stay on the device; a user’s go to the profile in their order', async () => {
  const sent = serve({ [`PUT ${PREFERENCES}`]: () => json({}) })
  setSidebarCollapsed(true)
  await settled()
  expect(sent).toEqual([])
  void saveTokens(accessToken('ann'), 'r1')
  setSidebarCollapsed(false)
  setSidebarCollapsed(true)
  // Going back to the standard menu still has to reach the profile, as two empty lists.
  setNavCustomization(undefined)
  await vi.waitFor(() => expect(written(sent)).toHaveLength(3), 20_000)
  expect(written(sent)).toEqual([
    { preferences: { sidebar_collapsed: false } },
    { preferences: { sidebar_collapsed: true } },
    { preferences: { nav_customization: { hidden: [], order: [] } } },
  ])
})

test('the profile wins at sign-in, except over what is unknown or was chosen meanwhile', async () => {
  void saveTokens(accessToken('ann'), 'r1')
  // Each field tests another rule: `medium` is no size and the text `true` is no boolean, so both
  // are passed over; the theme loses to the choice made during the read; accent and menu are
  // taken.
  const profile = {
    theme_mode: 'dark',
    font_size: 'medium',
    sidebar_collapsed: 'true',
    accent_color: 'teal',
    nav_customization: { hidden: ['tax'], order: [] },
  }
  const sent = serve({
    [`GET ${PREFERENCES}`]: () => {
      // This choice falls while the answer is still on its way, so it is held back and sent once
      // the read is over.
      setThemeMode('light')
      return json({ preferences: profile })
    },
    [`PUT ${PREFERENCES}`]: () => json({}),
  })
  await syncPreferencesFromServer()
  // The second call of the same session gets the first one's promise, which is why a single GET is
  // expected below.
  await syncPreferencesFromServer()
  await settled()
  expect([getThemeMode(), getFontSize(), getSidebarCollapsed(), getAccentColor()]).toEqual([
    'light',
    'standard',
    false,
    'teal',
  ])
  // Accent and menu came from the profile and aren't written back to it.
  expect(written(sent)).toEqual([{ preferences: { theme_mode: 'light' } }])
  expect(sent.filter(({ method }) => method === 'GET')).toHaveLength(1)

  // The next person keeps the colours, not the hidden menu entries.
  void saveTokens(accessToken('bob'), 'b1')
  serve({ [`GET ${PREFERENCES}`]: () => json({ preferences: {} }) })
  await syncPreferencesFromServer()
  expect([getNavCustomization(), getAccentColor()]).toEqual([undefined, 'teal'])
})

// The clock is held at 0, so only a saved change can make the shared answer old at first; setting
// it to 5000 milliseconds then does so by age alone. `readsAfter` counts all reads up to that
// point: 1, 2, 3.
test('the parts of the start share one answer, which a change or a few seconds make old', async () => {
  const now = vi.spyOn(performance, 'now').mockReturnValue(0)
  void saveTokens(accessToken('ann'), 'r1')
  const sent = serve({
    [`GET ${PREFERENCES}`]: () => json({ preferences: {} }),
    [`PUT ${PREFERENCES}`]: () => json({}),
  })
  const readsAfter = async (step?: unknown) => {
    await step
    await readPreferences()
    return sent.filter(({ method }) => method === 'GET').length
  }
  expect(await readsAfter(syncPreferencesFromServer())).toBe(1)
  expect(await readsAfter(savePreference('last_workspace_id', 'w1'))).toBe(2)
  now.mockReturnValue(5000)
  expect(await readsAfter()).toBe(3)
  now.mockRestore()
})

test('a new device begins with the characters chosen elsewhere, and keeps its own choice after that', async () => {
  // Without a choice of its own the device takes `traditional` from the profile; with `simplified`
  // already stored, the same profile changes nothing.
  for (const [own, expected] of [
    [null, 'traditional'],
    ['simplified', 'simplified'],
  ] as const) {
    localStorage.clear()
    if (own) localStorage.setItem('zelm-script-variant', own)
    clearTokens()
    serve({ [`GET ${PREFERENCES}`]: () => json({ preferences: { script_variant: 'traditional' } }) })
    await saveTokens(accessToken('u1'), 'r1')
    await syncPreferencesFromServer()
    expect(localStorage.getItem('zelm-script-variant')).toBe(expected)
  }
})

test('the dictionaries turn characters, not words', async () => {
  const convert = await loadScriptConverter()
  // Turned by words, 软件 could become 軟體, another term; turned by characters it stays the same
  // word. The amount must pass through untouched.
  expect(convert('软件凭证 ¥100.00')).toBe('軟件憑證 ¥100.00')
})
