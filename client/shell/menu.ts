import type { NavItem } from '#domain/navigation.ts'
import { hasConsole } from './admin/console-pages.ts'
import { hasPage } from './pages.ts'
import { docsPageUrl, isExternalHref } from './site-links.ts'

/** Its address depends on where the app is served. */
export const helpItem: NavItem = { id: 'help', title: '帮助中心', url: docsPageUrl('faq') }

/** Menus and search offer only what this build can show. */
export const canOpen = (url: string) => isExternalHref(url) || hasPage(url) || (url === '/admin' && hasConsole())
