import { z } from 'zod'
import { Amount } from '#domain/bookkeeping/inputs.ts'
import { Day } from '#domain/inputs.ts'
import { type ChatModule, tool } from '../agent/index.ts'

/** What can't be read stays empty: nobody checks a guess that looks like a reading. */
const Words = (most: number) => z.string().max(most).default('')
const Money = z.preprocess((value) => (typeof value === 'number' ? String(value) : (value ?? '')), Amount)
const Share = z.number().min(0).max(1)
const Category = z.string().trim().max(50).optional().describe('费用类别，如 差旅费、办公费、业务招待费')

const reportReceipt = tool({
  name: 'expense_claim.extract_receipt',
  title: '读取报销发票',
  description: '交出从发票中读到的内容。只填看得清的，看不清的留空。',
  permission: 'expense:create',
  risk: 'read',
  input: z.object({
    expense_date: z.union([Day, z.literal('')]).default(''),
    total_amount: Money.describe('价税合计'),
    tax_amount: Money,
    tax_rate: Words(20),
    description: Words(200).describe('一句话说明用途'),
    invoice_number: Words(50),
    seller_name: Words(200),
    seller_tax_id: Words(50),
    buyer_name: Words(200),
    buyer_tax_id: Words(50),
    items: z.array(z.string().max(200)).max(100).default([]),
    category: Category,
    confidence: Share,
  }),
  read: async ({ input }) => {
    const { expense_date, description, invoice_number, items, category, confidence, ...fields } = input
    return {
      data: { is_read: true },
      text: `已读取${fields.seller_name || '发票'}，请核对后提交。`,
      reply: {
        prefilled_item: { expense_date, amount: fields.total_amount, description, invoice_number },
        fields: { ...fields, items: items.map((item) => ({ description: item })) },
        confidence,
        ...suggested(category),
        suggestion_source: 'ai',
      },
    }
  },
})

const suggestCategory = tool({
  name: 'expense_claim.suggest_category',
  title: '建议费用类别',
  description: '根据用途、金额和销售方建议一个费用类别',
  permission: 'expense:create',
  risk: 'read',
  input: z.object({ category: Category, reasoning: Words(500), confidence: Share }),
  read: async ({ input: { category, reasoning, confidence } }) => ({
    data: { is_suggested: true },
    text: category ? `建议归入${category}。` : '没有合适的类别建议。',
    reply: { ...suggested(category), reasoning, confidence, source: 'ai', evidence_count: 0 },
  }),
})

const suggested = (category: string | undefined) => ({
  suggested_category_id: null,
  suggested_category_name: category || null,
})

/** Employees have their receipts read too, who otherwise don't work with the assistant. */
export const expenseClaims: ChatModule = {
  name: 'expense_claim',
  permission: 'expense:create',
  task: 'ocr',
  instructions: ({ expense_amount: amount, expense_seller: seller }) =>
    [
      '现在帮助员工填写报销单。有发票时用 expense_claim-extract_receipt 交出读到的内容；',
      '只有用途说明时用 expense_claim-suggest_category 建议类别。然后用一句话说明。',
      amount && `金额：${amount}。`,
      seller && `销售方：“${seller}”。`,
    ]
      .filter(Boolean)
      .join(''),
  tools: [reportReceipt, suggestCategory],
  withoutModel: '识别发票图片和建议费用类别需要 AI 模型。请手工填写日期、金额和类别，发票仍可作为附件上传。',
  conclude: async ({ question: { attachment_urls: [address] = [] } }) => (address ? { attachment_url: address } : {}),
}
