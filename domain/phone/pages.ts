/*
 * Gives seven phone paths their names and, where set, tab, icon and readers; `as const satisfies`
 * checks the rows yet keeps each path and value a literal type.
 */
import type { PageRows } from '../page-rows.ts'

export const phonePages = {
  '/bookkeeping': { name: '账务中心', tab: 'bookkeeping', readers: ['entries:view'] },
  '/tax-hub': { name: '财税中心', tab: 'reports', readers: ['tax:view'], icon: 'percent' },
  '/finance': { name: '财务中心', screen: 'elsewhere' },
  '/notifications': { name: '消息通知', tab: 'reports' },
  '/employee': { name: '员工中心', tab: 'reports', icon: 'users-three' },
  '/qr-scan': { name: '扫码登录', tab: 'settings' },
  '/more': { name: '更多', tab: 'settings' },
} as const satisfies PageRows
