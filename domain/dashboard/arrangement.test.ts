/*
 * Checks how the home page arranges a layout: what stands beside what, in which order cards come,
 * and what moving or hiding an entry changes.
 */
import { expect, it } from 'vitest'
import { dashboardBlocks, entriesIn, resolveDashboardCards, withMoved, withToggled } from './arrangement.ts'
import type { DashboardLayoutEntry } from './layout.ts'

const entry = (id: string, order: number, visible = true): DashboardLayoutEntry => ({ id, visible, order })

// To-dos and ledgers count as 2 high, `financial-health` and `smart-recommendations` as 1, so both
// of these fit beside to-dos, but just one ledger beside another.
it.each([
  [
    'to-dos with what fits beside them',
    ['tax-reminders', 'annual-settlement', 'todos', 'financial-health', 'smart-recommendations', 'kpi-cards'],
    ['tax-reminders+annual-settlement', 'todos|financial-health+smart-recommendations', 'kpi-cards'],
  ],
  ['two ledgers', ['custom-ledger:a', 'custom-ledger:b', 'todos'], ['custom-ledger:a|custom-ledger:b', 'todos|']],
  [
    'nothing across what takes the whole width',
    ['todos', 'kpi-cards', 'smart-recommendations', 'financial-health'],
    ['todos|', 'kpi-cards', 'smart-recommendations|financial-health'],
  ],
])('places %s beside each other', (_, ids, blocks) => {
  const shown = dashboardBlocks(ids).map((block) =>
    block.width === 'half' ? `${block.left}|${block.right.join('+')}` : block.ids.join('+'),
  )
  expect(shown).toEqual(blocks)
})

// Cards without an entry count as order 0 and keep the order of the catalogue among themselves.
it('shows cards in their order, those without an entry first', () => {
  const layout = [entry('cash', 2), entry('revenue', 1), entry('profit', 3, false), entry('todos', 0)]
  expect(resolveDashboardCards(layout)).toEqual([
    'expenses',
    'pending_entries',
    'ai_generated',
    'unmatched_bank',
    'receivables',
    'revenue',
    'cash',
  ])
})

// To-dos and chart swap their orders 4 and 9; `revenue` with 5 lies between them but belongs to
// the other list. A second move finds no neighbour and changes nothing.
it('moves an entry within its own list, as far as that goes', () => {
  const layout = [entry('todos', 4), entry('cash', 0), entry('main-chart', 9), entry('revenue', 5)]
  const orderOf = (changed: DashboardLayoutEntry[]) => entriesIn(changed, 'sections').map(({ id }) => id)
  expect(orderOf(layout)).toEqual(['todos', 'main-chart'])
  const moved = withMoved(layout, 'todos', 1)
  expect(orderOf(moved)).toEqual(['main-chart', 'todos'])
  expect(entriesIn(moved, 'cards')).toEqual([entry('cash', 0), entry('revenue', 5)])
  expect(withMoved(moved, 'todos', 1)).toEqual(moved)
  expect(withToggled(layout, 'cash').find(({ id }) => id === 'cash')?.visible).toBe(false)
})
