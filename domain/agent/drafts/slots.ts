/*
 * Describes the facts a voucher may still lack and carries them through a form.
 * collectPendingSlots gathers slot names, bookkeepingSlotField turns a name into a field with
 * label and type, parseSlotValue reads typed text by that type, and slotValuesText puts the filled
 * values into one sentence. The labels are shared with form-sentences.ts, which finds the facts in
 * a text again by them, so changing a label changes what can be recognised there.
 */
import { isRecord } from '../../records.ts'
import type { AgentMessage, VoucherProposal } from '../conversations/records.ts'

/** Facts of a voucher's head that nobody but the person can give. */
export const VoucherFieldLabels = {
  entryDate: '凭证日期',
  description: '业务摘要',
  attachmentCount: '原始凭证张数',
} as const
export type VoucherField = keyof typeof VoucherFieldLabels

/**
 * An undefined voucher lacks all three fields. The count is compared with undefined because 0 is a
 * valid answer that a plain truth test would report as missing.
 */
export function missingVoucherFields(voucher: VoucherProposal = {}): VoucherField[] {
  const { entryDate, description, attachmentCount } = voucher
  const missing: [VoucherField, boolean][] = [
    ['entryDate', !entryDate],
    ['description', !description?.trim()],
    ['attachmentCount', attachmentCount === undefined],
  ]
  return missing.filter(([, isMissing]) => isMissing).map(([field]) => field)
}

export interface BookkeepingSlotField {
  name: string
  label: string
  type: 'select' | 'number' | 'date' | 'textarea' | 'text'
  placeholder?: string
  options?: readonly { value: string; label: string }[]
}

export const PaymentMethodOptions = [
  { value: 'bank_transfer', label: '银行转账' },
  { value: 'wechat', label: '微信' },
  { value: 'alipay', label: '支付宝' },
  { value: 'cash', label: '现金' },
  { value: 'other', label: '其他' },
] as const

/**
 * Two slot names share this field and so its label; read back through slotLabels, the label leads
 * to `counterparty`, which stands first in slotFields.
 */
const counterparty = { label: '交易对方', type: 'text', placeholder: '请输入客户、供应商或员工名称' } as const

const slotFields: Readonly<Record<string, Omit<BookkeepingSlotField, 'name'>>> = {
  payment_method: {
    label: '收付款方式',
    type: 'select',
    placeholder: '请选择银行转账、微信、支付宝、现金或其他',
    options: PaymentMethodOptions,
  },
  attachment_count: { label: VoucherFieldLabels.attachmentCount, type: 'number', placeholder: '例如：1' },
  entry_date: { label: VoucherFieldLabels.entryDate, type: 'date' },
  transaction_date: { label: '交易日期', type: 'date' },
  description: { label: VoucherFieldLabels.description, type: 'textarea', placeholder: '例如：收到客户尾款' },
  counterparty,
  counterparty_name: counterparty,
  bank_account: { label: '银行账户', type: 'text', placeholder: '请输入或选择收付款账户' },
  account: { label: '明细科目', type: 'text', placeholder: '请输入科目编码或名称' },
  business_type: { label: '业务类型', type: 'text', placeholder: '例如：收款、付款、报销、开票' },
  invoice_number: { label: '发票号码', type: 'text' },
  invoice_type: { label: '发票类型', type: 'text' },
  tax_rate: { label: '税率', type: 'text', placeholder: '例如：6%' },
  tax_amount: { label: '税额', type: 'number' },
  amount: { label: '金额', type: 'number' },
}

/** Of facts that a typed word answers. */
const SlotLabels: Readonly<Record<string, string>> = {
  account_code: '会计科目',
  employee_name: '员工姓名',
  accounting_period: '会计期间',
  period: '会计期间',
  taxpayer_type: '纳税人类型',
}

/** Which slot is meant by a label; the first of those that share it. */
export const slotLabels: ReadonlyMap<string, string> = new Map(
  Object.entries(slotFields)
    .map(([name, { label }]) => [label, name] as const)
    .reverse(),
)

export function bookkeepingSlotField(name: string): BookkeepingSlotField {
  // The own-property check keeps a name such as "constructor" from finding what plain objects
  // inherit. Such a name gets the plain text field below, as any unknown one does: "remark_note"
  // is shown as "remark note".
  const known = Object.hasOwn(slotFields, name) ? slotFields[name] : undefined
  const label = Object.hasOwn(SlotLabels, name) ? SlotLabels[name] : undefined
  return {
    name,
    ...(known ?? { label: label ?? name.replaceAll('_', ' '), type: 'text', placeholder: '请补充该信息' }),
  }
}

/** What an answer still waits for, each once. */
export function collectPendingSlots({
  pending_slots,
  active_workflow,
}: Pick<AgentMessage, 'pending_slots'> & { active_workflow?: unknown }): string[] {
  const workflow = isRecord(active_workflow) ? active_workflow : {}
  // The order of these three sources is the order of the questions, since the Set below keeps the
  // first place of a repeated name.
  const named = [pending_slots, workflow.pendingSlots, workflow.pending_slots].flatMap((slots) =>
    Array.isArray(slots) ? slots : [],
  )
  return [...new Set(named.filter((slot): slot is string => typeof slot === 'string' && slot.trim() !== ''))]
}

/** What was typed into a slot's field; nothing where it is empty or no number. */
export function parseSlotValue(
  { type }: Pick<BookkeepingSlotField, 'type'>,
  text: string,
): string | number | undefined {
  const typed = text.trim()
  // This has to come before the conversion: Number('') is 0, so a field left blank would otherwise
  // count as a typed zero.
  if (!typed) return undefined
  if (type !== 'number') return typed
  const number = Number(typed)
  // "12.50" gives 12.5, whereas "abc" and "1,200" give NaN and so undefined; "Infinity" is turned
  // down too.
  return Number.isFinite(number) ? number : undefined
}

const slotValuesKind = 'bookkeeping_slot_values'

/** The filled form in words, as the person would have written it: "凭证日期：2026-12-23；金额：300". */
export function slotValuesText(input: unknown): string {
  // Input of another kind or shape yields an empty string instead of an error.
  if (!isRecord(input) || input.kind !== slotValuesKind || !isRecord(input.values)) return ''
  return Object.entries(input.values)
    .map(([name, value]) => {
      const { label, options } = bookkeepingSlotField(name)
      // For a select the stored value is swapped for its option's label, so payment_method "cash"
      // reads 现金. A value that matches no option, or a field without options, is written as it is:
      // 300 becomes "300".
      return `${label}：${options?.find((option) => option.value === value)?.label ?? String(value)}`
    })
    .join('；')
}
