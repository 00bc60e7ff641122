import { SaxesParser } from 'saxes'
import { z } from 'zod'
import { isDay } from '#domain/dates.ts'
import { parseAmount, sumOf, toDecimal } from '#domain/money.ts'

const Party = z.object({
  name: z.string(),
  tax_number: z.string(),
  /** With the telephone, and the bank with the account's number, as invoices print them. */
  address: z.string().optional(),
  bank: z.string().optional(),
})

/** What a mainland electronic invoice says, as it stands there. */
export const ElectronicInvoice = z.object({
  document: z.literal('electronic_invoice'),
  number: z.string(),
  /** 增值税专用发票 or 普通发票. */
  kind: z.string(),
  /** 01 for a special invoice, 02 for an ordinary one. */
  kind_code: z.string().optional(),
  issue_date: z.string(),
  seller: Party,
  buyer: Party,
  items: z.array(z.object({ name: z.string(), amount: z.string(), tax_rate: z.string(), tax: z.string() })),
  amount: z.string(),
  tax: z.string(),
  total: z.string(),
  remarks: z.string(),
})
export type ElectronicInvoice = z.output<typeof ElectronicInvoice>

interface Element {
  name: string
  text: string
  children: Element[]
}

const deepest = 50
/** Elements and attributes: some ten thousand lines of an invoice. */
const mostParts = 100_000

/** Entities of the file's own making are never unfolded. */
function parse(xml: string): Element {
  const root: Element = { name: '', text: '', children: [] }
  const open = [root]
  const parser = new SaxesParser()
  parser.on('error', (error) => {
    throw error
  })
  parser.on('doctype', () => {
    throw new Error('an invoice has no document type')
  })
  let parts = 0
  const countPart = () => {
    if (++parts > mostParts) throw new Error('too many parts')
  }
  parser.on('attribute', countPart)
  parser.on('opentag', ({ name }) => {
    countPart()
    const element: Element = { name, text: '', children: [] }
    open.at(-1)?.children.push(element)
    if (open.push(element) > deepest) throw new Error('nested too deeply')
  })
  const take = (text: string) => {
    const element = open.at(-1)
    if (element) element.text += text
  }
  parser.on('text', take)
  parser.on('cdata', take)
  parser.on('closetag', () => void open.pop())
  parser.write(xml).close()
  return root
}

/** The first element along a path, wherever the path begins. */
function find(element: Element | undefined, [name, ...rest]: string[]): Element | undefined {
  if (!element || name === undefined) return element
  for (const child of element.children) {
    const found = child.name === name ? find(child, rest) : find(child, [name, ...rest])
    if (found) return found
  }
  return undefined
}

const textAt = (element: Element | undefined, path: string): string => find(element, path.split('/'))?.text.trim() ?? ''

/** Undefined for XML of any other kind, and for an invoice whose sums don't add up. */
export function readElectronicInvoice(xml: string): ElectronicInvoice | undefined {
  const root = find(parse(xml), ['EInvoice'])
  const data = find(root, ['EInvoiceData'])
  if (!root || !data) return undefined
  const party = (side: 'Seller' | 'Buyer') => {
    const text = (field: string) => textAt(data, `${side}Information/${side}${field}`)
    const both = (one: string, other: string) => [text(one), text(other)].filter(Boolean).join(' ') || undefined
    return {
      name: text('Name'),
      tax_number: text('IdNum'),
      address: both('Addr', 'TelNum'),
      bank: both('BankName', 'BankAccNum'),
    }
  }
  const invoice = {
    document: 'electronic_invoice' as const,
    number: textAt(root, 'TaxSupervisionInfo/InvoiceNumber'),
    kind: textAt(root, 'GeneralOrSpecialVAT/LabelName') || textAt(root, 'EInvoiceType/LabelName'),
    kind_code: textAt(root, 'GeneralOrSpecialVAT/LabelCode') || undefined,
    issue_date: (textAt(root, 'TaxSupervisionInfo/IssueTime') || textAt(data, 'BasicInformation/RequestTime')).slice(
      0,
      10,
    ),
    seller: party('Seller'),
    buyer: party('Buyer'),
    items: data.children
      .filter(({ name }) => name === 'IssuItemInformation')
      .map((item) => ({
        name: textAt(item, 'ItemName'),
        amount: textAt(item, 'Amount'),
        tax_rate: textAt(item, 'TaxRate'),
        tax: textAt(item, 'ComTaxAm'),
      })),
    amount: textAt(data, 'BasicInformation/TotalAmWithoutTax'),
    tax: textAt(data, 'BasicInformation/TotalTaxAm'),
    total: textAt(data, 'BasicInformation/TotalTax-includedAmount'),
    remarks: textAt(data, 'AdditionalInformation/Remark'),
  }
  // Exempt invoices write their tax as "***".
  const taxed = /\d/.test(invoice.tax) ? invoice.tax : '0'
  const [amount, tax, total] = [invoice.amount, taxed, invoice.total].map((text) => parseAmount(text))
  if (amount === undefined || tax === undefined || total === undefined) return undefined
  if (!isDay(invoice.issue_date) || sumOf([amount, tax]) !== total) return undefined
  return { ...invoice, amount: toDecimal(amount), tax: toDecimal(tax), total: toDecimal(total) }
}

/** From what `readDocument` makes of one. */
export function invoiceIn(text: string): ElectronicInvoice | undefined {
  if (!text.startsWith('{')) return undefined
  try {
    return ElectronicInvoice.parse(JSON.parse(text))
  } catch {
    return undefined
  }
}

/** The number of an invoice, also of one that came as a PDF. A red one names that of the invoice it takes back, too. */
export const invoiceNumberIn = (text: string): string | undefined =>
  invoiceIn(text)?.number || /(?<!红冲.{0,8})发票号码[\s:：|]*(\d{20}|\d{8})(?!\d)/.exec(text)?.[1]
