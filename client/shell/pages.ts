import type { ComponentType } from 'react'
import type { Path } from 'react-router'
import { isMobile } from '#client/ui/use-is-mobile.ts'
import type { PagePath, ScreenPath } from '#domain/pages.ts'
import { fitsPattern, pathnameOf } from '#domain/paths.ts'

/** A page's own module, loaded when it is first needed. */
export interface LoadablePage {
  Page: ComponentType
  load: () => Promise<unknown>
  /** What phones and tablets show in its place. */
  phone?: PhoneScreen | undefined
}

export interface PhoneScreen extends LoadablePage {
  /** Parameters of an address (`id`), or single values of them (`tab=members`). */
  understands: readonly string[]
  /** Whether it can do there all that the page can. */
  isComplete: (pathname: string) => boolean
  /** A menu whose tools open by `tab`: their way back leads to it, and they are those of the page. */
  isMenu: boolean
}

/** What the client has for an area's rows: a page for each that has a screen of its own. */
export type Screens<Rows> = Readonly<Record<ScreenPath<Rows>, LoadablePage>>

interface FoundPage {
  /** The path of the page table that leads here, parameters included. */
  pattern: string
  page: LoadablePage
}

/** The pages that this build has. Menus, tabs and search offer no others. */
let pages: ReadonlyMap<string, LoadablePage> = new Map()

/** Addresses that show something to everybody, also without a company. */
let openPages: ReadonlySet<string> = new Set()

export function providePages(available: Partial<Record<PagePath, LoadablePage>>, open: object = {}) {
  pages = new Map(Object.entries(available))
  openPages = new Set(Object.keys(open))
}

export const hasOpenPage = (path: string) => openPages.has(path)

const longest = (patterns: string[]) =>
  patterns.reduce<string | undefined>((best, next) => (best && best.length >= next.length ? best : next), undefined)

/** The page exactly at an address: itself, or by a pattern with parameters. */
export function pageAt(path: string): FoundPage | undefined {
  const pathname = pathnameOf(path).replace(/(.)\/$/, '$1')
  const pattern = pages.has(pathname)
    ? pathname
    : longest([...pages.keys()].filter((key) => key.includes(':') && fitsPattern(key, pathname)))
  const page = pattern && pages.get(pattern)
  return page ? { pattern, page } : undefined
}

/** Like `pageAt`, but a page also answers for what lies below it. */
export function resolveRegisteredPage(path: string): FoundPage | undefined {
  const exact = pageAt(path)
  if (exact) return exact
  const pathname = pathnameOf(path)
  const above = longest([...pages.keys()].filter((key) => !key.includes(':') && pathname.startsWith(`${key}/`)))
  const page = above && pages.get(above)
  return page ? { pattern: `${above}/*`, page } : undefined
}

/** Marks an address whose page was asked for although phones have a screen of their own. */
export const asWholePage = { isWholePage: true }

export const isWholePage = (state: unknown) => typeof state === 'object' && state !== null && 'isWholePage' in state

/** The phone's screen for an address, unless the address asks for more than that knows. */
export function resolveMobilePage({ pathname, search, state }: Omit<Path & { state: unknown }, 'hash'>) {
  const screen = pageAt(pathname)?.page.phone
  // Which company a link is meant for says nothing of the page.
  const asked = [...new URLSearchParams(search)].filter(([name]) => name !== 'workspaceId')
  const knows = ([name, value]: [string, string]) =>
    screen?.understands.some((known) => known === name || known === `${name}=${value}`)
  return isWholePage(state) || !asked.every(knows) ? undefined : screen
}

/** Whether the phone's menu has been left for one of its tools. */
export const opensTool = (address: Parameters<typeof resolveMobilePage>[0]): boolean =>
  resolveMobilePage(address)?.isMenu === true && Boolean(new URLSearchParams(address.search).get('tab'))

/** What this device shows at an address. */
export const screenAt = (address: Parameters<typeof resolveMobilePage>[0]): LoadablePage | undefined =>
  (isMobile() ? resolveMobilePage(address) : undefined) ?? pageAt(address.pathname)?.page

export const hasPage = (url: string) => pageAt(url) !== undefined

/** Where work begins: the dashboard, or the vouchers in a build without one. */
export const homePath = (): PagePath => (pages.has('/dashboard') ? '/dashboard' : '/journal-entries')

/** Signing in and choosing a company lead to the first page of the site, which this build may lack. */
const sitesBegin: readonly string[] = [
  '/dashboard',
  '/hk-profits-tax-workpapers',
  '/mo-complementary-tax-workpapers',
] satisfies PagePath[]

export const isBeginning = (pathname: string) => pathname === homePath() || sitesBegin.includes(pathname)
