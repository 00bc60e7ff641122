/*
 * Reduces in-app addresses to the two forms under which tabs are stored and compared. The stored
 * form keeps the parameters on an allow list. The compared form keeps just the context and runs
 * the path through pageAround first, so sections of one page can share a tab. Both come out of the
 * same filter, once the string has been split into path and query.
 */
import { isMobile } from '#client/ui/use-is-mobile.ts'
import { pageAround } from '#domain/pages.ts'
import { parentPathOf } from '#domain/paths.ts'
import { pageAt } from '../pages.ts'

/**
 * The version digit may be 1 to 5 or 7, so an otherwise well-formed id with a 6 there is dropped
 * from the address.
 */
const uuid = /^[0-9a-f]{8}-[0-9a-f]{4}-[1-57][0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/i

/**
 * An entry without `on` counts on every path. The order here is also the order in the result, so
 * parameters given in another order still yield the same string.
 */
const allowed: { parameter: string; on?: string; values: readonly string[] | RegExp }[] = [
  { parameter: 'tab', values: /^[a-z-]+$/ },
  { parameter: 'view', on: '/audit-logs', values: ['business', 'agent'] },
  ...['/reports', '/period-end', '/finance-checks'].map((on) => ({ parameter: 'periodId', on, values: uuid })),
  { parameter: 'section', on: '/related-party-compliance', values: ['partners', 'transactions', 'evidence'] },
  { parameter: 'context', values: ['cross-border', 'hk', 'mo'] },
  { parameter: 'mode', on: '/custom-ledgers/new', values: ['blank', 'template', 'duplicate'] },
]

export function splitAppPath(path: string): { pathname: string; search: string } {
  // URL throws on a bare path without a base; a hash is lost here.
  const { pathname, search } = new URL(path, 'https://app.invalid')
  return { pathname, search }
}

function addressWith(pathname: string, search: string, keep: typeof allowed): string {
  const given = new URLSearchParams(search)
  const kept = new URLSearchParams()
  for (const { parameter, on, values } of keep) {
    const value = given.get(parameter)
    if (value === null || (on && on !== pathname)) continue
    if (values instanceof RegExp ? values.test(value) : values.includes(value)) kept.set(parameter, value)
  }
  return kept.size ? `${pathname}?${kept}` : pathname
}

/** An address without what only the page itself cares about: record ids, filters, search words. */
export const canonicalTabPath = (pathname: string, search: string) => addressWith(pathname, search, allowed)

export function canonicalTabUrl(path: string): string {
  const { pathname, search } = splitAppPath(path)
  return canonicalTabPath(pathname, search)
}

/** On phones a list and its open record are one screen, which stays while the record changes. */
function screenPath(pathname: string): string {
  const screen = isMobile() ? pageAt(pathname)?.page.phone : undefined
  const above = parentPathOf(pathname)
  // The path moves up only if both levels share the very same phone object.
  return screen && pageAt(above)?.page.phone === screen ? above : pathname
}

/** The part of an address that makes it a tab of its own. */
export const pathWithContext = (pathname: string, search: string) =>
  addressWith(
    screenPath(pageAround(pathname)),
    search,
    allowed.filter(({ parameter }) => parameter === 'context'),
  )

export function tabMatchPath(path: string): string {
  const { pathname, search } = splitAppPath(path)
  return pathWithContext(pathname, search)
}
