import { type CapabilityProfile, resolveWorkspaceCapabilities } from '#domain/jurisdictions/index.ts'
import { PageShortcutCatalogue } from '#domain/page-index.ts'
import type { PageIcon } from '#domain/page-rows.ts'
import { pageIconFor, pageNameFor, permissionOf, type Visitor } from '#domain/pages.ts'
import { hasPermission } from '#domain/permissions.ts'
import { canOpen, helpItem } from '../menus/menu.ts'

export interface SearchResult {
  id: string
  type: string
  title: string
  subtitle?: string
  metadata?: string
  path: string
  icon?: PageIcon
  score: number
}

const suggestions = 6

const shortcuts = PageShortcutCatalogue.map((shortcut) => ({
  ...shortcut,
  title: pageNameFor(shortcut.path),
  icon: pageIconFor(shortcut.path),
  url: shortcut.path === '/help' ? helpItem.url : shortcut.path,
}))
type Shortcut = (typeof shortcuts)[number]

const mentions = ({ title, subtitle, keywords }: Shortcut, words: string) =>
  [title, subtitle, ...keywords].some((text) => text.toLocaleLowerCase().includes(words))

interface Reader extends Visitor {
  jurisdiction?: string | null
  capabilityProfile?: CapabilityProfile | null
}

/** The pages that a search finds by their names; without a query those that people need most. */
export function matchPageShortcuts(query: string, reader: Reader): SearchResult[] {
  const words = query.trim().toLocaleLowerCase()
  const { jurisdiction, permissions } = reader
  const workspace = resolveWorkspaceCapabilities(jurisdiction, reader.capabilityProfile)
  const isIntegrated = workspace.crossBorderEnabled || workspace.hongKongLocalEnabled || workspace.macauLocalEnabled

  const isOffered = (shortcut: Shortcut) => {
    const permission = permissionOf(shortcut.url)
    return (
      canOpen(shortcut.url, reader) &&
      (!shortcut.jurisdictions || shortcut.jurisdictions.some((code) => code === jurisdiction)) &&
      (!shortcut.integratedBusiness || isIntegrated) &&
      (!permission || hasPermission(permissions ?? [], permission))
    )
  }
  const offered = shortcuts.filter(isOffered)
  const found = words ? offered.filter((shortcut) => mentions(shortcut, words)) : offered.slice(0, suggestions)
  return found.map(({ id, title, subtitle, url, icon }) => ({
    id,
    type: 'page',
    title,
    subtitle,
    path: url,
    icon,
    score: words ? 20 : 0,
  }))
}
