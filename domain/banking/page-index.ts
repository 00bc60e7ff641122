import type { PageIndex } from '../page-index-type.ts'

export const bankingIndex = {
  shortcuts: [
    {
      rank: 6,
      id: 'invoices',
      subtitle: '发票开具与管理',
      path: '/invoices',
      keywords: ['发票', 'invoice'],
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
      keywords: ['发票勾选确认', '发票对账', '发票认证', '发票勾选', 'invoice reconciliation'],
    },
    {
      rank: 7,
      id: 'reconciliation',
      subtitle: '银行流水匹配',
      path: '/reconciliation',
      keywords: ['对账', '流水', 'reconcile'],
    },
    {
      rank: 33,
      id: 'reconciliation-reports',
      subtitle: '银行对账报告',
      path: '/reconciliation-reports',
      keywords: ['对账报告', 'reconciliation report'],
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
