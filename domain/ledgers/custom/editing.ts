/*
 * Holds the steps by which an editor changes a ledger definition, from the form it opens with to
 * adding, renaming, moving and removing metrics and components. Rows are addressed by their place
 * in the list, since two metrics may share an id. Steps on metrics carry a changed id over into
 * the components that show it. Steps on components go through one helper that rewrites the order
 * for phones, and removing the last row of either list puts a substitute in its place.
 */
import type { Day } from '../../dates.ts'
import type { CustomLedgerTemplate, CustomLedgerView } from './api.ts'
import {
  type ComponentType,
  type CustomLedgerDefinition,
  defaultCustomLedgerDefinition,
  mostParts,
  wholeYearOf,
} from './definition.ts'
import { type Aggregation, CustomLedgerMetricPresets } from './metrics.ts'

/*
 * What the editor does to a definition. Each step answers with a new one; the one it was given may stand in a cache.
 */

type Definition = CustomLedgerDefinition
type Component = Definition['components'][number]

export type EditorMode = 'duplicate' | 'edit' | 'blank' | 'template'

export interface LedgerForm {
  name: string
  definition: Definition
}

interface Sources {
  view: CustomLedgerView | undefined
  templates: readonly CustomLedgerTemplate[]
  today: Day
}

/** What the editor begins with. */
export function formFor(mode: EditorMode, { view, templates, today }: Sources): LedgerForm {
  // A view with a definition decides the form whatever the mode is, so a blank or template form
  // needs the view left undefined. The definition is handed on uncopied, which is fine as long as
  // later steps don't alter it in place.
  if (view?.latest_definition) {
    const name = mode === 'duplicate' ? `${view.name || '个性账本'}副本` : view.name
    return { name, definition: view.latest_definition }
  }
  const [template] = templates
  if (mode !== 'template' || !template) return { name: '', definition: defaultCustomLedgerDefinition(today) }
  // The template's own period gives way to the year of today.
  return { name: template.name, definition: withDays(template.definition, wholeYearOf(today)) }
}

type Days = Definition['dataScope']['dateRange']

export function withDays(definition: Definition, dateRange: Days): Definition {
  // Takes periodRange out altogether, as the schema accepts nothing but undefined there.
  const { periodRange: _, ...dataScope } = definition.dataScope
  return { ...definition, dataScope: { ...dataScope, dateRange } }
}

/**
 * An empty day becomes undefined. If no range is set yet, the other end comes from the year of
 * today: clearing 'to' in 2026 leaves 2026-01-01 as the start.
 */
export const withDay = (definition: Definition, end: 'from' | 'to', day: Day, today: Day): Definition =>
  withDays(definition, { ...(definition.dataScope.dateRange ?? wholeYearOf(today)), [end]: day || undefined })

/**
 * Replaces characters one for one, so "Cash-Balance" becomes "cash_balance" and 现金 becomes "__".
 * Only an empty text gives an empty id.
 */
export const plainId = (text: string): string => text.replace(/[^A-Za-z0-9_]/g, '_').toLowerCase()

/**
 * A Set keeps the order of first appearance, so metrics stay where they were first shown.
 */
const once = (ids: readonly string[]): string[] => [...new Set(ids)]

const firstMetric = ({ metrics }: Pick<Definition, 'metrics'>): string => metrics[0]?.id ?? 'debit'

/**
 * Changes to the list of components belong here, or the order for phones would go on naming ids
 * that were renamed or removed.
 */
const withComponents = (definition: Definition, components: Component[]): Definition => ({
  ...definition,
  components,
  mobileFallback: { ...definition.mobileFallback, componentOrder: components.map(({ id }) => id) },
})

/**
 * A place outside the list changes nothing and still gives a new array.
 */
const changed = <Part>(parts: readonly Part[], place: number, change: Partial<Part>): Part[] =>
  parts.map((part, index) => (index === place ? { ...part, ...change } : part))

export function addMetric(definition: Definition): Definition {
  const used = new Set(definition.metrics.map(({ id }) => id))
  // Once the presets are used up, 'debit' is added again, so ids are not unique.
  const id = CustomLedgerMetricPresets.find((preset) => !used.has(preset)) ?? 'debit'
  return { ...definition, metrics: [...definition.metrics, { id, aggregation: 'sum' }] }
}

