/*
 * Offers the agent one read-only tool that answers how something is done from the help pages. A
 * sentence is first turned into a question, or passed over; the question is then looked up and
 * answered both as data and as text with a link to the page.
 */
import { z } from 'zod'
import { type AgentTool, tool } from '../agent/index.ts'
import { companyJurisdiction } from '../core/companies/jurisdiction.ts'
import { helpFor } from './pages.ts'

/** What people ask to be done, as against what they ask about. */
const act = /新[增建]|添加|登记|录入|导入|上传|生成|计提|结转|删除?|作废|盘点|汇算清缴|操作日志/

const findHelp = tool({
  name: 'help.find',
  title: '查找帮助',
  description: '在帮助中心查找产品的操作步骤；用户问“怎么做”“在哪里”时使用，并在回答中保留帮助页面的链接',
  permission: 'ai:use',
  isBasic: true,
  risk: 'read',
  input: z.object({ question: z.string().trim().min(1).max(200).describe('要做的事，如“新增科目”') }),
  asked: ({ sentence, isByHand }) => {
    // By hand, a word of action such as 导入 is enough without 怎么, but the tool takes the sentence
    // just when helpFor finds a page.
    if (isByHand && act.test(sentence.text)) {
      const [question = ''] = sentence.left
      sentence.takeAllBut([])
      return helpFor(question) && { input: { question } }
    }
    // The lookahead keeps out 怎么样 and 怎么回事, which ask about a state and not about steps.
    if (!sentence.has(/怎么(?!样|回事)|怎样|如何|在哪里?|哪里可以|什么地方/)) return undefined
    sentence.has(/操作|设置|才能|可以|能够?/)
    sentence.days()
    const question = sentence.rest()
    return question !== '' && { input: { question } }
  },
  read: async ({ db, input: { question } }) => {
    // The lookup here also gets the company's jurisdiction, which the one by hand above goes
    // without.
    const help = helpFor(question, await companyJurisdiction(db))
    if (!help) {
      return {
        data: { found: false },
        text: `帮助中心没有关于“${question}”的说明。请换一种说法，或按 Ctrl+K 搜索页面。`,
      }
    }
    const { page, sections } = help
    const [first, ...others] = sections.map(({ title, text }) => `**${title}**\n\n${text}`)
    return {
      data: { found: true, title: page.title, href: page.path, text: page.text },
      text: [first, ...others, `完整说明见帮助页面 [${page.title}](${page.path})。`].filter(Boolean).join('\n\n'),
    }
  },
})

export const helpTools: AgentTool[] = [findHelp]
