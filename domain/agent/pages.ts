import type { PageRows } from '../page-rows.ts'

export const agentPages = {
  '/agent': {
    readers: ['ai:view'],
    tab: { type: 'agent', title: 'AI 助手' },
    header: { title: 'AI 助手', description: '智能记账、法律咨询、合同审查等 AI 服务' },
  },
  '/chatbot': { screen: 'elsewhere', header: { title: 'AI 助手', description: '智能问答与任务执行' }, title: 'AI助手' },
  '/skills': {
    screen: 'to come',
    readers: ['ai:view'],
    tab: { type: 'skill-market', title: 'Skill 市场' },
    header: { title: 'Skill 市场', description: '浏览、启用与管理当前工作区可用的 Skill' },
  },
} as const satisfies PageRows