/** Components follow. Another metric of the old id stays where it was shown. */
export function renameMetric(definition: Definition, place: number, text: string): Definition {
  const old = definition.metrics[place]?.id ?? ''
  const id = plainId(text) || `metric_${place + 1}`
  const metrics = changed(definition.metrics, place, { id })
  // With metrics debit, debit and the second renamed to credit, the old id still exists, so a
  // component showing debit now shows debit and credit. With a single debit it would show credit
  // alone.
  const successors = metrics.some((metric) => metric.id === old) ? [old, id] : [id]
  return { ...definition, metrics, components: replaced(definition.components, old, successors) }
}

/**
 * Successors take the very place of the old id, and doubles are dropped: putting debit for net in
 * [net, debit] leaves [debit].
 */
const replaced = (components: readonly Component[], old: string, successors: readonly string[]): Component[] =>
  components.map((component) => ({
    ...component,
    metricIds: once(component.metricIds.flatMap((id) => (id === old ? successors : [id]))),
  }))

export const aggregateMetric = (definition: Definition, place: number, aggregation: Aggregation): Definition => ({
  ...definition,
  metrics: changed(definition.metrics, place, { aggregation }),
})

export function removeMetric(definition: Definition, place: number): Definition {
  const removed = definition.metrics[place]?.id ?? ''
  const left = definition.metrics.filter((_, index) => index !== place)
  const metrics = left.length > 0 ? left : [{ id: 'debit', aggregation: 'sum' as const }]
  // Asked after the substitute is in, so removing a lone debit, which is replaced by another
  // debit, leaves the components as they are. Removing credit from credit and net turns a
  // component's [credit, net] into [net, net], and then [net].
  const isGone = !metrics.some(({ id }) => id === removed)
  const components = isGone
    ? replaced(definition.components, removed, [firstMetric({ metrics })])
    : definition.components
  return { ...definition, metrics, components }
}

export function addComponent(definition: Definition): Definition {
  const taken = new Set(definition.components.map(({ id }) => id))
  // Starts above the number of components and skips ids in use, as removals and renames can leave
  // gaps.
  let number = definition.components.length + 1
  while (taken.has(`component_${number}`)) number++
  const component: Component = { id: `component_${number}`, type: 'metric', metricIds: [firstMetric(definition)] }
  return withComponents(definition, [...definition.components, component])
}

export const renameComponent = (definition: Definition, place: number, text: string): Definition => {
  const id = plainId(text)
  // An empty id would not pass the schema, so the old name stays.
  return id ? withComponents(definition, changed(definition.components, place, { id })) : definition
}

export const retypeComponent = (definition: Definition, place: number, type: ComponentType): Definition =>
  withComponents(definition, changed(definition.components, place, { type }))

/** Shows a metric in a component, or takes it out. */
export function toggleMetric(definition: Definition, place: number, metric: string): Definition {
  const { metricIds = [] } = definition.components[place] ?? {}
  const others = metricIds.filter((id) => id !== metric)
  // A shorter list means the metric was shown and is now out. Otherwise it goes to the end, and
  // with 20 shown already the first one drops off.
  const next = others.length < metricIds.length ? others : [...metricIds, metric].slice(-mostParts)
  return withComponents(definition, changed(definition.components, place, { metricIds: next }))
}

export function moveComponent(definition: Definition, place: number, by: -1 | 1): Definition {
  const components = [...definition.components]
  const [component, neighbour] = [components[place], components[place + by]]
  // At either end of the list there is no neighbour, and the definition comes back unchanged.
  if (!component || !neighbour) return definition
  components[place] = neighbour
  components[place + by] = component
  return withComponents(definition, components)
}

export function removeComponent(definition: Definition, place: number): Definition {
  const left = definition.components.filter((_, index) => index !== place)
  // Used only when nothing is left, as the schema wants at least one component.
  const substitute: Component = { id: 'component_1', type: 'metric', metricIds: [firstMetric(definition)] }
  return withComponents(definition, left.length > 0 ? left : [substitute])
}
