/*
 * Checks what is sent to create, change or pay a claim, and derives the parsed types from the same
 * schemas. A claim holds lines, and a line may hold what was read from its invoice. Parsing fills
 * in defaults for what was left out.
 */
import { z } from 'zod'
import { Amount } from '../bookkeeping/inputs.ts'
import { Day, optionalText } from '../inputs.ts'
import { parseAmount } from '../money.ts'
import { hasVisibleSigns } from '../text.ts'

/**
 * A key that is left out comes out as null, not undefined.
 */
const text = (what: string, longest: number) => optionalText(what, longest).default(null)

/**
 * The refusal texts are built from these numbers, so both change together.
 */
const mostLines = 100
const mostFiles = 20

/** What was read from an invoice, as the line keeps it. */
const InvoiceFields = z.object({
  seller_name: z.string().max(200).default(''),
  buyer_name: z.string().max(200).default(''),
  seller_tax_id: z.string().max(50).default(''),
  buyer_tax_id: z.string().max(50).default(''),
  tax_rate: z.string().max(20).default(''),
  tax_amount: z.string().max(30).default(''),
  total_amount: z.string().max(30).default(''),
  items: z
    .array(z.object({ description: z.string().max(200) }))
    .max(100)
    .default([]),
})
export type InvoiceFields = z.output<typeof InvoiceFields>

/**
 * Blank lines must be dropped beforehand, as one without a category fails here. An amount that
 * can't be parsed counts as 0n and is refused like '0'.
 */
export const NewExpenseItem = z.object({
  category_id: z.uuid('请选择费用类别'),
  expense_date: Day,
  amount: Amount.refine((typed) => (parseAmount(typed) ?? 0n) > 0n, '请输入有效金额'),
  description: text('费用说明', 500),
  invoice_number: text('发票号', 50),
  attachment_urls: z.array(z.string().max(2000)).max(mostFiles, `每项费用最多${mostFiles}个附件`).default([]),
  invoice_metadata: InvoiceFields.optional(),
  ai_suggested_category_id: z.uuid().optional(),
  ai_confidence: z.number().min(0).max(1).optional(),
  ai_reasoning: z.string().max(1000).optional(),
})
export type NewExpenseItem = z.output<typeof NewExpenseItem>

/** Today where nobody names another day. */
export const ExpensePayment = z.object({ payment_date: Day.optional() })

/**
 * Trimming comes first, so spaces around a title don't count towards its 200 characters.
 */
export const NewExpenseClaim = z.object({
  title: z
    .string('请输入报销单标题')
    .trim()
    .max(200, '报销单标题最多200个字符')
    .refine(hasVisibleSigns, '请输入报销单标题'),
  description: text('说明', 2000),
  department: text('部门', 100),
  items: z
    .array(NewExpenseItem, '请至少填写一项费用')
    .min(1, '请至少填写一项费用')
    .max(mostLines, `一张报销单最多${mostLines}项费用，请分开填写`),
})
export type NewExpenseClaim = z.output<typeof NewExpenseClaim>
