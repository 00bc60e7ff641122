/*
 * Checks how an address finds its tab, title, header and readers in the real table of pages, so a
 * changed row can fail a case here.
 */
import { expect, test } from 'vitest'
import { PageShortcutCatalogue } from './page-index.ts'
import { headerFor, mayReadPage, pageNameFor, tabFor } from './pages.ts'
import { permissionsOfRole } from './permissions.ts'

// The lookup climbs by whole segments, so `/ledgerx` gets nothing from `/ledger`.
test.each([
  ['/ledger', 'ledger', '账簿查询'],
  ['/journal-entries/detail', 'vouchers', '凭证详情'],
  ['/settings/account/security', 'settings', '设置'],
  ['/ledgerx', undefined, undefined],
  ['/', undefined, undefined],
])('the tab of %s', (path, type, title) => {
  expect(tabFor(path)?.type).toBe(type)
  expect(tabFor(path)?.name).toBe(title)
})

// The query is dropped first. `/nowhere` gets no title from `/`, since the climb ends before
// reaching it.
test.each([
  ['/settings/workspace/members?from=mail', '团队成员'],
  ['/settings/workspace/view', '视图设置'],
  ['/nowhere', ''],
  ['/', '经营概览'],
])('the title of %s', (path, title) => expect(pageNameFor(path)).toBe(title))

// An exact row wins over a pattern, which is why `statistics` isn't taken for a record.
// `/invoices/123/items` fits neither and is named by the nearest page above it.
test.each([
  ['/invoices/detail', '发票详情'],
  ['/invoices/123', '发票详情'],
  ['/invoices/statistics', '发票统计分析'],
  ['/invoices/123/items', '发票台账'],
  ['/settings/account', '账户设置'],
])('the header of %s', (path, title) => expect(headerFor(path).name).toBe(title))

test('the search offers the daily work first', () => {
  expect(PageShortcutCatalogue.slice(0, 6).map(({ id }) => id)).toEqual([
    'dashboard',
    'agent',
    'manual-journal-entry',
    'journal-entries',
    'accounts',
    'invoices',
  ])
})

// No jurisdiction is given, so it defaults to CN and permissions alone decide.
test.each([
  ['/expense-claims?claim_id=7', 'employee', true],
  ['/journal-entries', 'employee', false],
  ['/payroll', 'employee', false],
  ['/payroll', 'finance_specialist', true],
  ['/journal-entries/new', 'viewer', false],
  ['/invoices/statistics', 'legal_specialist', false],
  ['/settings/account/security', 'employee', true],
])('whether %s has something to show to the role %s', (path, role, isReadable) => {
  expect(mayReadPage(path, { role, permissions: permissionsOfRole(role) })).toBe(isReadable)
})

// Without permissions only the jurisdiction decides; null restricts nothing.
test.each([
  ['/invoices/statistics', 'HK', false],
  ['/payroll', 'US', false],
  ['/payroll', 'CN', true],
  ['/payroll', null, true],
  ['/tax', 'MO', true],
])('whether %s is for companies in %s', (path, jurisdiction, isForThem) => {
  expect(mayReadPage(path, { jurisdiction })).toBe(isForThem)
})
