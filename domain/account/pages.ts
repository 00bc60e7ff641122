/*
 * Maps each account route to its name and its place among the pages. `as const` keeps the values
 * literal, while `satisfies` checks them against PageRows.
 */
import type { PageRows } from '../page-rows.ts'

export const accountPages = {
  '/settings': { name: '设置', description: '系统偏好设置和配置', tab: 'settings' },
  '/settings/account': { name: '账户设置', sectionOf: '/settings' },
  '/settings/account/:tab': {},
  '/settings/account/profile': { name: '个人资料', screen: 'above' },
  '/settings/account/security': { name: '安全设置', screen: 'above' },
  '/settings/account/notifications': { name: '通知设置', screen: 'above' },
  '/settings/account/data-privacy': { name: '数据与隐私', screen: 'above' },
  '/me': { screen: 'elsewhere', name: '我的' },
} as const satisfies PageRows
