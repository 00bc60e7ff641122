/*
 * Describes the period-end and finance checks pages for the page index: rank, path and the words
 * that belong to each, with synonyms in Chinese and English.
 */
import type { PageIndex } from '../page-index-type.ts'

/**
 * Checking with satisfies keeps the literal ids and paths in the type; only /period-end has an
 * agent entry.
 */
export const periodEndIndex = {
  shortcuts: [
    {
      rank: 21,
      id: 'period-end',
      subtitle: '结账与期末检查',
      path: '/period-end',
      keywords: [
        ...[
          '损益结转',
          '结转损益',
          '月末结账',
          '月结',
          '年度结账',
          '年结',
          '关账',
          '反结账',
          '重新开启',
          '关闭会计期间',
          '计提折旧',
        ],
        'period end',
      ],
    },
    {
      rank: 44,
      id: 'finance-checks',
      subtitle: '余额方向、待处理凭证与重复流水',
      path: '/finance-checks',
      keywords: ['对账检查', '查错', '账务检查', '重复凭证', 'finance check'],
    },
  ],
  agent: {
    period_end: {
      kind: 'non_agent',
      paths: ['/period-end'],
      capabilities: ['accounting_periods.query'],
      actions: ['accounting_periods.initialize', 'accounting_periods.close', 'accounting_periods.reopen'],
    },
  },
} satisfies PageIndex
