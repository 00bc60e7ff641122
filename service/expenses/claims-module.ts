/*
 * This code lets the assistant read receipts and suggest expense categories. With a model, the
 * instructions lead it to one of two tools; without one, withoutModel picks the tool and its input
 * from the question and the first file, or answers with a sentence. The receipt tool prefers an
 * electronic invoice parsed from the attachments to whatever it was given. Both tools then get
 * their category from suggestionFor, which asks habit first, and conclude adds the address of the
 * first attachment to the reply.
 */
import { z } from 'zod'
import { Amount } from '#domain/bookkeeping/inputs.ts'
import type { CategorySuggestion } from '#domain/expenses/recognition.ts'
import { Day } from '#domain/inputs.ts'
import { type ChatModule, papersOf, textsOf, tool, type Working } from '../agent/index.ts'
import { invoiceIn, type Receipt, receiptIn, receiptOf } from '../file-formats/index.ts'
import { categoryFinder, usualNameFor, usualNames } from './categories.ts'
import { habitOf } from './habits.ts'

/** What can't be read stays empty: nobody checks a guess that looks like a reading. */
const Words = (most: number) => z.string().max(most).default('')
/**
 * A model may send 128.5 as a number where Amount works on text, so it becomes '128.5'. Null or a
 * missing value becomes '', an amount that wasn't read.
 */
const Money = z.preprocess((value) => (typeof value === 'number' ? String(value) : (value ?? '')), Amount)
const Share = z.number().min(0).max(1)
/**
 * The usual names are advice to the model and not enforced: another name passes here, and
 * suggestionFor then looks it up among the company's categories.
 */
const Category = z
  .string()
  .trim()
  .max(50)
  .optional()
  .describe(`费用类别，从中选一个：${usualNames.join('、')}`)

interface Wanted {
  description: string
  seller: string
  /** What the model thinks. */
  category: string | undefined
  /**
   * Shown to the user unless a habit or a usual name decides, which bring their own reason.
   */
  reasoning: string
  confidence: number
}

type Suggestion = Required<CategorySuggestion> & { reasoning: string; confidence: number }

/** How people have filed such expenses before says more than a model, which doesn't know them. */
async function suggestionFor(db: Working['db'], { category, ...wanted }: Wanted): Promise<Suggestion> {
  const habit = await habitOf(db, wanted)
  if (habit) return { ...habit, source: 'habit' }
  // Usual names step in only where the model gave no category; an empty text counts as none.
  const usual = category ? undefined : usualNameFor(wanted.description)
  const name = category || usual
  // A name that fits no category of the company is still suggested, with null as its id, so the
  // user can read it but nothing is selected.
  const known = (await categoryFinder(db))(name)
  return {
    suggested_category_id: known?.id ?? null,
    suggested_category_name: known?.display_name ?? name ?? null,
    source: 'ai',
    evidence_count: 0,
    reasoning: usual ? `用途中的内容通常归入${usual}。` : wanted.reasoning,
    confidence: wanted.confidence,
  }
}

/** Of an electronic invoice nothing needs to be guessed, whatever a model has made of it. */
async function exactly({ db, userId, run }: Working, number: string): Promise<Receipt | undefined> {
  // Undefined tells the caller to keep what it was given.
  if (!run) return undefined
  const papers = await papersOf(db, run)
  const texts = await textsOf(
    db,
    userId,
    papers.map(({ url }) => url),
  )
  const invoices = [...texts.values()].flatMap((text) => invoiceIn(text) ?? [])
  // The number picks the right one among several invoices. If none has it, the first invoice
  // counts only when there is a single paper; with two papers it would be a guess, so the reading
  // of the model stands.
  const invoice = invoices.find((one) => one.number === number) ?? (papers.length === 1 ? invoices[0] : undefined)
  return invoice && receiptOf(invoice)
}

export const extractReceipt = tool({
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
  read: async ({ input, ...working }) => {
    const { category, confidence, ...seen } = input
    // The invoice replaces the reading as a whole, so values of the two are never mixed. The
    // category and the confidence were set aside above and stay those of the input.
    const { expense_date, description, invoice_number, items, ...fields } =
      (await exactly(working, seen.invoice_number)) ?? seen
    const wanted = { description, seller: fields.seller_name, category, confidence, reasoning: '根据发票内容建议。' }
    const { source, reasoning, evidence_count, ...suggestion } = await suggestionFor(working.db, wanted)
    return {
      data: { is_read: true },
      text: `已读取${fields.seller_name || '发票'}，请核对后提交。`,
      reply: {
        prefilled_item: { expense_date, amount: fields.total_amount, description, invoice_number },
        fields: { ...fields, items: items.map((item) => ({ description: item })) },
        ...suggestion,
        suggestion_source: source,
        suggestion_explanation: suggestion.suggested_category_id ? reasoning : '',
        suggestion_evidence_count: evidence_count,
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
  input: z.object({
    description: Words(500).describe('用户写的用途，原样填写'),
    seller_name: Words(500),
    category: Category,
    reasoning: Words(500),
    confidence: Share.default(0),
  }),
  read: async ({ db, input: { seller_name: seller, ...input } }) => {
    // The key category may be missing from the input, while Wanted demands it even when undefined,
    // hence its own mention.
    const suggestion = await suggestionFor(db, { ...input, seller, category: input.category })
    const { suggested_category_name: name, reasoning } = suggestion
    return {
      data: { is_suggested: true },
      text: name ? `建议归入${name}。${reasoning}` : '没有合适的类别建议，请手动选择。',
      reply: suggestion,
    }
  },
})

const byHand = '请手工填写日期、金额和类别，发票已作为附件保存。'

/** Employees have their receipts read too, who otherwise don't work with the assistant. */
export const expenseClaims: ChatModule = {
  name: 'expense_claim',
  permission: 'expense:create',
  task: 'ocr',
  // The tools are written with a hyphen here, as the model calls them, though their definitions
  // have a dot. Amount and seller are left out when the question doesn't carry them.
  instructions: ({ expense_amount: amount, expense_seller: seller }) =>
    [
      '现在帮助员工填写报销单。有发票时用 expense_claim-extract_receipt 交出读到的内容；',
      '只有用途说明时用 expense_claim-suggest_category 建议类别。然后用一句话说明。',
      amount && `金额：${amount}。`,
      seller && `销售方：“${seller}”。`,
    ]
      .filter(Boolean)
      .join(''),
  tools: [extractReceipt, suggestCategory],
  // A returned text is the answer itself; a returned object names a tool to run with that input.
  // Of several files just the first is looked at.
  withoutModel: ({ question, attachment_urls: addresses = [], expense_seller: seller }, [file]) => {
    if (addresses.length === 0) {
      // Cut to 500 characters, the most that the tool's description takes.
      return { tool: suggestCategory.name, input: { description: question.slice(0, 500), seller_name: seller ?? '' } }
    }
    // Missing and faulty files have to be sorted out before pictures, and pictures before the text
    // is read, because each kind has different fields.
    if (!file || 'problem' in file) return `${file?.problem ?? '文件无法读取'}。${byHand}`
    if ('pictures' in file) return `识别图片需要 AI 模型，PDF 和 XML 格式的电子发票可以直接读取。${byHand}`
    const receipt = receiptIn(file.text)
    if (!receipt) return `文件中没有读到发票内容。${byHand}`
    // The tool demands a confidence, and 0 says that no model has judged the category.
    return { tool: extractReceipt.name, input: { ...receipt, confidence: 0 } }
  },
  conclude: async ({ question: { attachment_urls: [address] = [] } }) => (address ? { attachment_url: address } : {}),
}
