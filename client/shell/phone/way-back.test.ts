import { expect, test } from 'vitest'
import { permissionsOfRole } from '#domain/permissions.ts'
import { providePages } from '../pages.ts'
import { wayBackFrom } from './way-back.ts'

const paths = ['/dashboard', '/calendar-todos', '/journal-entries', '/employee', '/expense-claims', '/settings']
const page = { Page: () => null, load: async () => undefined }

test.each([
  ['owner', '/calendar-todos', undefined],
  ['legal_specialist', '/calendar-todos', undefined],
  ['legal_specialist', '/journal-entries/new', '/calendar-todos'],
  ['employee', '/expense-claims/create', '/expense-claims'],
  ['employee', '/settings/account', '/settings'],
])('for the %s %s leads back to %s', (role, pathname, back) => {
  providePages(Object.fromEntries(paths.map((path) => [path, page])))
  const address = { pathname, search: '', hash: '', state: null, key: '' }
  expect(wayBackFrom(address, { siteKey: null, role, permissions: permissionsOfRole(role) })).toBe(back)
})
