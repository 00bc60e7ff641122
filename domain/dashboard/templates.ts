/*
 * Builds ready-made home page layouts from the section and card catalogues. Each template names
 * what it shows, in display order; whatever else its catalogue holds is appended as hidden, so a
 * layout has an entry for every section and card.
 */
import {
  DashboardKpiCatalogue,
  type DashboardKpiId,
  DashboardSectionCatalogue,
  type DashboardSectionId,
} from './catalogue.ts'
import type { DashboardLayoutEntry } from './layout.ts'

export interface DashboardTemplate {
  id: string
  name: string
  layout: DashboardLayoutEntry[]
}

/**
 * The keys match the template ids below. As the type is a plain string record, the compiler won't
 * notice a template without a label.
 */
export const DashboardTemplateLabels: Readonly<Record<string, string>> = {
  default: '默认视角',
  boss: '老板视角',
  accountant: '会计视角',
  cashier: '出纳视角',
}

/** Those that are named, in this order, and the others hidden behind them: ties couldn't be moved. */
const placed = <Id extends string>(catalogue: readonly { id: Id }[], shown: readonly Id[]): DashboardLayoutEntry[] => {
  const hidden = catalogue.map(({ id }) => id).filter((id) => !shown.includes(id))
  // Shown ids come first, so comparing the position with their number decides visibility: with
  // five cards named, orders 0 to 4 are visible and 5 onwards hidden. An id named twice would get
  // two entries, which `DashboardLayout` refuses.
  return [...shown, ...hidden].map((id, order) => ({ id, visible: order < shown.length, order }))
}

/**
 * Sections and cards are each numbered from 0, so orders repeat between the two groups.
 * `resolveDashboardSections` looks up sections and ledger tiles alone, so a card's order doesn't
 * move a section.
 */
const template = (
  name: string,
  sections: readonly DashboardSectionId[],
  cards: readonly DashboardKpiId[],
): DashboardTemplate => ({
  id: name,
  name,
  layout: [...placed(DashboardSectionCatalogue, sections), ...placed(DashboardKpiCatalogue, cards)],
})

/** What only shows when there is something to say. */
const notices = [
  'taxpayer-threshold-alert',
  'tax-compliance-alert',
  'period-init-alert',
  'tax-reminders',
  'annual-settlement',
  'onboarding-checklist',
] as const satisfies readonly DashboardSectionId[]

export const dashboardTemplates: readonly DashboardTemplate[] = [
  template(
    'default',
    DashboardSectionCatalogue.map(({ id }) => id),
    DashboardKpiCatalogue.map(({ id }) => id),
  ),
  template(
    'boss',
    [...notices, 'financial-health', 'smart-recommendations', 'kpi-cards', 'main-chart', 'todos'],
    ['cash', 'revenue', 'profit', 'expenses', 'receivables'],
  ),
  template(
    'accountant',
    [...notices, 'todos', 'kpi-cards', 'smart-recommendations', 'financial-health', 'main-chart'],
    ['pending_entries', 'unmatched_bank', 'receivables', 'cash', 'revenue', 'expenses', 'profit', 'ai_generated'],
  ),
  template(
    'cashier',
    [...notices, 'kpi-cards', 'todos', 'financial-health', 'smart-recommendations', 'main-chart'],
    ['cash', 'unmatched_bank', 'receivables', 'expenses'],
  ),
]
