import { filterNavGroups, type NavContext, type NavItem, SidebarNavCatalogue } from '#domain/navigation.ts'
import { mayReadPage, type Visitor } from '#domain/pages.ts'
import { hasPage, homePath } from '../pages.ts'
import { docsPageUrl, isExternalHref } from '../site-links.ts'
import { hasConsole } from './console-pages.ts'

/** Its address depends on where the app is served. */
export const helpItem: NavItem = { id: 'help', title: '帮助中心', url: docsPageUrl('faq'), icon: 'question' }

/** Menus and search offer only what this build can show, and what the member may read. */
export const canOpen = (url: string, visitor: Visitor = {}) =>
  isExternalHref(url) || (hasPage(url) && mayReadPage(url, visitor)) || (url === '/admin' && hasConsole())

/** Where a member begins: at the usual page, or at the first one of the menu that has something to show. */
export function firstPageOf(context: NavContext): string {
  if (canOpen(homePath(), context)) return homePath()
  // The menus of regional sites leave out claims, and employees have nothing else.
  const items = filterNavGroups(SidebarNavCatalogue, { ...context, siteKey: null }).flatMap((group) => group.items)
  return items.find(({ url }) => canOpen(url, context))?.url ?? '/settings'
}
