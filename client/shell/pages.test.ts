import { beforeAll, expect, test } from 'vitest'
import type { PagePath } from '#domain/pages.ts'
import { homePath, type LoadablePage, pageAt, providePages, resolveMobilePage, resolveRegisteredPage } from './pages.ts'

const page = (): LoadablePage => ({ Page: () => null, load: async () => undefined })
const paths = [
  '/ledger',
  '/reports',
  '/invoices',
  '/invoices/detail',
  '/invoices/:id',
  '/custom-ledgers',
  '/custom-ledgers/:id/edit',
] satisfies PagePath[]

beforeAll(() => providePages(Object.fromEntries(paths.map((path) => [path, page()]))))

test.each([
  ['/invoices/detail', '/invoices/detail'],
  ['/invoices/123', '/invoices/:id'],
  ['/invoices/123/items', '/invoices/*'],
  ['/custom-ledgers/abc/edit', '/custom-ledgers/:id/edit'],
  ['/custom-ledgers/abc', '/custom-ledgers/*'],
  ['/reports?tab=cash-flow', '/reports'],
  ['/reports/', '/reports'],
  ['/ledgerx', undefined],
  ['/', undefined],
])('%s is shown by %s', (path, pattern) => expect(resolveRegisteredPage(path)?.pattern).toBe(pattern))

test('what lies below a page has no address of its own', () => {
  expect(pageAt('/invoices/123/items')).toBeUndefined()
})

test('work begins on the dashboard as soon as there is one', () => {
  expect(homePath()).toBe('/journal-entries')
  providePages({ '/dashboard': page() })
  expect(homePath()).toBe('/dashboard')
})

test('a link that names its company opens the phone’s own page', () => {
  const phone = { ...page(), understands: ['id'], isComplete: () => true, isMenu: false }
  providePages({ '/reports': { ...page(), phone } })
  const shown = (search: string) => resolveMobilePage({ pathname: '/reports', search, state: null })
  expect([shown('?workspaceId=w1&id=2'), shown('?workspaceId=w1&tab=trend')]).toEqual([phone, undefined])
})
