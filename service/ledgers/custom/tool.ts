/*
 * Lets the agent propose a new or changed custom ledger, which is written only after the user
 * confirms. The input is checked and cut down to a payload by preview, put into words for the user
 * by card, and handed to saveCustomLedger by apply. Time passes between proposal and confirmation,
 * so saving repeats the checks on room and version.
 */
import { z } from 'zod'
import {
  CustomLedgerComponentTypes,
  CustomLedgerDefinition,
  CustomLedgerTemplates,
  rangeText,
} from '#domain/ledgers/custom/definition.ts'
import { AggregationLabels, CustomLedgerMetrics, metricLabel } from '#domain/ledgers/custom/metrics.ts'
import { sourceLabel } from '#domain/ledgers/custom/sources.ts'
import { labelIn } from '#domain/options.ts'
import { oneLine } from '#domain/text.ts'
import { changesOf, fieldsOf, tool, unsaid, type Words } from '../../agent/index.ts'
import { refuse } from '../../core/refusal.ts'
import { checkRoom, checkVersion, customLedger, saveCustomLedger } from './views.ts'

/**
 * Cleaning comes before the length checks, so a name of nothing but spaces is refused as missing
 * and the limit counts the cleaned text.
 */
const Name = z.string('请填写账本名称').overwrite(oneLine).min(1, '请填写账本名称').max(160, '账本名称最多 160 个字符')

/**
 * Serves as the payload and as the base of the input. Without a viewId it means a new ledger.
 */
const Saved = z.object({
  viewId: z.uuid('请从列表中重新选择账本').optional().describe('修改已有账本时填写'),
  expectedVersion: z.number().int().min(1).optional().describe('修改时所依据的版本'),
  name: Name,
  definition: CustomLedgerDefinition,
})

const metricsInWords = [...CustomLedgerMetrics].map(([id, { label }]) => `${id} ${label}`).join('，')

const typeLabel = labelIn(CustomLedgerComponentTypes, '')

/**
 * The label is taken as for a sum, and any other aggregation follows in brackets, so that a metric
 * listed with both sum and average can be told apart.
 */
const figureOf = ({ id, aggregation }: CustomLedgerDefinition['metrics'][number]): string =>
  metricLabel(id, 'sum') + (aggregation === 'sum' ? '' : `（${AggregationLabels[aggregation]}）`)

/**
 * Needs the definition itself because the order on phones holds only component ids, whose types
 * are looked up among its components. An id that is not found there is shown as it is.
 */
const wordsFor = ({ components }: CustomLedgerDefinition): Words<{ name: string } & CustomLedgerDefinition> => ({
  name: '名称',
  dataScope: ['数据期间', (dataScope) => rangeText({ dataScope })],
  metrics: ['指标', (metrics) => metrics.map(figureOf).join('、')],
  components: {
    label: '组件',
    title: ({ type }) => typeLabel(type),
    words: {
      type: unsaid,
      metricIds: ['指标', (ids) => ids.map((id) => metricLabel(id, 'sum')).join('、')],
      id: unsaid,
    },
  },
  template: ['模板', labelIn(CustomLedgerTemplates, '')],
  dataSource: ['数据来源', (sources) => sources.map(sourceLabel).join('、')],
  presentation: [
    '布局',
    ({ columns, gap, refreshMinutes }) => `${columns} 列，间距 ${gap}，每 ${refreshMinutes} 分钟刷新`,
  ],
  mobileFallback: [
    '手机上的顺序',
    ({ componentOrder: ids }) =>
      ids.map((id) => typeLabel(components.find((component) => component.id === id)?.type) || id).join('、'),
  ],
  // Have a single value each.
  schemaVersion: unsaid,
  dimensions: unsaid,
})

export const proposeCustomLedger = tool({
  name: 'propose_custom_ledger_view',
  title: '准备个性账本方案',
  description: `新建或修改个性账本：选择指标和组件，从已过账的账簿取数。用户确认后才保存。可用指标：${metricsInWords}。`,
  permission: 'ledger_views:manage',
  risk: 'write',
  plan: 'apply_custom_ledger_view',
  input: Saved.extend({
    operation: z.enum(['create', 'update']),
    sharingScope: z.literal('private').default('private'),
  }),
  payload: Saved,
  // A create drops any viewId and expectedVersion that came along, since a viewId in the payload
  // would make it an update.
  preview: async ({ db, input: { operation, viewId, expectedVersion, name, definition } }) => {
    if (operation === 'create') {
      await checkRoom(db)
      return { input: { name, definition } }
    }
    if (!viewId) throw refuse(422, 'CUSTOM_LEDGER_REQUIRED', '请说明要修改哪个个性账本')
    const view = await customLedger(db, viewId)
    checkVersion(view, expectedVersion)
    // The payload carries the version seen now even if the agent named none, so a save by somebody
    // else before the confirmation is noticed.
    return {
      input: { viewId, expectedVersion: view.latest_version ?? undefined, name, definition },
      subjects: [`custom ledger ${viewId}`],
    }
  },
  // A new ledger lists all its fields, while an update is compared with the latest saved name and
  // definition.
  card: async ({ db, input: { viewId, name, definition } }) => {
    const wanted = { name, ...definition }
    const words = wordsFor(definition)
    const everybody = { label: '可见范围', value: '本公司有权查看个性账本的成员' }
    if (!viewId) return { title: '新建个性账本', fields: [...fieldsOf(words, wanted), everybody] }
    const { latest_definition: latest, ...view } = await customLedger(db, viewId)
    return {
      title: `修改个性账本“${view.name}”`,
      fields: [...changesOf(words, wanted, { name: view.name, ...latest }), everybody],
    }
  },
  apply: ({ db, member: { workspaceId }, userId, now, input }) =>
    saveCustomLedger(db, { workspaceId, userId, now }, input),
})
