/*
 * Lets the agent search the invoice register, enter an invoice and correct one. The query reads at
 * once and answers with data, a text and, where possible, a link. The other two work in steps:
 * preview completes and checks the input, card shows it to the user, and apply saves it through
 * storeInvoice or changeInvoice. withTax sits between what the user has said and what is
 * previewed, so the card already shows the computed tax and total.
 */
import { z } from 'zod'
import { businessVatInvoicesApi } from '#domain/banking/invoices/api.ts'
import {
  InvoiceDirectionLabels,
  InvoiceDirections,
  InvoiceStatuses,
  InvoiceStatusLabels,
  InvoiceTypeShortLabels,
} from '#domain/banking/invoices/invoice.ts'
import { NewVatInvoice, VatInvoiceChanges, vatAmountsOf } from '#domain/banking/invoices/invoice-form.ts'
import { Day } from '#domain/inputs.ts'
import { formatAmount } from '#domain/money.ts'
import { type AgentTool, changesOf, fieldsOf, named, newestShown, tool, type Words } from '../../agent/index.ts'
import { refuse } from '../../core/refusal.ts'
import { changeInvoice, previewCorrections } from './change-invoice.ts'
import { listInvoices } from './read-invoices.ts'
import { checkNew, storeInvoice } from './store-invoices.ts'

/** The page can show what has been asked for, but for a status. */
function linkTo({ status, ...filter }: { status?: unknown } & Readonly<Record<string, unknown>>, summary: string) {
  // Filters without a value are left out: a direction of input and an empty search give
  // /invoices?direction=input.
  const wanted = new URLSearchParams()
  for (const [name, value] of Object.entries(filter)) if (value) wanted.set(name, String(value))
  // With a status the page would show more than was asked for, so there is no card; nor is there
  // one without any filter. The empty object adds nothing when the caller spreads it.
  if (status || wanted.size === 0) return {}
  const href = `/invoices?${wanted}`
  return { reply: { result_cards: [{ kind: 'query_result' as const, id: href, title: '发票', summary, href }] } }
}

const queryInvoices = tool({
  name: 'invoices.query',
  title: '查询发票',
  description: '按方向、状态、开票日期、购销方名称或发票号码查询增值税发票台账，最新的在前',
  permission: businessVatInvoicesApi.list.access,
  risk: 'read',
  input: z.object({
    direction: z.enum(InvoiceDirections).optional().describe('output 销项，input 进项'),
    status: z.enum(InvoiceStatuses).optional(),
    date_from: Day.optional(),
    date_to: Day.optional(),
    search: z.string().max(100).optional(),
    is_booked: z.boolean().optional().describe('true 已关联凭证，false 未关联'),
  }),
  // Reads the filters straight out of the user's sentence. Undefined means that the sentence isn't
  // about invoices and this tool doesn't take it.
  asked: ({ sentence }) => {
    if (!sentence.has(/发票/)) return undefined
    // Words for purchases are looked for first, so a sentence with both 收到 and 开具 counts as input.
    const direction = sentence.has(/进项|收到|采购/)
      ? 'input'
      : sentence.has(/销项|开出|开具|销售/)
        ? 'output'
        : undefined
    const { start_date: date_from, end_date: date_to } = sentence.days()
    // The negated form has to be tested first, because 未入账 contains 入账 as well. When neither is
    // found, "|| undefined" turns false into no filter at all; a plain false would leave just the
    // unbooked invoices.
    const is_booked = sentence.has(/[没未]有?(?:入账|记账|关联凭证)/)
      ? false
      : sentence.has(/已?(?:入账|记账)/) || undefined
    // A sentence that mentions both is taken as asking for void invoices.
    const status = sentence.has(/作废/) ? 'void' : sentence.has(/红冲|冲红/) ? 'reversed' : undefined
    return { input: { direction, date_from, date_to, is_booked, status, search: sentence.name() } }
  },
  read: async ({ db, input: { is_booked: isBooked, ...input } }) => {
    // Asks for the first 20, while total counts all that match, so the two can differ.
    const { items, total } = await listInvoices(db, { ...input, isBooked, limit: 20, offset: 0 })
    // Codes become the labels that people read, and the party is the other side of the deal: the
    // buyer of an output invoice, the seller of an input one.
    const invoices = items.map((invoice) => ({
      id: invoice.id,
      number: invoice.invoice_identifier,
      issue_date: invoice.issue_date,
      direction: InvoiceDirectionLabels[invoice.direction],
      type: InvoiceTypeShortLabels[invoice.invoice_type],
      party: invoice.direction === 'output' ? invoice.buyer_name : invoice.seller_name,
      total: formatAmount(invoice.amount_incl_tax),
      tax: formatAmount(invoice.tax_amount),
      status: InvoiceStatusLabels[invoice.status],
      vouchers: invoice.linked_entries.map(({ entry_number }) => entry_number),
    }))
    const lines = invoices.map(({ vouchers, ...invoice }) => {
      const { issue_date, direction, number, party, status } = invoice
      const booked = vouchers.length > 0 ? `凭证 ${vouchers.join('、')}` : '未关联凭证'
      return `- ${issue_date} ${direction} ${number} ${party}，价税合计 ${invoice.total}，${status}，${booked}`
    })
    // The sentence that nothing was found below appears if both the joined lines and this text are
    // empty, since + binds tighter than ||. The card is left out when is_booked was asked for,
    // because input no longer carries that filter and the link would show too much.
    const more = newestShown(items.length, total, '张')
    return {
      data: { invoices, total },
      text: lines.join('\n') + more || `没有${input.search ? `含“${input.search}”且` : ''}符合条件的发票。`,
      ...(total > 0 && isBooked === undefined && linkTo(input, `${total} 张`)),
    }
  },
})

