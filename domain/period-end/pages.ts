/*
 * Gives both period-end pages their name, tab, icon and readers; /period-end asks for its own
 * permission, period:view.
 */
import { type PageRows, readersOfBooks } from '../page-rows.ts'

export const periodEndPages = {
  '/finance-checks': {
    name: '账务核对',
    description: '核对余额方向、待处理凭证与重复流水',
    tab: 'reports',
    readers: readersOfBooks,
    icon: 'list-checks',
  },
  '/period-end': {
    name: '期末处理',
    description: '月末结转、年度结账',
    tab: 'reports',
    readers: ['period:view'],
    icon: 'calendar-dots',
  },
} as const satisfies PageRows
