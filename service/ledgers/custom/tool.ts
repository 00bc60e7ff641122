import { z } from 'zod'
import { CustomLedgerComponentTypes, CustomLedgerDefinition, rangeText } from '#domain/ledgers/custom/definition.ts'
import { CustomLedgerMetrics, metricLabel } from '#domain/ledgers/custom/metrics.ts'
import { labelIn } from '#domain/options.ts'
import { oneLine } from '#domain/text.ts'
import { tool } from '../../agent/index.ts'
import { refuse } from '../../core/refusal.ts'
import { checkRoom, checkVersion, customLedger, saveCustomLedger } from './views.ts'

const Name = z.string('请填写账本名称').overwrite(oneLine).min(1, '请填写账本名称').max(160, '账本名称最多 160 个字符')

const Saved = z.object({
  viewId: z.uuid('请从列表中重新选择账本').optional().describe('修改已有账本时填写'),
  expectedVersion: z.number().int().min(1).optional().describe('修改时所依据的版本'),
  name: Name,
  definition: CustomLedgerDefinition,
})

const metricsInWords = [...CustomLedgerMetrics].map(([id, { label }]) => `${id} ${label}`).join('，')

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
  preview: async ({ db, input: { operation, viewId, expectedVersion, name, definition } }) => {
    if (operation === 'create') {
      await checkRoom(db)
      return { input: { name, definition }, summary: [`新建个性账本“${name}”`, ...inWords(definition)].join('\n') }
    }
    if (!viewId) throw refuse(422, 'CUSTOM_LEDGER_REQUIRED', '请说明要修改哪个个性账本')
    const view = await customLedger(db, viewId)
    checkVersion(view, expectedVersion)
    const renamed = view.name === name ? '' : `，原名称“${view.name}”`
    const version = (view.latest_version ?? 0) + 1
    return {
      input: { viewId, expectedVersion: view.latest_version ?? undefined, name, definition },
      subjects: [`custom ledger ${viewId}`],
      summary: [`把个性账本“${name}”保存为第 ${version} 版${renamed}`, ...inWords(definition)].join('\n'),
    }
  },
  apply: ({ db, member: { workspaceId }, userId, now, input }) =>
    saveCustomLedger(db, { workspaceId, userId, now }, input),
})

const typeLabel = labelIn(CustomLedgerComponentTypes, '')

const inWords = (definition: CustomLedgerDefinition): string[] => [
  `数据期间：${rangeText(definition)}`,
  `指标：${definition.metrics.map(({ id, aggregation }) => metricLabel(id, aggregation)).join('、')}`,
  `组件：${definition.components.map(({ type }) => typeLabel(type)).join('、')}`,
  '本公司有权查看个性账本的成员都能看到',
]
