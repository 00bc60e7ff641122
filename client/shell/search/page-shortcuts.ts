/*
 * Finds the pages of the app for one reader. The catalogue is completed once with titles, icons
 * and addresses; each call then drops what this reader isn't offered, scores the rest with fitOf
 * and sorts by that. The fit itself isn't handed out: callers see it in the order and, from the
 * value of named on, as isNamed, by which the dialog picks the page for Enter.
 */
import { type CapabilityProfile, resolveWorkspaceCapabilities } from '#domain/jurisdictions/index.ts'
import { PageShortcutCatalogue } from '#domain/page-index.ts'
import type { PageIcon } from '#domain/page-rows.ts'
import { pageIconFor, pageNameFor, permissionOf, type Visitor } from '#domain/pages.ts'
import { hasPermission } from '#domain/permissions.ts'
import { canOpen, helpItem } from '../menus/menu.ts'
import { normalizeSearchText } from './rank-help-documents.ts'

export interface SearchResult {
  id: string
  type: string
  title: string
  subtitle?: string
  metadata?: string
  path: string
  icon?: PageIcon
  score: number
  /** A page that is called just like the query. */
  isNamed?: boolean
}

const suggestions = 6

const shortcuts = PageShortcutCatalogue.map((shortcut) => ({
  ...shortcut,
  title: shortcut.title ?? pageNameFor(shortcut.path),
  icon: pageIconFor(shortcut.path),
  url: shortcut.path === '/help' ? helpItem.url : shortcut.path,
}))
type Shortcut = (typeof shortcuts)[number]

/**
 * The lowest fit that counts as being called like the query: 6 for the title itself, 5 for one of
 * the keywords.
 */
const named = 5

/** How well a page fits: by its name, by others that people use or what it holds, by what is said of it. 0 where it doesn't. */
function fitOf({ title, subtitle, keywords }: Shortcut, query: string): number {
  const whole = normalizeSearchText(query)
  const name = normalizeSearchText(title)
  const others = keywords.map(normalizeSearchText)
  // The tests run from strict to loose and the first that holds decides. For a page titled 凭证管理,
  // the query 凭证 gives 4 and 管理 gives 3.
  if (name === whole) return named + 1
  if (others.includes(whole)) return named
  if (name.startsWith(whole)) return 4
  if (name.includes(whole)) return 3
  if (others.some((other) => other.includes(whole))) return 2
  const all = [name, ...others, normalizeSearchText(subtitle)]
  // Each word must turn up somewhere, but they may be spread over title, keywords and subtitle.
  const words = query.toLocaleLowerCase().trim().split(/\s+/)
  return words.every((word) => all.some((text) => text.includes(word))) ? 1 : 0
}

interface Reader extends Visitor {
  jurisdiction?: string | null
  capabilityProfile?: CapabilityProfile | null
}

/** The pages that a search finds by their names; without a query those that people need most. */
export function matchPageShortcuts(query: string, reader: Reader): SearchResult[] {
  const { jurisdiction, permissions } = reader
  const workspace = resolveWorkspaceCapabilities(jurisdiction, reader.capabilityProfile)
  const isIntegrated = workspace.crossBorderEnabled || workspace.hongKongLocalEnabled || workspace.macauLocalEnabled

  // A condition binds only where the shortcut or its address sets it. A reader without a
  // permission list counts as having none.
  const isOffered = (shortcut: Shortcut) => {
    const permission = permissionOf(shortcut.url)
    return (
      canOpen(shortcut.url, reader) &&
      (!shortcut.jurisdictions || shortcut.jurisdictions.some((code) => code === jurisdiction)) &&
      (!shortcut.integratedBusiness || isIntegrated) &&
      (!shortcut.needsInventory || workspace.inventoryEnabled) &&
      (!permission || hasPermission(permissions ?? [], permission))
    )
  }
  const offered = shortcuts.filter(isOffered)
  const hasWords = query.trim() !== ''
  // Sorting is stable, so pages of equal fit keep the catalogue's order. Without words the first
  // six offered pages are taken; their fit of 0 keeps them from being marked as named.
  const found = hasWords
    ? offered
        .map((shortcut) => ({ ...shortcut, fit: fitOf(shortcut, query) }))
        .filter(({ fit }) => fit > 0)
        .sort((one, other) => other.fit - one.fit)
    : offered.slice(0, suggestions).map((shortcut) => ({ ...shortcut, fit: 0 }))
  return found.map(({ id, title, subtitle, url, icon, fit }) => ({
    id,
    type: 'page',
    title,
    subtitle,
    path: url,
    icon,
    score: hasWords ? 20 : 0,
    ...(fit >= named && { isNamed: true }),
  }))
}
