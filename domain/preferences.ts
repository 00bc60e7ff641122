/*
 * Defines the choices a person can make about looks, menus and the first page, and reads them
 * back. The option lists feed both the types and the schema's enums, so a new row reaches all of
 * them. Data comes in by two ways: `UserPreferences` rejects an unknown key or value, while the
 * normalizers take anything and fall back. `applyNavCustomization` then lays the menu choices over
 * the groups it is given.
 */
import { z } from 'zod'
import type { PagePath } from './pages.ts'
import { recordOf } from './records.ts'

/** `light` and `dark` are the HSL components that the theme's colour variables take. */
export const ACCENT_COLORS = [
  {
    id: 'green',
    label: '绿色',
    swatch: '#248F5D',
    light: '152 60% 35%',
    dark: '152 55% 55%',
    mobileBg: '#248F5D',
    mobilePressedBg: '#1D724A',
  },
  {
    id: 'purple',
    label: '紫色',
    swatch: '#6B33CC',
    light: '262 60% 50%',
    dark: '262 65% 68%',
    mobileBg: '#6B33CC',
    mobilePressedBg: '#5C2CAF',
  },
  {
    id: 'orange',
    label: '橙色',
    swatch: '#CB580B',
    light: '24 90% 42%',
    dark: '24 90% 60%',
    mobileBg: '#CB580B',
    mobilePressedBg: '#AA4909',
  },
  {
    id: 'red',
    label: '红色',
    swatch: '#CA2B2B',
    light: '0 65% 48%',
    dark: '0 70% 62%',
    mobileBg: '#CA2B2B',
    mobilePressedBg: '#AD2525',
  },
  {
    id: 'teal',
    label: '青色',
    swatch: '#18818B',
    light: '185 70% 32%',
    dark: '185 60% 50%',
    mobileBg: '#18818B',
    mobilePressedBg: '#13656C',
  },
  {
    id: 'rose',
    label: '玫红',
    swatch: '#CA2B60',
    light: '340 65% 48%',
    dark: '340 70% 65%',
    mobileBg: '#CA2B60',
    mobilePressedBg: '#AD2552',
  },
] as const
/**
 * `default` has no row in the list above, so a search there by this id finds nothing.
 */
export type AccentId = 'default' | (typeof ACCENT_COLORS)[number]['id']
export const DEFAULT_ACCENT_SWATCH = '#2E4BC6'

/**
 * The schema takes exactly these ids, so after renaming one, a profile that still holds the old id
 * no longer passes.
 */
export const FONT_SIZE_OPTIONS = [
  { id: 'small', label: '小', rootPx: 14 },
  { id: 'standard', label: '标准', rootPx: 16 },
  { id: 'large', label: '大', rootPx: 18 },
] as const
export type FontSize = (typeof FONT_SIZE_OPTIONS)[number]['id']

export const ThemeModes = ['light', 'dark', 'system'] as const
export type ThemeMode = (typeof ThemeModes)[number]

export const Languages = ['zh-CN', 'zh-TW', 'en-US'] as const
export type Language = (typeof Languages)[number]

/** Pages that a person may choose to begin with. */
export const LandingPageChoices = [
  { path: '/dashboard', label: '经营概览' },
  { path: '/agent', label: 'AI 助手' },
  { path: '/journal-entries', label: '凭证管理' },
  { path: '/invoices', label: '发票台账' },
  { path: '/ledger', label: '账簿查询' },
  { path: '/reports', label: '报表中心' },
  { path: '/tax', label: '税务中心' },
] as const satisfies readonly { path: PagePath; label: string }[]
export type LandingPage = (typeof LandingPageChoices)[number]['path']

/**
 * Strict comparison lets any type in without a check beforehand. The result is taken from the
 * list, not from the value, and so has the narrow type without a cast: `'/settings'` and 7 both
 * give `/dashboard`.
 */
export const normalizeLandingPage = (value: unknown): LandingPage =>
  LandingPageChoices.find(({ path }) => path === value)?.path ?? '/dashboard'

/** Menu entries by id that a person hides or moves, and the order of their groups by label. */
export interface NavCustomization {
  hidden: string[]
  /**
   * May name just some of the entries; the rest follow in the menu's own order.
   */
  order: string[]
  groupOrder?: string[]
}

