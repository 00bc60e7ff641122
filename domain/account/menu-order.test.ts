/*
 * Checks hiding and moving on a menu of two groups, `a` and `b` in the first and `c` in the
 * second. Every call starts from the default customization or the result of an earlier call.
 */
import { expect, it } from 'vitest'
import type { NavGroup } from '../navigation.ts'
import { DEFAULT_NAV_CUSTOMIZATION } from '../preferences.ts'
import { moveGroup, moveItem, showItem } from './menu-order.ts'

const group = (label: string, ...ids: string[]): NavGroup => ({
  label,
  items: ids.map((id) => ({ id, title: id, url: `/${id}`, icon: 'gear' })),
})
const groups = [group('one', 'a', 'b'), group('two', 'c')]
const present = DEFAULT_NAV_CUSTOMIZATION

it('hides and shows entries, and writes down the order on the screen', () => {
  const hidden = showItem(groups, present, 'a', false)
  // The order is written out in full, though only `hidden` was asked to change.
  expect(hidden).toEqual({ hidden: ['a'], order: ['a', 'b', 'c'], groupOrder: [] })
  expect(showItem(groups, hidden, 'a', true).hidden).toEqual([])
})

it('moves entries within their group, and groups within the menu', () => {
  expect(moveItem(groups, present, 'a', 1)?.order).toEqual(['b', 'a', 'c'])
  // `c` comes next on the screen but belongs to the other group, so `b` can't move down.
  expect(moveItem(groups, present, 'b', 1)).toBeUndefined()
  expect(moveItem(groups, present, 'a', -1)).toBeUndefined()
  expect(moveGroup(groups, present, 'two', -1)?.groupOrder).toEqual(['two', 'one'])
  expect(moveGroup(groups, present, 'one', -1)).toBeUndefined()
})
