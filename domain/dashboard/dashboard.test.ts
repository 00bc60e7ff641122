/*
 * Checks what becomes of a saved layout: which sections it shows, how a ledger joins it, which ids
 * and layouts are accepted, and whether the templates are complete. The last two tests turn to the
 * end of a month, with the days left and the day from which closing is urgent.
 */
import { describe, expect, it } from 'vitest'
import { dashboardKpiIds, dashboardSectionIds } from './catalogue.ts'
import {
  appendToDashboard,
  customLedgerTileId,
  DashboardLayout,
  type DashboardLayoutEntry,
  defaultDashboardLayout,
  isCustomLedgerTileId,
  resolveDashboardSections,
  withMissingSections,
} from './layout.ts'
import { isClosingUrgent, monthEnd } from './month-end.ts'
import { dashboardTemplates } from './templates.ts'

/**
 * A set keeps the order of insertion, so this is the order of the catalogue, on which the expected
 * lists below are built.
 */
const all = [...dashboardSectionIds]
const view = '0197f6a0-1111-7222-8333-444455556666'
const tile = customLedgerTileId(view)
const entry = (id: string, order: number, visible = true): DashboardLayoutEntry => ({ id, visible, order })

// With every section hidden the whole page comes back, but one visible section is enough for the
// others to stay hidden, except `smart-recommendations`. A new ledger lands after the first nine
// sections, before `kpi-cards` and `main-chart`.
describe('the sections of a home page', () => {
  it.each<[string, DashboardLayoutEntry[] | undefined, string[]]>([
    ['are all there while nothing is saved', undefined, all],
    ['ignore the order of cards', [entry('cash', -5), ...defaultDashboardLayout.slice(1)], all],
    ['are all there when every one is hidden', all.map((id, order) => entry(id, order, false)), all],
    [
      'keep the one with the way into the editor',
      [entry('todos', 0), ...all.filter((id) => id !== 'todos').map((id, order) => entry(id, order + 1, false))],
      ['todos', 'smart-recommendations'],
    ],
    [
      'have a new ledger behind whatever holds the same place',
      appendToDashboard(undefined, view),
      [...all.slice(0, 9), tile, ...all.slice(9)],
    ],
    ['leave hidden ledgers out', [entry(tile, 3, false)], all],
  ])('%s', (_, layout, shown) => expect(resolveDashboardSections(layout)).toEqual(shown))

  it('are all listed for the editor, with what is saved as it was', () => {
    const saved = [entry('todos', 7, false), entry('cash', 0)]
    const complete = withMissingSections(saved)
    expect(complete.slice(0, 2)).toEqual(saved)
    expect(complete.slice(2)).toEqual(all.flatMap((id, order) => (id === 'todos' ? [] : entry(id, order))))
  })
})

// 41 is one more than the highest order, 40, though that isn't the last entry.
it('takes a ledger in once, behind everything else', () => {
  const once = appendToDashboard([entry('todos', 40), entry('cash', 2)], view)
  expect(once.at(-1)).toEqual(entry(tile, 41))
  expect(appendToDashboard(once, view)).toEqual(once)
})

// The UUID may be in capitals, while the prefix is put back into small letters. The refused ones
// have a version digit of 0 or 9 instead of 7, a variant digit of c instead of 8, or one digit too
// many.
it.each([
  [tile, true],
  [tile.toUpperCase().replace('CUSTOM-LEDGER', 'custom-ledger'), true],
  [tile.replace('-7222', '-0222'), false],
  [tile.replace('-7222', '-9222'), false],
  [tile.replace('-8333', '-c333'), false],
  [`${tile}0`, false],
])('takes %s for a ledger: %s', (id, isTile) => expect(isCustomLedgerTileId(id)).toBe(isTile))

it.each([
  ['what it knows', [entry('todos', 0), entry('cash', 0), entry(tile, 1)], true],
  ['no unknown item', [entry('weather', 0)], false],
  ['no item twice', [entry('todos', 0), entry('todos', 1)], false],
  ['no place between two others', [entry('todos', 0.5)], false],
  ['no endless list', Array.from({ length: 201 }, (_, n) => entry(tile.slice(0, -3) + (100 + n), n)), false],
])('a layout holds %s', (_, layout, isFine) => expect(DashboardLayout.safeParse(layout).success).toBe(isFine))

// Sections and cards are compared apart, so a section may have the same order as a card, but not
// as another section.
it.each(dashboardTemplates)('the template $name places everything once, and without ties', ({ layout }) => {
  expect(DashboardLayout.safeParse(layout).success).toBe(true)
  for (const ids of [dashboardSectionIds, dashboardKpiIds]) {
    const entries = layout.filter(({ id }) => ids.has(id))
    expect(new Set(entries.map(({ id }) => id))).toEqual(ids)
    expect(new Set(entries.map(({ order }) => order)).size).toBe(ids.size)
  }
})

// The last day itself counts as 0 days left; in a month before that of the end the answer is null.
it.each([
  ['2027-02-28', '2027-02-26', 2],
  ['2027-03-31', '2027-03-31', 0],
  ['2027-03-31', '2027-02-26', null],
])('a period up to %s ends on %s in %s days', (end_date, today, left) =>
  expect(monthEnd({ end_date }, today)).toBe(left),
)

// One day on each side of the limit, so that shifting it either way by a day would fail.
it('urges to close a month from the tenth of the next one on', () => {
  const february = { end_date: '2027-02-28' }
  expect(['2027-03-09', '2027-03-10'].map((today) => isClosingUrgent(february, today))).toEqual([false, true])
})
