/*
 * Offers two shortcuts, for the agent and the skill page, and tells under which route keys the
 * agent knows such pages. An entry without `paths` adds no address, so nothing finds it by path.
 */
import type { PageIndex } from '../page-index-type.ts'

export const agentIndex = {
  shortcuts: [
    {
      rank: 2,
      id: 'agent',
      subtitle: '智能问答与记账协作',
      path: '/agent',
      keywords: ['智能记账', '记账', '智能问答', '智能助手', '聊天', 'ai', '助手', 'agent', 'chatbot', 'bookkeeping'],
    },
    {
      rank: 20,
      id: 'skills',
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
