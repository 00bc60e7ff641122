import { z } from 'zod'
import { tool } from '../../agent/index.ts'
import { toSource, usableHits } from './search.ts'

/** For a model that is asked about law in the middle of something else. */
export const searchKnowledge = tool({
  name: 'compliance_qa.search',
  title: '检索法规知识库',
  description:
    '检索已审核的法律、税务和劳动合规知识库。回答法规问题前先检索，每个问题各检索一次，只依据找到的条目作答并写明法律依据；条目没有回答问题或没有条目时说明没有可靠依据，不作具体判断',
  permission: 'ai:use',
  risk: 'read',
  input: z.object({ question: z.string().trim().min(1).max(500).describe('用户的一个问题，保留原话') }),
  read: async ({ db, now, input: { question } }) => {
    // A single one: what stands below the answer as its source is then what the model has read.
    const [best] = await usableHits(db, now, question)
    if (!best?.isSure) return { data: { entry: null }, text: '知识库中没有可靠的依据。', reply: { sources: [] } }
    const { question: title, answer, legalBasis } = best.item
    return {
      data: { entry: { question: title, answer, legal_basis: legalBasis } },
      text: `**${title}**\n\n${answer}`,
      reply: { sources: [toSource({ item: best.item, channels: ['lexical'] })] },
    }
  },
})
