/*
 * Gives only the dashboard a shortcut, while the agent part also covers the search and tab-test
 * pages. Of these three entries, search alone is read_only.
 */
import type { PageIndex } from '../page-index-type.ts'

export const homeIndex = {
  shortcuts: [
    {
      rank: 1,
      id: 'dashboard',
      subtitle: '首页看板',
      path: '/dashboard',
      keywords: ['工作台', '首页', '主页', '关键指标', 'dashboard', 'home'],
    },
  ],
  agent: {
    dashboard: {
      kind: 'non_agent',
      paths: ['/dashboard'],
      capabilities: ['reports.dashboard_kpis'],
      actions: ['reports.prepare_export'],
    },
    search: { kind: 'read_only', paths: ['/search'] },
    tab_test: { kind: 'non_agent', paths: ['/tab-test'] },
  },
} satisfies PageIndex
