import type { PageRows } from '../page-rows.ts'

export const workspacesPages = {
  '/settings/workspace': { readers: ['workspace:viewsettings'], tab: { type: 'settings', title: '工作区设置' } },
  '/settings/workspace/:tab': {},
  '/settings/workspace/general': { screen: 'elsewhere', title: '基本信息' },
  '/settings/workspace/accounting': { screen: 'elsewhere', title: '会计设置' },
  '/settings/workspace/members': { screen: 'elsewhere', readers: ['members:view'], title: '团队成员' },
  '/settings/workspace/ai': { screen: 'elsewhere', readers: ['ai:view'], title: 'AI 配置' },
  '/settings/workspace/agent-conversation': { screen: 'elsewhere', readers: ['ai:view'], title: 'AI 对话' },
  '/settings/workspace/tax-calendar': { screen: 'elsewhere', readers: ['tax:view'] },
  '/settings/workspace/audit-logs': { screen: 'elsewhere', readers: ['audit:view'] },
  '/settings/workspace/language': { screen: 'elsewhere', title: '语言设置' },
  '/workspace/select': {
    screen: 'elsewhere',
    header: { title: '选择工作空间', description: '切换或创建工作空间' },
    title: '切换工作区',
  },
} as const satisfies PageRows
