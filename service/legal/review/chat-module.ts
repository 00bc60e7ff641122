/*
 * Brings contract review into the chat, with a model and without. A request that names a review
 * becomes a follow-up question, another one submits a new review. In a conversation the model
 * hands its findings to the report tool, which passes them on unchanged as the reply. Without a
 * model, the first readable text is judged by rules and put into the input of that same tool, so
 * both ways end in one shape.
 */
import { z } from 'zod'
import { contractReaders } from '#domain/legal/readers.ts'
import {
  ReviewClauseTypeLabels,
  ReviewClauseTypes,
  ReviewContractTypeLabels,
  ReviewContractTypes,
  ReviewPerspectiveLabels,
  RiskLevels,
} from '#domain/legal/review/catalogues.ts'
import { type ChatModule, tool } from '../../agent/index.ts'
import { askAboutReview } from './follow-up.ts'
import { codes } from './judging/by-model.ts'
import { readByRules } from './judging/read-by-rules.ts'
import { submitReview } from './submit.ts'

const Clause = z.enum(ReviewClauseTypes).describe(codes(ReviewClauseTypeLabels))
/**
 * A longer text is refused together with the whole input; it isn't cut.
 */
const Words = z.string().max(4000)

/** In a conversation the review is a part of the answer. */
export const reportReview = tool({
  name: 'contract_review.report',
  title: '整理审查结果',
  description: '交出合同审查的结果：逐条风险和缺失条款。读完合同后调用一次，然后用几句话总结。',
  permission: contractReaders,
  risk: 'read',
  input: z.object({
    contract_type: z.enum(ReviewContractTypes).describe(codes(ReviewContractTypeLabels)),
    risks: z
      .array(
        z.object({
          clause_type: Clause,
          level: z.enum(RiskLevels).describe('red 高风险、yellow 注意、green 正常'),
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
  // Green items are in the reply but in neither count. Two red, one yellow and four green risks
  // with one missing clause give high_risks 2, points_to_note 1 and missing 1.
  read: async ({ input }) => {
    const count = (wanted: string) => input.risks.filter(({ level }) => level === wanted).length
    return {
      data: { high_risks: count('red'), points_to_note: count('yellow'), missing: input.missing_clauses.length },
      text: `${count('red')} 项高风险，${count('yellow')} 项注意事项。`,
      reply: input,
    }
  },
})

/** Where a conversation shortens a long text, it says so in the last line. */
const isShortened = (text: string) => text.endsWith('以下部分未读取）')

/** Reads a contract for one of its sides: for a screen as a review that stays, in a conversation as an answer. */
export const contractReview: ChatModule = {
  name: 'contract_review',
  permission: contractReaders,
  task: 'contract_review',
  // An empty review_id counts as none and leads to a new review.
  answer: (asking) => (asking.question.review_id ? askAboutReview(asking) : submitReview(asking)),
  instructions: ({ review_perspective: side = 'neutral', review_custom_prompt: wish }) =>
    [
      `现在审查用户提供的合同，立场：${ReviewPerspectiveLabels[side]}。逐条判断风险，指出缺失的条款，引用合同原文。`,
      '没有读到合同内容时，请用户上传合同，不要凭空审查。追问时依据已经审查的合同回答。',
      '资料末尾注明有内容未读取时，不判断缺少哪些条款。',
      wish && `用户特别关注：“${wish}”`,
    ]
      .filter(Boolean)
      .join('\n'),
  tools: [reportReview],
  withoutModel: async ({ review_perspective: perspective = 'neutral', review_custom_prompt: focus }, sent, whose) => {
    // Only the first attachment with text is read; the others are passed over.
    const read = sent.find((contents) => 'text' in contents)
    if (!read || !('text' in read)) return '没有读到合同内容。请上传文字版的 PDF、Word 或文本文件。'
    const wish = { perspective, ...(focus && { focus }) }
    // In a shortened text a clause that seems to be missing may stand in the unread part, so the
    // reading is told that it isn't whole.
    const found = await readByRules({ pages: [read.text], isWhole: !isShortened(read.text), wish }, whose)
    if (!found) return '合同条款过多，无法审查。请拆分后重新上传。'
    const { type, findings } = found
    return {
      tool: reportReview.name,
      input: { contract_type: type, risks: findings.risk_items, missing_clauses: findings.missing_clauses },
    }
  },
}
