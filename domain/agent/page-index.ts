import type { PageIndex } from '../page-index-type.ts'

export const agentIndex = {
  shortcuts: [
    {
      rank: 2,
      id: 'bookkeeping',
      title: '智能记账',
      subtitle: '录入和生成凭证',
      path: '/agent',
      keywords: ['记账', 'bookkeeping'],
    },
    {
      rank: 19,
      id: 'agent',
      title: 'AI 助手',
      subtitle: '智能问答与记账协作',
      path: '/agent',
      keywords: ['ai', '助手', 'agent', '智能记账'],
    },
    {
      rank: 20,
      id: 'skills',
      title: 'Skill 市场',
      subtitle: '浏览、启用与管理工作区 Skill',
      path: '/skills',
      keywords: ['skill', '技能', 'skill 市场', '专业能力', '能力中心', 'skill hub', '插件市场'],
    },
  ],
  agent: {
    agent: { kind: 'agent', paths: ['/agent'] },
    skill_hub: { kind: 'read_only', paths: ['/skills'] },
    non_agent: { kind: 'non_agent' },
    generic: { kind: 'read_only' },
  },
} satisfies PageIndex
