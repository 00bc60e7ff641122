/*
 * Declares four pages by path. The root shares its name and description with the dashboard, but
 * only the dashboard names readers; the root and /tab-test carry a screen value.
 */
import type { PageRows } from '../page-rows.ts'

export const homePages = {
  '/': { name: '经营概览', description: '财务数据概览与关键指标', screen: 'elsewhere' },
  '/dashboard': {
    name: '经营概览',
    description: '财务数据概览与关键指标',
    tab: 'dashboard', // Those of its sections.
    readers: ['reports:view', 'entries:edit', 'workspace:editsettings'],
  },
  '/search': {
    name: '搜索结果',
    description: '跨功能、科目和凭证查找工作区内容',
    tab: 'reports',
    icon: 'magnifying-glass',
  },
  '/tab-test': { name: '经营概览', tab: 'dashboard', screen: 'to come' },
} as const satisfies PageRows
