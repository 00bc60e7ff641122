import type { PageRows } from '../page-rows.ts'

export const accountPages = {
  '/settings': { name: '设置', description: '系统偏好设置和配置', tab: 'settings' },
  '/settings/account': { name: '账户设置', tab: 'settings' },
  '/settings/account/:tab': {},
  '/settings/account/security': { name: '安全设置', screen: 'elsewhere' },
  '/me': { name: '我的', screen: 'elsewhere' },
} as const satisfies PageRows
