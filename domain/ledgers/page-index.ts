/*
 * Lists the ledger and report pages twice as plain data: as shortcuts with a rank and search
 * words, and as agent groups that tie paths to capabilities and actions. The path links the two
 * lists, and ledgersPages has the same paths as its keys, so a renamed path has to change in each
 * of them. Nothing here runs; the type import is only for checking.
 */
import type { PageIndex } from '../page-index-type.ts'

/**
 * Ranks, not positions, carry the order: custom-ledgers has 43 but stands between 13 and 14.
 * Search words may repeat, as 出纳 does for both the cash and the bank journal. The reports group
 * also covers /finance-checks, which has no shortcut here. With satisfies, the shape is checked
 * without widening the object to PageIndex.
 */
export const ledgersIndex = {
  shortcuts: [
    {
      rank: 8,
      id: 'ledger',
      subtitle: '总账和明细账',
      path: '/ledger',
      keywords: ['总账查询', '总分类账', '总账', '明细账查询', '科目余额', '账本', 'ledger'],
    },
    {
      rank: 9,
      id: 'trial-balance',
      subtitle: '查询科目余额',
      path: '/trial-balance',
      keywords: ['科目余额表', '余额表', '借贷平衡', 'trial balance'],
    },
    {
      rank: 10,
      id: 'cash-journal',
      subtitle: '查询现金收支明细',
      path: '/cash-journal',
      keywords: ['现金账', '现金流水', '出纳', 'cash journal'],
    },
    {
      rank: 11,
      id: 'bank-journal',
      subtitle: '查询银行收支明细',
      path: '/bank-journal',
      keywords: ['银行日记账', '银行账', '出纳', 'bank journal'],
    },
    {
      rank: 12,
      id: 'multi-column-ledger',
      subtitle: '多栏账簿查询',
      path: '/multi-column-ledger',
      keywords: ['多栏式账簿', '多栏明细账', '多栏账', '多栏式', 'multi column'],
    },
    {
      rank: 13,
      id: 'auxiliary-ledger',
      subtitle: '辅助核算明细查询',
      path: '/auxiliary-ledger',
      keywords: ['辅助账簿', '辅助核算明细账', '辅助核算账', '辅助账', '辅助核算', 'auxiliary ledger'],
    },
    {
      rank: 43,
      id: 'custom-ledgers',
      subtitle: '按分类查看已保存的经营账本',
      path: '/custom-ledgers',
      keywords: ['自定义账本', '经营账本', 'custom ledger'],
    },
    {
      rank: 14,
      id: 'reports',
      subtitle: '财务报表',
      path: '/reports',
      keywords: [
        '利润表',
        '损益表',
        '资产负债表',
        '现金流量表',
        '所有者权益变动表',
        '三大报表',
        '财务分析',
        '财务指标',
        'report',
      ],
    },
  ],
  agent: {
    ledger: {
      kind: 'non_agent',
      paths: [
        '/cash-journal',
        '/bank-journal',
        '/auxiliary-ledger',
        '/multi-column-ledger',
        '/custom-ledgers',
        '/ledger',
      ],
      capabilities: ['ledger.query_account_detail'],
      actions: ['bookkeeping.propose_entry', 'bookkeeping.update_draft_entry'],
    },
    reports: {
      kind: 'non_agent',
      paths: ['/finance-checks', '/trial-balance', '/reports'],
      capabilities: ['reports.financial_ratios'],
      actions: ['reports.prepare_export', 'reports.review_anomalies'],
    },
  },
} satisfies PageIndex
