import { z } from 'zod'
import type { ReplyFields, SpokenPayment } from '#domain/agent/conversations/records.ts'
import type { PlanValue } from '#domain/agent/plans/plans.ts'
import { plays } from '#domain/bookkeeping/chart-roles.ts'
import { ChosenId } from '#domain/bookkeeping/inputs.ts'
import type { StoredFile } from '#domain/files.ts'
import { Day } from '#domain/inputs.ts'
import { formatAmount, parseAmount, sumOf } from '#domain/money.ts'
import { bookCurrencyOf } from '../core/companies/book-currency.ts'
import type { Db } from '../core/database/database.ts'
import { fileNames } from '../core/files/files.ts'

export const Sources = ['ai_sentence', 'ocr_invoice', 'ocr_bank'] as const

/** A voucher in the making. It may still lack what only the person knows. */
export const Draft = z.object({
  id: z.string(),
  source_entry_ids: z.array(z.string()),
  entry_date: Day.optional(),
  description: z.string().optional(),
  attachment_count: z.number().optional(),
  attachment_urls: z.array(z.string()),
  source: z.enum(Sources),
  lines: z.array(
    z.object({
      account_id: ChosenId,
      account_code: z.string(),
      account_name: z.string(),
      debit: z.string(),
      credit: z.string(),
      description: z.string().optional(),
      /** Those below it among which only the person can choose. */
      choices: z.array(z.string()).optional(),
    }),
  ),
})
export const PlannedVoucher = Draft.required().extend({
  /** The vouchers that hold its invoices already, of which the plan tells. */
  booked_before: z.array(z.string()).default([]),
})
export type PlannedVoucher = z.output<typeof PlannedVoucher>

export const slotQuestions = {
  amount: '一个明确的金额（如“300 元”）',
  business_type: '业务类型（收款或付款）',
  entry_date: '凭证日期（如“今天”）',
  description: '业务摘要',
  attachment_count: '原始凭证张数（没有请说“无附件”）',
  tax_amount: '专用发票上的税额',
  bank_account: '收付款的账户',
  account: '明细科目',
}
export type Slot = keyof typeof slotQuestions
export const slotOrder = Object.keys(slotQuestions) as Slot[]

/** What rules have made of a sentence. */
export interface Heard {
  said: SpokenPayment
  /** What only its person can tell before it makes lines. */
  open: Slot[]
  /** Words that neither the rules nor the books know. */
  unread: string[]
  /** Several purposes that share one amount. */
  mixed: readonly string[]
}
export type Draft = z.output<typeof Draft> & { heard?: Heard }

/** Among which accounts the person has to choose, for money and for what it was for. */
export const choicesFor = ({ lines }: Draft, slot: Slot): string[] =>
  lines.flatMap((line) => {
    const asks = plays({ code: line.account_code }, 'cash', 'bank') ? 'bank_account' : 'account'
    return asks === slot ? (line.choices ?? []) : []
  })

export function lackingSlots(draft: Draft): Slot[] {
  const isLacking: Partial<Record<Slot, boolean>> = {
    amount: draft.lines.length === 0 && !draft.heard,
    entry_date: !draft.entry_date,
    description: !draft.description,
    attachment_count: draft.attachment_count === undefined,
    bank_account: choicesFor(draft, 'bank_account').length > 0,
    account: choicesFor(draft, 'account').length > 0,
  }
  return slotOrder.filter((slot) => isLacking[slot] || draft.heard?.open.includes(slot))
}

export const totalOf = ({ lines }: PlannedVoucher) => sumOf(lines.map(({ debit }) => parseAmount(debit) ?? 0n))

export const namesOf = (papers: readonly StoredFile[]): string => papers.map(({ name }) => name).join('、')

/** Tells of each of these vouchers everything that is confirmed with it. */
export async function inWords(
  db: Db,
  vouchers: readonly PlannedVoucher[],
): Promise<(voucher: PlannedVoucher) => { title: string; fields: PlanValue[] }> {
  const currency = await bookCurrencyOf(db)
  const fileName = await fileNames(
    db,
    vouchers.flatMap(({ attachment_urls: urls }) => urls),
  )
  return ({ entry_date, description, lines, attachment_count: count, attachment_urls: urls }) => {
    const sides = lines.map(({ debit, credit, account_code, account_name, description: own }) => {
      const isDebit = parseAmount(debit) !== 0n
      const about = own && own !== description ? `（${own}）` : ''
      const value = `${formatAmount(isDebit ? debit : credit, currency)} ${account_code} ${account_name}${about}`
      return { label: isDebit ? '借' : '贷', value }
    })
    const names = urls.map(fileName).join('、')
    const papers = { label: '附件', value: `${count} 张${names && `（${names}）`}` }
    return { title: `${entry_date} ${description}`, fields: [...sides, papers] }
  }
}

/** What the conversation keeps of the drafts, so that a later answer can complete or correct them. */
export function replyOf(draft: string, drafts: readonly Draft[]): ReplyFields {
  const vouchers = drafts.map(({ source_entry_ids: ids, lines, heard, ...head }) => ({
    draft_entry_id: ids[0] ?? '',
    voucher: {
      ...(head.entry_date && { entryDate: head.entry_date }),
      ...(head.description && { description: head.description }),
      ...(head.attachment_count !== undefined && { attachmentCount: head.attachment_count }),
      ...(head.attachment_urls.length > 0 && { attachmentUrls: head.attachment_urls }),
      ...(heard && { said: { ...heard.said, isAsked: true } }),
    },
    entries: lines.map(({ debit, credit, account_id, account_code, account_name, description }) => ({
      account_id,
      account_code,
      account_name,
      debit_amount: Number(debit),
      credit_amount: Number(credit),
      ...(description && { description }),
    })),
  }))
  const common = { draft_session_id: draft, active_workflow: 'bookkeeping', pending_slots: [] }
  return vouchers.length === 1 ? { ...common, ...vouchers[0] } : { ...common, draft_vouchers: vouchers }
}
