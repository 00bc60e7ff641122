/*
 * Pins down the two ways in which preferences are read: the normalizers turn anything into a
 * usable value, while the `UserPreferences` schema refuses what doesn't fit. Between them stands
 * the test of how a person's choices reorder a menu.
 */
import { expect, test } from 'vitest'
import {
  applyNavCustomization,
  normalizeLandingPage,
  normalizeNavCustomization,
  UserPreferences,
} from './preferences.ts'

test.each([
  ['/tax', '/tax'],
  ['/settings', '/dashboard'],
  [undefined, '/dashboard'],
  [7, '/dashboard'],
])('the landing page %j is read as %s', (value, path) => expect(normalizeLandingPage(value)).toBe(path))

// A `groupOrder` alone counts as no choice at all, but beside an `order` it is kept, without its
// entries that aren't text.
test.each([
  [null, undefined],
  ['text', undefined],
  [{ groupOrder: ['系统'] }, undefined],
  [{ hidden: ['tax', 7] }, { hidden: ['tax'], order: [] }],
  [
    { order: ['a'], groupOrder: ['系统', null] },
    { hidden: [], order: ['a'], groupOrder: ['系统'] },
  ],
])('the menu choices %j are read as %j', (value, choices) => expect(normalizeNavCustomization(value)).toEqual(choices))

test('a menu shows what was moved first and the rest in its own order', () => {
  const menu = (label: string, ...ids: string[]) => ({ label, items: ids.map((id) => ({ id })) })
  const groups = [menu('甲', 'a', 'b', 'c'), menu('乙', 'd'), menu('丙', 'e')]
  expect(applyNavCustomization(groups, undefined)).toEqual(groups)
  // Hiding `d` empties its group, yet the group stays.
  expect(applyNavCustomization(groups, { hidden: ['d'], order: ['c'], groupOrder: ['丙'] })).toEqual([
    menu('丙', 'e'),
    menu('甲', 'c', 'a', 'b'),
    menu('乙'),
  ])
})

const id = '0190c0de-0000-7000-8000-000000000001'
// The empty profile passes since every key is optional. 300 hidden entries exceed the limit of
// 200, and the text `'true'` isn't turned into a boolean.
test.each([
  [{}, true],
  [{ theme_mode: 'dark', nav_customization: { hidden: [], order: [] } }, true],
  [{ default_workspace_id: null, last_workspace_id: id, onboarding: { checklist_dismissed: true } }, true],
  [{ theme_mode: 'purple' }, false],
  [{ font_size: 'medium' }, false],
  [{ sidebar_collapsed: 'true' }, false],
  [{ default_landing_page: '/settings' }, false],
  [{ nav_customization: { hidden: Array(300).fill('x'), order: [] } }, false],
  [{ favourite_colour: 'teal' }, false],
])('a profile may hold %j: %s', (preferences, isFine) =>
  expect(UserPreferences.safeParse(preferences).success).toBe(isFine),
)
