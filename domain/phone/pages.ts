import type { PageRows } from '../page-rows.ts'

export const phonePages = {
  '/bookkeeping': { readers: ['entries:view'], tab: { type: 'bookkeeping', title: '账务中心' } },
  '/tax-hub': { readers: ['tax:view'], icon: 'percent', tab: { type: 'reports', title: '财税中心' } },
  '/finance': { screen: 'elsewhere', title: '财务中心' },
  '/notifications': { tab: { type: 'reports', title: '通知中心' }, title: '消息通知' },
  '/employee': { icon: 'users-three', tab: { type: 'reports', title: '员工中心' } },
  '/qr-scan': { tab: { type: 'settings', title: '扫码登录' } },
  '/more': { tab: { type: 'settings', title: '更多' } },
} as const satisfies PageRows
