/*
 * Checks which notice closes an answer, depending on its module, its sources and whether rules
 * made it. The pattern is anchored at the end, so labels before the notice don't matter.
 */
import { expect, it } from 'vitest'
import type { AgentMessage } from '#domain/agent/conversations/records.ts'
import { BuiltInRules } from '#domain/ai/labels.ts'
import { aboutAnswer } from './about-answer.ts'

const byRules = { intent: BuiltInRules }
const ofKnowledge = '以上内容由知识库整理，仅供参考，不构成法律意见。'
const ofLaw = '以上内容由人工智能生成，仅供参考，不构成法律意见。'

// Each row overrides a general assistant message. An empty sources array already counts as law,
// since presence decides and not length.
it.each<[string, Partial<AgentMessage>, string]>([
  ['law, from its entries', { module: 'compliance_qa', sources: [], ...byRules }, ofKnowledge],
  ['law, asked among other things', { sources: [], ...byRules }, ofKnowledge],
  ['law, by a model', { module: 'compliance_qa' }, ofLaw],
  ['a contract, by rules', { module: 'contract_review', ...byRules }, ofLaw],
  ['the books, by rules', byRules, '未调用人工智能模型，仅供参考，请结合实际情况判断。'],
  ['the books, by a model', {}, '以上内容由人工智能生成，仅供参考，不构成专业意见。'],
])('says below an answer about %s what it is worth', (_, answer, notice) =>
  expect(aboutAnswer({ role: 'assistant', content: '', module: 'general', timestamp: '', ...answer })).toMatch(
    new RegExp(`${notice}$`),
  ),
)
