import { z } from 'zod'
import { Amount } from '../../bookkeeping/inputs.ts'
import type { Day } from '../../dates.ts'
import { Day as TypedDay, typedNumber } from '../../inputs.ts'
import { parseAmount, portionOf, toDecimal } from '../../money.ts'
import { InvoiceDirections, InvoiceFormats, InvoiceTypes } from './invoice.ts'

/* What the form, the import and the assistant hold to. Apart from the endpoints, so that pages without it stay light. */

/** What the entry form holds: texts, as they are typed. */
export interface VatInvoiceEntryForm {
  invoice_type: string
  invoice_format: string
  invoice_code: string
  invoice_number: string
  issue_date: string
  buyer_name: string
  buyer_tax_number: string
  buyer_address: string
  buyer_bank: string
  seller_name: string
  seller_tax_number: string
  seller_address: string
  seller_bank: string
  amount_excl_tax: string
  tax_rate: string
  tax_amount: string
  amount_incl_tax: string
  remarks: string
}

const issues = {
  CODE_REQUIRED: ['invoice_code', '发票代码必须是12位数字'],
  LEGACY_NUMBER_REQUIRED: ['invoice_number', '发票号码必须是8位数字'],
  FULLY_DIGITAL_NUMBER_REQUIRED: ['invoice_number', '数电票发票号码必须为20位数字'],
  FULLY_DIGITAL_MUST_NOT_CARRY_CODE: ['invoice_code', '数电票不应拆分或填写旧版发票代码'],
  PARTIES_REQUIRED: ['buyer_name', '请填写购方和销方名称'],
  AMOUNT_REQUIRED: ['amount_excl_tax', '请填写不含税金额'],
  DATE_REQUIRED: ['issue_date', '请填写开票日期'],
} as const satisfies Record<string, readonly [keyof VatInvoiceEntryForm, string]>

export interface VatInvoiceFormIssue {
  code: keyof typeof issues
  message: string
  field: keyof VatInvoiceEntryForm
}

type Typed = { readonly [Field in keyof VatInvoiceEntryForm]?: unknown }

/** Every issue, in the order in which the form tells them. */
export function validateVatInvoiceForm(form: Typed): VatInvoiceFormIssue[] {
  const text = (field: keyof Typed): string => (typeof form[field] === 'string' ? form[field].trim() : '')
  const [code, number] = [text('invoice_code'), text('invoice_number')]
  const isDigital = form.invoice_format === 'fully_digital'
  const found: Record<keyof typeof issues, boolean> = {
    FULLY_DIGITAL_MUST_NOT_CARRY_CODE: isDigital && code !== '',
    FULLY_DIGITAL_NUMBER_REQUIRED: isDigital && !/^\d{20}$/.test(number),
    CODE_REQUIRED: !isDigital && !/^\d{12}$/.test(code),
    LEGACY_NUMBER_REQUIRED: !isDigital && !/^\d{8}$/.test(number),
    PARTIES_REQUIRED: !text('buyer_name') || !text('seller_name'),
    AMOUNT_REQUIRED: (parseAmount(text('amount_excl_tax')) ?? 0n) <= 0n,
    DATE_REQUIRED: !/^\d{4}-\d{2}-\d{2}$/.test(text('issue_date')),
  }
  return (Object.keys(found) as VatInvoiceFormIssue['code'][])
    .filter((issue) => found[issue])
    .map((issue) => ({ code: issue, field: issues[issue][0], message: issues[issue][1] }))
}

/** Tax and total for an amount and its rate in percent, to the cent. What can't be read counts as 0. */
export function vatAmountsOf(
  amountExclTax: string,
  taxRate: string,
): Pick<VatInvoiceEntryForm, 'tax_amount' | 'amount_incl_tax'> {
  const amount = parseAmount(amountExclTax) ?? 0n
  const tax = portionOf(amount, Rate.safeParse(taxRate).data ?? '0', '100')
  return { tax_amount: toDecimal(tax), amount_incl_tax: toDecimal(amount + tax) }
}

const text = (name: string, longest: number) =>
  z.string(`请填写${name}`).trim().max(longest, `${name}最多${longest}个字符`)
const TaxNumber = text('税号', 40).toUpperCase().optional()
const Address = text('地址电话', 300).optional()
const Bank = text('开户行账号', 300).optional()
const Rate = typedNumber('请选择税率').regex(/^\d{1,2}(\.\d{1,2})?$/, '税率应为百分数，最多两位小数')

const fields = z.object({
  direction: z.enum(InvoiceDirections, '请选择销项或进项'),
  invoice_type: z.enum(InvoiceTypes, '请选择发票类型'),
  invoice_format: z.enum(InvoiceFormats, '请选择票据格式'),
  invoice_code: text('发票代码', 20).optional(),
  invoice_number: text('发票号码', 20),
  issue_date: TypedDay,
  buyer_name: text('购方名称', 200),
  buyer_tax_number: TaxNumber,
  buyer_address: Address,
  buyer_bank: Bank,
  seller_name: text('销方名称', 200),
  seller_tax_number: TaxNumber,
  seller_address: Address,
  seller_bank: Bank,
  amount_excl_tax: Amount,
  /** In percent. */
  tax_rate: Rate,
  tax_amount: Amount,
  amount_incl_tax: Amount,
  remarks: text('备注', 2000).optional(),
})
type Fields = z.output<typeof fields>

const isRed = ({ amount_excl_tax: amount }: Fields): boolean => (parseAmount(amount) ?? 0n) < 0n

/** The tax is on the side of the amount, and both make the total. */
function addsUp({ amount_excl_tax, tax_amount, amount_incl_tax }: Fields): boolean {
  const [amount, tax, total] = [amount_excl_tax, tax_amount, amount_incl_tax].map(parseAmount)
  return amount !== undefined && tax !== undefined && amount + tax === total && amount * tax >= 0n
}

const sound = (mayBeRed: boolean) =>
  fields.superRefine((invoice, context) => {
    const isNoIssue = mayBeRed && isRed(invoice)
    for (const { code, field, message } of validateVatInvoiceForm(invoice)) {
      // At the name that is missing.
      const place = code === 'PARTIES_REQUIRED' && invoice.buyer_name ? 'seller_name' : field
      if (code !== 'AMOUNT_REQUIRED' || !isNoIssue) context.addIssue({ code: 'custom', path: [place], message })
    }
    if (!addsUp(invoice)) {
      const message = '不含税金额与税额之和不等于价税合计，请核对金额'
      context.addIssue({ code: 'custom', path: ['amount_incl_tax'], message })
    }
  })

/** A mistyped year would put the invoice into a period where nobody looks for it. Value-added tax began in 1994. */
export function issueDayProblem(day: Day, today: Day): string | undefined {
  if (day > today) return '开票日期不能晚于今天，请核对'
  return day < '1994-01-01' ? '开票日期过早，请核对年份' : undefined
}

export const NewVatInvoice = sound(false)
export type NewVatInvoice = z.input<typeof NewVatInvoice>

/** As the register holds it: red ones too, whose amounts are below zero. They only come in files. */
export const VatInvoice = sound(true)
export type VatInvoice = z.output<typeof VatInvoice>

/** The screens change the original alone; the assistant corrects the rest, too. */
export const VatInvoiceChanges = fields.partial().extend({ attachment_url: z.string().max(500).optional() })
export type VatInvoiceChanges = z.input<typeof VatInvoiceChanges>