/**
 * The agent can't set or change an invoice's attachment, neither when it enters one nor when it
 * corrects one.
 */
const Fields = VatInvoiceChanges.omit({ attachment_url: true })
type Fields = z.output<typeof Fields>

const money = (amount: string): string => formatAmount(amount)

/**
 * Labels for the cards of both writing tools. A pair adds how the value is written: a rate of
 * 13.00 shows as 13%.
 */
const words: Words<Fields> = {
  direction: named('方向', InvoiceDirectionLabels),
  invoice_type: named('发票类型', InvoiceTypeShortLabels),
  invoice_format: named('票据格式', { legacy: '旧版发票', fully_digital: '数电票' }),
  invoice_code: '发票代码',
  invoice_number: '发票号码',
  issue_date: '开票日期',
  buyer_name: '购方名称',
  buyer_tax_number: '购方税号',
  buyer_address: '购方地址电话',
  buyer_bank: '购方开户行账号',
  seller_name: '销方名称',
  seller_tax_number: '销方税号',
  seller_address: '销方地址电话',
  seller_bank: '销方开户行账号',
  amount_excl_tax: ['不含税金额', money],
  tax_rate: ['税率', (rate) => `${Number(rate)}%`],
  tax_amount: ['税额', money],
  amount_incl_tax: ['价税合计', money],
  remarks: '备注',
}

/** Tax and total follow from an amount and its rate where nobody has named them. */
const withTax = (given: Fields, known: Pick<Fields, 'amount_excl_tax' | 'tax_rate'> = {}): Fields => {
  // One named figure is enough to leave both alone, so that amounts printed on the invoice are
  // never replaced by computed ones.
  const isNamed = given.tax_amount !== undefined || given.amount_incl_tax !== undefined
  // Without a new amount or rate there is nothing to work out. A change of the remarks alone must
  // not touch the stored tax.
  if (isNamed || (given.amount_excl_tax ?? given.tax_rate) === undefined) return given
  // What is given goes before what is known. For a stored amount of 100.00 and a new rate of 6,
  // tax and total are computed from 100.00 and 6, giving 6.00 and 106.00.
  const { amount_excl_tax = '', tax_rate = '' } = { ...known, ...given }
  return { ...given, ...vatAmountsOf(amount_excl_tax, tax_rate) }
}

