import type { PageIndex } from '../page-index-type.ts'

export const periodEndIndex = {
  shortcuts: [
    {
      rank: 21,
      id: 'period-end',
      subtitle: '结账与期末检查',
      path: '/period-end',
      keywords: ['期末', '结账', 'period end'],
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
