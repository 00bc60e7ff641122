/*
 * Maps the paths of the workspace settings and of the workspace picker to their names, their
 * readers' permissions and their kind of screen. The literal types survive the check against
 * PageRows.
 */
import type { PageRows } from '../page-rows.ts'

/**
 * Paths such as '/settings/workspace/general' also fit the ':tab' pattern, whose row is empty, so
 * a lookup has to prefer the literal path to find a name.
 */
export const workspacesPages = {
  '/settings/workspace': { name: '工作区设置', sectionOf: '/settings', readers: ['workspace:viewsettings'] },
  '/settings/workspace/:tab': {},
  '/settings/workspace/general': { name: '基本信息', screen: 'above' },
  '/settings/workspace/accounting': { name: '会计设置', screen: 'above' },
  '/settings/workspace/members': { name: '团队成员', screen: 'above', readers: ['members:view'] },
  '/settings/workspace/ai': { name: 'AI 配置', screen: 'above', readers: ['ai:view'] },
  '/settings/workspace/agent-conversation': { name: 'AI 对话', screen: 'above', readers: ['ai:view'] },
  '/settings/workspace/tax-calendar': {
    name: '税务日历',
    screen: 'above',
    readers: ['tax:view'],
    isMainlandOnly: true,
  },
  '/settings/workspace/audit-logs': { name: '操作日志', screen: 'above', readers: ['audit:view'] },
  '/settings/workspace/view': { name: '视图设置', screen: 'above' },
  '/settings/workspace/language': { name: '语言设置', screen: 'elsewhere' },
  '/workspace/select': { name: '选择工作区', description: '切换或创建工作区', screen: 'elsewhere' },
} as const satisfies PageRows