const createInvoice = tool({
  name: 'invoices.create',
  title: '登记发票',
  description:
    '把一张增值税发票登记到台账。只填写用户说出或文件上写明的内容；税额和价税合计可以留空，按税率计算。用户确认后才保存。',
  permission: businessVatInvoicesApi.create.access,
  risk: 'write',
  plan: 'create_invoice',
  input: Fields,
  payload: NewVatInvoice,
  // Returns the checked invoice as the new input, so that the card and the saving work with the
  // completed figures and not with what was first said.
  preview: async ({ db, now, input }) => {
    // A paper code suggests the older format. This stands first in the object below, so a format
    // that the input names replaces it.
    const invoice_format = input.invoice_code ? 'legacy' : 'fully_digital'
    const checked = NewVatInvoice.safeParse({ invoice_format, ...withTax(input) })
    if (!checked.success) {
      // Several fields can fail with the same message; the set keeps one of each, and the joined
      // text is cut at 200 characters.
      const problems = [...new Set(checked.error.issues.map(({ message }) => message))]
      throw refuse(422, 'VALIDATION_ERROR', problems.join('；').slice(0, 200))
    }
    // Needs the parsed invoice, so it comes after the schema. A duplicate is refused here, before
    // the user is asked to confirm.
    await checkNew(db, checked.data, now)
    return {
      input: checked.data,
      subjects: [`invoice ${checked.data.invoice_code ?? ''} ${checked.data.invoice_number}`],
    }
  },
  card: async ({ input }) => ({ title: '登记发票', fields: fieldsOf(words, input) }),
  // storeInvoice repeats the checks of the preview, as the register may have changed by the time
  // of confirmation. The workspace comes from the member, not from the input.
  apply: async ({ db, member, now, input }) => {
    const { id, invoice_identifier } = await storeInvoice(db, member.workspaceId, input, now)
    return { invoice_id: id, invoice_identifier }
  },
})

/**
 * Serves as input and as payload, because the preview fills in amounts but doesn't alter the
 * shape.
 */
const Correction = z.object({ invoice_id: z.uuid('请先查询发票并选择其中一张'), changes: Fields })

const updateInvoice = tool({
  name: 'invoices.update',
  title: '更正发票',
  description:
    '更正台账中一张状态正常的发票，只填写要改的内容。已关联凭证的发票不能改购销双方和金额。用户确认后才保存。',
  permission: businessVatInvoicesApi.update.access,
  risk: 'write',
  plan: 'update_invoice',
  input: Correction,
  payload: Correction,
  preview: async ({ db, now, input: { invoice_id, changes } }) => {
    // Empty changes are passed just to read the invoice as it stands. Its amount and rate fill the
    // gap when the user names one of the two.
    const { amount_excl_tax, tax_rate } = (await previewCorrections(db, invoice_id, {}, now)).before
    const wanted = withTax(changes, { amount_excl_tax, tax_rate })
    return { input: { invoice_id, changes: wanted }, subjects: [`invoice ${invoice_id}`] }
  },
  card: async ({ db, now, input: { invoice_id, changes } }) => {
    // Here the completed changes go through the preview, and the card sets them against the values
    // before, under the labels of words.
    const { before } = await previewCorrections(db, invoice_id, changes, now)
    const party = before.direction === 'output' ? before.buyer_name : before.seller_name
    return { title: `更正发票 ${before.invoice_identifier}（${party}）`, fields: changesOf(words, changes, before) }
  },
  apply: async ({ db, member, userId, now, input: { invoice_id, changes } }) => {
    const { invoice_identifier } = await changeInvoice(db, { user: { id: userId }, member }, invoice_id, changes, now)
    return { invoice_id, invoice_identifier }
  },
})

export const invoiceTools: AgentTool[] = [queryInvoices, createInvoice, updateInvoice]
