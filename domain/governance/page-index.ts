/*
 * Gives the appeals page a shortcut with its search words and an agent entry of kind non_agent;
 * satisfies checks both against PageIndex.
 */
import type { PageIndex } from '../page-index-type.ts'

export const governanceIndex = {
  shortcuts: [
    {
      rank: 37,
      id: 'appeals',
      subtitle: '对 AI 结果提出申诉，查看处理进度',
      path: '/appeals',
      keywords: ['申诉中心', '投诉', 'AI 错误', '算法', 'appeal'],
    },
  ],
  agent: {
    appeals: {
      kind: 'non_agent',
      paths: ['/appeals'],
      capabilities: ['appeals.query'],
      actions: ['appeals.create', 'appeals.update'],
    },
  },
} satisfies PageIndex
