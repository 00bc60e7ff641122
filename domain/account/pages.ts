import type { PageRows } from '../page-rows.ts'

export const accountPages = {
  '/settings': {
    tab: { type: 'settings', title: '设置' },
    header: { title: '设置', description: '系统偏好设置和配置' },
  },
  '/settings/account': { tab: { type: 'settings', title: '账户设置' } },
  '/settings/account/:tab': {},
  '/settings/account/security': { screen: 'elsewhere', title: '安全设置' },
  '/me': { screen: 'elsewhere', title: '我的' },
} as const satisfies PageRows
