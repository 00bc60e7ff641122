/*
 * Checks which page firstPageOf picks for a role, with the permissions that the role really has in
 * the domain.
 */
import { expect, test } from 'vitest'
import { permissionsOfRole } from '#domain/permissions.ts'
import { providePages } from '../pages.ts'
import { firstPageOf } from './menu.ts'

const paths = ['/employee', '/calendar-todos', '/journal-entries', '/payroll', '/expense-claims', '/settings'] as const
const page = { Page: () => null, load: async () => undefined }

test.each([
  ['finance_specialist', null, '/journal-entries'],
  ['legal_specialist', null, '/calendar-todos'],
  ['employee', null, '/employee'],
  ['employee', 'hk', '/employee'],
  ['a role without rights', null, '/settings'],
])('%s begins on the site %s at %s', (role, siteKey, first) => {
  // firstPageOf passes over menu entries without a page in this build, so the pages are provided
  // before it is asked.
  providePages(Object.fromEntries(paths.map((path) => [path, page])))
  expect(firstPageOf({ siteKey, role, permissions: permissionsOfRole(role) })).toBe(first)
})
