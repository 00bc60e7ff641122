import { type PageRows, readersOfBooks } from '../page-rows.ts'

export const periodEndPages = {
  '/finance-checks': {
    readers: readersOfBooks,
    icon: 'list-checks',
    tab: { type: 'reports', title: '账务核对' },
    header: { title: '账务核对', description: '核对余额方向、待处理凭证与重复流水' },
  },
  '/period-end': {
    readers: ['period:view'],
    icon: 'calendar-dots',
    tab: { type: 'reports', title: '期末处理' },
    header: { title: '期末处理', description: '月末结转、年度结账' },
  },
} as const satisfies PageRows
