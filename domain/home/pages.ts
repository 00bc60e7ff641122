import type { PageRows } from '../page-rows.ts'

export const homePages = {
  '/': { screen: 'elsewhere', header: { title: '经营概览', description: '财务数据概览与关键指标' }, title: '工作台' },
  '/dashboard': {
    // Those of its sections.
    readers: ['reports:view', 'entries:edit', 'workspace:editsettings'],
    tab: { type: 'dashboard', title: '经营概览' },
    header: { title: '经营概览', description: '财务数据概览与关键指标' },
  },
  '/search': {
    icon: 'magnifying-glass',
    tab: { type: 'reports', title: '搜索结果' },
    header: { title: '搜索结果', description: '跨功能、科目和凭证查找工作区内容' },
  },
  '/tab-test': { screen: 'to come', tab: { type: 'dashboard', title: '经营概览' }, title: 'Tab测试' },
} as const satisfies PageRows
