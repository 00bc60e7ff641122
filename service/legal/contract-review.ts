import { z } from 'zod'
import { ReviewClauseTypes, ReviewContractTypes, ReviewPerspectives } from '#domain/legal/catalogues.ts'
import { labelIn, type Option, valuesOf } from '#domain/options.ts'
import { type ChatModule, tool } from '../agent/index.ts'

const codes = (options: readonly Option[]) => options.map(({ value, label }) => `${value} ${label}`).join('、')
const Clause = z.enum(valuesOf(ReviewClauseTypes)).describe(codes(ReviewClauseTypes))
const Words = z.string().max(4000)

const reportReview = tool({
  name: 'contract_review.report',
  title: '整理审查结果',
  description: '交出合同审查的结果：逐条风险和缺失条款。读完合同后调用一次，然后用几句话总结。',
  permission: 'contracts:review',
  risk: 'read',
  input: z.object({
    contract_type: z.enum(valuesOf(ReviewContractTypes)).describe(codes(ReviewContractTypes)),
    risks: z
      .array(
        z.object({
          clause_type: Clause,
          level: z.enum(['red', 'yellow', 'green']).describe('red 高风险、yellow 注意、green 正常'),
          content: Words.describe('合同原文'),
          reason: Words,
          suggestion: Words,
        }),
      )
      .max(200),
    missing_clauses: z
      .array(z.object({ clause_type: Clause, importance: z.enum(['high', 'medium', 'low']), reason: Words }))
      .max(50),
  }),
  read: async ({ input }) => {
    const count = (wanted: string) => input.risks.filter(({ level }) => level === wanted).length
    return {
      data: { high_risks: count('red'), points_to_note: count('yellow'), missing: input.missing_clauses.length },
      text: `${count('red')} 项高风险，${count('yellow')} 项注意事项。`,
      reply: input,
    }
  },
})

/** Reads a contract for one of its sides. */
export const contractReview: ChatModule = {
  name: 'contract_review',
  permission: 'contracts:review',
  task: 'contract_review',
  instructions: ({ review_perspective: side = 'neutral', review_custom_prompt: wish }) =>
    [
      `现在审查用户提供的合同，立场：${labelIn(ReviewPerspectives, '中立')(side)}。逐条判断风险，指出缺失的条款，引用合同原文。`,
      '没有读到合同内容时，请用户上传合同，不要凭空审查。追问时依据已经审查的合同回答。',
      wish && `用户特别关注：“${wish}”`,
    ]
      .filter(Boolean)
      .join('\n'),
  tools: [reportReview],
  withoutModel: '合同审查需要 AI 模型。请由管理员在“AI 配置”中开启，或先请律师审阅合同。',
}
