/*
 * Holds the search entries for the pages of invoices and bank reconciliation, and beside them, for
 * an agent, two areas with their paths, capabilities and actions. It is plain data without logic,
 * and `satisfies` checks its shape against `PageIndex` while keeping the literal types of the
 * values.
 */
import type { PageIndex } from '../page-index-type.ts'

/**
 * Ranks don't follow the order of the list: 6 is followed by 41, and 7 stands fifth, so a moved
 * entry keeps its rank. The page for reconciling invoices lies under `/invoices`, not under
 * `/reconciliation`, which is for bank lines. A path changed in a shortcut may also stand under
 * `agent`, where it is written out again.
 */
export const bankingIndex = {
  shortcuts: [
    {
      rank: 6,
      id: 'invoices',
      subtitle: '发票开具与管理',
      path: '/invoices',
      keywords: ['发票管理', '进项发票', '销项发票', '专票', '普票', '导入发票', 'invoice'],
    },
    {
      rank: 41,
      id: 'new-invoice',
      subtitle: '新增增值税发票记录',
      path: '/invoices/new',
      keywords: ['新建发票', '添加发票', '登记发票', 'new invoice'],
    },
    {
      rank: 31,
      id: 'invoice-statistics',
      subtitle: '发票数据统计分析',
      path: '/invoices/statistics',
      keywords: ['发票统计', '统计', 'invoice statistics'],
    },
    {
      rank: 32,
      id: 'invoice-reconciliation',
      subtitle: '发票认证与对账',
      path: '/invoices/reconciliation',
      keywords: ['发票勾选确认', '发票对账', '发票匹配', '发票认证', '发票勾选', 'invoice reconciliation'],
    },
    {
      rank: 7,
      id: 'reconciliation',
      subtitle: '银行流水匹配',
      path: '/reconciliation',
      keywords: [
        '银行账户',
        '银行账号',
        '开户行',
        '银行流水',
        '导入流水',
        '银行对账单',
        '资金结算',
        '回单',
        'reconcile',
        'bank',
      ],
    },
    {
      rank: 33,
      id: 'reconciliation-reports',
      subtitle: '银行对账报告',
      path: '/reconciliation-reports',
      keywords: ['银行余额调节表', '余额调节表', 'reconciliation report'],
    },
  ],
  agent: {
    invoice: {
      kind: 'non_agent',
      paths: ['/invoices'],
      capabilities: ['invoices.query'],
      actions: ['invoices.create', 'invoices.update'],
    },
    reconciliation: {
      kind: 'non_agent',
      paths: ['/reconciliation-reports', '/reconciliation'],
      capabilities: ['reconciliation_records.query', 'reconciliation_matches.find_candidates'],
      actions: ['reconciliation_records.generate', 'reconciliation_matches.match', 'reconciliation_matches.unmatch'],
    },
  },
} satisfies PageIndex
