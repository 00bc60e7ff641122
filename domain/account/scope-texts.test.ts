/*
 * Checks how scopes are grouped, ordered and split into pages of eight, and how known and unknown
 * codes are worded.
 */
import { expect, it } from 'vitest'
import { permissionsOfRole } from '../permissions.ts'
import { describeScope, paginateScopeGroups } from './scope-texts.ts'

/**
 * Learns a code's category by paginating it alone, then takes up to `count` codes of the wanted
 * one.
 */
const codes = (category: string, count: number) =>
  permissionsOfRole('owner')
    .filter((code) => paginateScopeGroups([code], 8)[0]?.[0]?.category === category)
    .slice(0, count)
const shape = (scopes: string[]) =>
  paginateScopeGroups(scopes, 8).map((page) => page.map((group) => [group.label, group.scopes.length]))

it('keeps groups whole and in the order of the catalogue', () => {
  // Together 2 + 9 is over eight, so a new page starts, yet the nine stay whole.
  expect(shape([...codes('财务', 9), ...codes('报表', 2)])).toEqual([[['报表', 2]], [['财务', 9]]])
  expect(shape([...codes('设置', 4), ...codes('人事', 5)])).toEqual([[['人事', 5]], [['设置', 4]]])
  // The repeated code counts once, and its group comes last although it was asked for first.
  expect(shape(['new:thing', 'reports:view', 'new:thing'])).toEqual([
    [
      ['报表', 1],
      ['其他权限', 1],
    ],
  ])
  // Without scopes there is still one page, an empty one.
  expect(shape([])).toEqual([[]])
  expect(() => paginateScopeGroups([], 0)).toThrow('positive integer')
})

it('describes what it knows, and names the rest by its code', () => {
  expect(describeScope('reports:view').title).toBe('查看财务报表')
  expect(describeScope('period:view').title).toContain('会计期间')
  expect(describeScope('new:thing')).toEqual({ title: 'new:thing', description: '按工作区权限使用对应能力' })
})
