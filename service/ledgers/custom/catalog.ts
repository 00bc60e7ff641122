/*
 * Builds the definitions that a new custom ledger can start from. Each begins as the default
 * definition for the given day and template, then its own sources, metrics and components are laid
 * over that, and last the order on phones is taken from those same components, so the two cannot
 * drift apart.
 */
import type { Day } from '#domain/dates.ts'
import type { CustomLedgerTemplate } from '#domain/ledgers/custom/api.ts'
import {
  type CustomLedgerDefinition,
  CustomLedgerTemplates,
  defaultCustomLedgerDefinition,
  type TemplateId,
} from '#domain/ledgers/custom/definition.ts'

/**
 * The parts in which templates differ; whatever is not picked here comes from the default
 * definition.
 */
type Content = Pick<CustomLedgerDefinition, 'dataSource' | 'metrics' | 'components'>

/**
 * A metric may stand here once for each aggregation, as revenue does with sum and average.
 * Components name metrics by id alone, and each id they name is also among the metrics of its
 * template.
 */
const contents: Record<TemplateId, Content> = {
  strategic_operations: {
    dataSource: ['general_ledger'],
    metrics: [
      { id: 'revenue', aggregation: 'sum' },
      { id: 'revenue', aggregation: 'average' },
      { id: 'expense', aggregation: 'sum' },
      { id: 'expense', aggregation: 'average' },
      { id: 'receivable', aggregation: 'balance' },
      { id: 'payable', aggregation: 'balance' },
    ],
    components: [
      { id: 'component_1', type: 'metric', metricIds: ['revenue', 'expense'] },
      { id: 'component_2', type: 'table', metricIds: ['revenue', 'expense'] },
      { id: 'component_3', type: 'status', metricIds: ['receivable', 'payable'] },
    ],
  },
  cashflow_stability: {
    dataSource: ['general_ledger', 'bank_journal'],
    metrics: [
      { id: 'cash_balance', aggregation: 'balance' },
      { id: 'expense', aggregation: 'average' },
      { id: 'receivable', aggregation: 'balance' },
      { id: 'payable', aggregation: 'balance' },
    ],
    components: [
      { id: 'component_1', type: 'metric', metricIds: ['cash_balance', 'expense'] },
      { id: 'component_2', type: 'table', metricIds: ['cash_balance', 'receivable', 'payable'] },
      { id: 'component_3', type: 'status', metricIds: ['receivable', 'payable'] },
    ],
  },
}

/** What a new ledger can begin with. */
export const customLedgerTemplates = (today: Day): CustomLedgerTemplate[] =>
  CustomLedgerTemplates.map(({ value: id, label: name }) => ({
    id,
    name,
    definition: {
      ...defaultCustomLedgerDefinition(today, id),
      ...contents[id],
      mobileFallback: { mode: 'stack', componentOrder: contents[id].components.map((component) => component.id) },
    },
  }))
