/*
 * Lists what the legal area adds to the page index: one shortcut to `/legal` with the words it
 * goes by, and two agent entries, `contract` and `litigation`, that name their capabilities and
 * actions. It is plain data without logic, checked against `PageIndex` by `satisfies`.
 */
import type { PageIndex } from '../page-index-type.ts'

/**
 * `contracts.find_candidates`, `contracts.propose_upsert` and `contracts.upsert` stand under both
 * agent entries, so whoever renames one has to change it twice.
 */
export const legalIndex = {
  shortcuts: [
    {
      rank: 16,
      id: 'legal',
      subtitle: '合同与法律事务',
      path: '/legal',
      keywords: [
        ...[
          '法务中心',
          '合同审查',
          '合同生成',
          '合同台账',
          '合同管理',
          '催款函',
          '经营合规',
          '律师函',
          '诉讼',
          '法律咨询',
        ],
        ...['legal', 'contract'],
      ],
    },
  ],
  agent: {
    contract: {
      kind: 'non_agent',
      paths: ['/contracts', '/legal'],
      capabilities: ['contracts.find_candidates'],
      actions: ['contracts.propose_upsert', 'contracts.upsert'],
    },
    litigation: {
      kind: 'non_agent',
      capabilities: [
        'litigation.cases.list',
        'litigation.case.context',
        'litigation.parties.list',
        'litigation.tasks.list',
        'litigation.evidence.list',
        'litigation.sources.list_pins',
        'litigation.court_receipts.list',
        'contracts.find_candidates',
      ],
      actions: [
        'litigation.parties.propose',
        'litigation.tasks.propose',
        'litigation.evidence.propose_index',
        'litigation.sources.propose_pin',
        'litigation.sources.verify_pin',
        'litigation.court_receipts.record',
        'litigation.case.propose_stage',
        'contracts.propose_upsert',
        'contracts.upsert',
      ],
    },
  },
} satisfies PageIndex