/**
 * Changes nothing when applied. Importers share this one object and its arrays, so copy it before
 * changing them.
 */
export const DEFAULT_NAV_CUSTOMIZATION: NavCustomization = { hidden: [], order: [], groupOrder: [] }

/**
 * Drops single bad entries instead of the whole list: `['tax', 7]` becomes `['tax']`, and what
 * isn't an array becomes an empty list.
 */
const textsOf = (value: unknown): string[] =>
  Array.isArray(value) ? value.filter((entry): entry is string => typeof entry === 'string') : []

/**
 * Undefined means that no choice was stored, as distinct from a choice with empty lists.
 * `recordOf` makes an empty record of null, text or an array, so taking the fields out can't
 * throw.
 */
export function normalizeNavCustomization(value: unknown): NavCustomization | undefined {
  const { hidden, order, groupOrder } = recordOf(value)
  if (!Array.isArray(hidden) && !Array.isArray(order)) return undefined
  // The key `groupOrder` is left out when no array came, so it doesn't turn into an empty list.
  return {
    hidden: textsOf(hidden),
    order: textsOf(order),
    ...(Array.isArray(groupOrder) ? { groupOrder: textsOf(groupOrder) } : {}),
  }
}

/** Listed keys first, in their order; the others keep theirs behind them. */
function sortedBy<T>(rows: readonly T[], order: readonly string[], keyOf: (row: T) => string): T[] {
  // Unlisted keys share the rank behind the last listed one. With the order `['c']`, `c` gets 0
  // and `a` and `b` get 1; the bare -1 of `indexOf` would put them in front. A key listed twice
  // counts at its first place.
  const rank = (row: T) => {
    const position = order.indexOf(keyOf(row))
    return position === -1 ? order.length : position
  }
  // Sorting works in place, hence the copy. It is also stable, which is what keeps rows of equal
  // rank in their own order.
  return [...rows].sort((one, other) => rank(one) - rank(other))
}

/**
 * Groups are matched by label and entries by id, and ids or labels that no longer exist are passed
 * over. The input stays untouched.
 */
export function applyNavCustomization<
  Item extends { id: string },
  Group extends { label: string; items: readonly Item[] },
>(groups: readonly Group[], customization: NavCustomization | null | undefined): Group[] {
  if (!customization) return [...groups]
  const { hidden, order, groupOrder = [] } = customization
  // `order` is one list for all menus but is applied inside each group, so an entry can move only
  // among its neighbours. A group whose entries are all hidden remains with an empty list.
  return sortedBy(groups, groupOrder, ({ label }) => label).map((group) => ({
    ...group,
    items: sortedBy(
      group.items.filter(({ id }) => !hidden.includes(id)),
      order,
      ({ id }) => id,
    ),
  }))
}

/** Room for every menu there may be, but not for using a profile as a store. */
const ids = z.array(z.string().max(50)).max(200)
/**
 * Built from the colour list so that the schema takes a new colour at once; `default` must be
 * added by hand as it has no row there.
 */
const accentIds = ['default', ...ACCENT_COLORS.map(({ id }) => id)] as const satisfies readonly AccentId[]

/** What the profile keeps of a person's choices; a save brings only the changed keys. */
export const UserPreferences = z
  .strictObject({
    theme_mode: z.enum(ThemeModes),
    language: z.enum(Languages),
    accent_color: z.enum(accentIds),
    font_size: z.enum(FONT_SIZE_OPTIONS.map(({ id }) => id)),
    nav_customization: z.strictObject({ hidden: ids, order: ids, groupOrder: ids.optional() }),
    default_landing_page: z.enum(LandingPageChoices.map(({ path }) => path)),
    sidebar_collapsed: z.boolean(),
    script_variant: z.enum(['simplified', 'traditional']),
    default_workspace_id: z.uuid().nullable(),
    last_workspace_id: z.uuid().nullable(),
    onboarding: z.strictObject({ checklist_dismissed: z.boolean() }),
  })
  .partial()
/**
 * The type shares its name with the schema, as types and values have separate namespaces. Each key
 * may be absent, and the two workspace ids may also be null.
 */
export type UserPreferences = z.infer<typeof UserPreferences>
