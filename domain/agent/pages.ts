/*
 * Describes three pages by path. Two name a tab and `ai:view` as readers; '/chatbot' names a
 * screen instead.
 */
import type { PageRows } from '../page-rows.ts'

export const agentPages = {
  '/agent': {
    name: 'AI 助手',
    description: '智能记账、法律咨询、合同审查等 AI 服务',
    tab: 'agent',
    readers: ['ai:view'],
  },
  '/chatbot': { name: 'AI 助手', description: '智能问答与任务执行', screen: 'elsewhere' },
  '/skills': {
    name: 'Skill 市场',
    description: '浏览、启用与管理当前工作区可用的 Skill',
    tab: 'skill-market',
    readers: ['ai:view'],
  },
} as const satisfies PageRows
