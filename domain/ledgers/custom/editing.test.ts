/*
 * Checks the steps of the editor on small ledgers, each written as a list of metric ids and a map
 * from component ids to the metrics shown. Most cases sit in one table, which compares a short
 * textual form of the result. The rest look at what that form leaves out: the order for phones,
 * the start of a form and the period.
 */
import { expect, it } from 'vitest'
import type { CustomLedgerDefinition } from './definition.ts'
import { defaultCustomLedgerDefinition, wholeYearOf } from './definition.ts'
import {
  addComponent,
  addMetric,
  formFor,
  moveComponent,
  removeComponent,
  removeMetric,
  renameComponent,
  renameMetric,
  withDay,
} from './editing.ts'

const today = '2026-12-23'

/** Components by their ids and what they show. */
const ledger = (metrics: string[], components: Record<string, string[]>): CustomLedgerDefinition => ({
  ...defaultCustomLedgerDefinition(today),
  metrics: metrics.map((id) => ({ id, aggregation: 'sum' })),
  components: Object.entries(components).map(([id, metricIds]) => ({ id, type: 'metric', metricIds })),
})
/**
 * The first string lists the metrics, and each one after it a component with its metrics.
 */
const shown = ({ metrics, components }: CustomLedgerDefinition) => [
  metrics.map(({ id }) => id).join(),
  ...components.map(({ id, metricIds }) => `${id}: ${metricIds.join()}`),
]

// Places count from 0, while the fallback name counts from 1: clearing row 0 gives metric_1. In
// the case of the free number, one component exists, so the search starts at component_2, finds it
// taken and settles on component_3.
it.each([
  ['offers the first metric that is not used yet', addMetric(ledger(['debit', 'net'], {})), ['debit,net,credit']],
  [
    'renames a metric wherever it is shown',
    renameMetric(ledger(['debit', 'net'], { a: ['net', 'debit'] }), 0, 'Cash-Balance'),
    ['cash_balance,net', 'a: net,cash_balance'],
  ],
  [
    'leaves another metric of the old name where it was shown',
    renameMetric(ledger(['debit', 'debit'], { a: ['debit'] }), 1, 'credit'),
    ['debit,credit', 'a: debit,credit'],
  ],
  ['names a metric by its row when nothing is left', renameMetric(ledger(['debit'], {}), 0, ''), ['metric_1']],
  ['keeps the length of a name in another script', renameMetric(ledger(['debit'], {}), 0, '现金'), ['__']],
  [
    'takes away only the row pressed of two metrics with one name',
    removeMetric(ledger(['net', 'debit', 'debit'], { a: ['debit'] }), 2),
    ['net,debit', 'a: debit'],
  ],
  [
    'shows the first metric in place of one that is gone',
    removeMetric(ledger(['credit', 'net'], { a: ['credit', 'net'] }), 0),
    ['net', 'a: net'],
  ],
  ['always has a metric', removeMetric(ledger(['net'], { a: ['net'] }), 0), ['debit', 'a: debit']],
  [
    'gives a new component a number that is free',
    addComponent(ledger(['net'], { component_2: [] })),
    ['net', 'component_2: ', 'component_3: net'],
  ],
  ['always has a component', removeComponent(ledger(['net'], { a: [] }), 0), ['net', 'component_1: net']],
  ['keeps a component’s name when nothing is left', renameComponent(ledger(['net'], { a: [] }), 0, ''), ['net', 'a: ']],
])('%s', (_, definition, expected) => expect(shown(definition)).toEqual(expected))

it('keeps the order for phones in step', () => {
  // The helper leaves the default order of component_1 in place, so the expected order can only
  // come from the move itself.
  const moved = moveComponent(ledger(['net'], { a: [], b: [] }), 0, 1)
  expect(moved.mobileFallback.componentOrder).toEqual(['b', 'a'])
  // The last component has no neighbour below it, and the very same object comes back.
  expect(moveComponent(moved, 1, 1)).toBe(moved)
})

it('begins with a copy, the ledger itself, the first template or nothing, without touching what it was given', () => {
  const definition = ledger(['net'], { a: ['net'] })
  const view = {
    id: 'v',
    name: '月报',
    latest_version: 2,
    latest_status: 'draft' as const,
    latest_definition: definition,
  }
  const old = { from: '2020-01-01', to: '2020-12-31' }
  const template = {
    id: 'cashflow_stability',
    name: '现金流',
    definition: { ...definition, dataScope: { workspace: 'current' as const, dateRange: old } },
  }
  // No view by default, because a view with a definition would win over the mode.
  const from = { view: undefined, templates: [template], today }
  expect(formFor('duplicate', { ...from, view })).toEqual({ name: '月报副本', definition })
  expect(formFor('edit', { ...from, view })).toEqual({ name: '月报', definition })
  expect(formFor('template', from)).toMatchObject({
    name: '现金流',
    definition: { dataScope: { dateRange: wholeYearOf(today) } },
  })
  // Compared by identity: the new period must go into a copy and leave the template's own range in
  // place.
  expect(template.definition.dataScope.dateRange).toBe(old)
  const blank = { name: '', definition: defaultCustomLedgerDefinition(today) }
  expect(formFor('blank', from)).toEqual(blank)
  // Without a template to start from, the form is the blank one.
  expect(formFor('template', { ...from, templates: [] })).toEqual(blank)
})

it('leaves a day out that was cleared', () => {
  const cleared = withDay(defaultCustomLedgerDefinition(today), 'to', '', today)
  // toEqual treats an undefined property like a missing one, so this holds whether or not the key
  // is still there.
  expect(cleared.dataScope.dateRange).toEqual({ from: '2026-01-01', to: undefined })
})
