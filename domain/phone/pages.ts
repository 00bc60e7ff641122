import type { PageRows } from '../page-rows.ts'

export const phonePages = {
  '/bookkeeping': { screen: 'to come', readers: ['entries:view'], tab: { type: 'bookkeeping', title: '账务中心' } },
  '/finance': { screen: 'elsewhere', title: '财务中心' },
  '/notifications': { screen: 'to come', tab: { type: 'reports', title: '通知中心' }, title: '消息通知' },
  '/employee': { screen: 'to come', tab: { type: 'reports', title: '员工中心' } },
  '/qr-scan': { screen: 'to come', tab: { type: 'settings', title: '扫码登录' } },
  '/more': { screen: 'to come', tab: { type: 'settings', title: '更多' } },
} as const satisfies PageRows
