import { expect, test } from 'vitest'
import type { NavGroup } from '#domain/navigation.ts'
import { isNavItemActive } from '../menus/is-nav-item-active.ts'
import { reorderNavigation } from './reorder.ts'

const group = (label: string, ...ids: string[]): NavGroup => ({
  label,
  items: ids.map((id) => ({ id, title: id, url: `/${id}`, icon: 'gear' })),
})
const groups = [group('one', 'a', 'b', 'c'), group('two', 'd'), group('three', 'e')]
const stored = { hidden: ['x'], order: ['b'], groupOrder: ['two'] }

test.each([
  ['up', 'three', 'one', ['three', 'one', 'two']],
  ['down', 'one', 'three', ['two', 'three', 'one']],
])('a group dragged %s', (_, id, target, groupOrder) => {
  const changed = reorderNavigation(groups, stored, { type: 'group', id }, { type: 'group', id: target })
  expect(changed).toEqual({ ...stored, groupOrder })
})

test('an entry moves within its group only', () => {
  const drag = (id: string, target: string) =>
    reorderNavigation(groups, stored, { type: 'item', id }, { type: 'item', id: target })
  expect(drag('c', 'a')).toEqual({ ...stored, order: ['c', 'a', 'b', 'd', 'e'] })
  expect(drag('a', 'd')).toBeUndefined()
  expect(drag('a', 'a')).toBeUndefined()
  expect(reorderNavigation(groups, stored, { type: 'item', id: 'a' }, { type: 'group', id: 'two' })).toBeUndefined()
})

test.each([
  ['/reconciliation', '/reconciliation', '?context=hk', true],
  ['/reconciliation?context=hk', '/reconciliation', '?context=hk&x=1', true],
  ['/reconciliation?context=hk', '/reconciliation', '', false],
  ['/ledger', '/ledger/1001', '', true],
  ['/ledger', '/ledgers', '', false],
  ['/us-tax/intake#ai', '/us-tax/intake', '', true],
  ['/ledger', '', '', false],
])('%s on %s%s', (url, pathname, search, isActive) => {
  expect(isNavItemActive(url, pathname, search)).toBe(isActive)
})
