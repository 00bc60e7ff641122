import type { InvoiceType } from '#domain/banking/invoices/invoice.ts'
import { VatInvoice } from '#domain/banking/invoices/invoice-form.ts'
import { absolute, type Cents, parseAmount, shareOf, sumOf, toCents, toDecimal } from '#domain/money.ts'
import { beginningOf } from '#domain/text.ts'
import { type ElectronicInvoice, readElectronicInvoice } from '../../file-formats/index.ts'
import type { RateShare } from '../tables.ts'
import type { NewInvoice } from './store-invoices.ts'

const types: Readonly<Record<string, InvoiceType>> = { '01': 'vat_special', '02': 'vat_common' }

/** What the tax authority's XML says of an invoice of this company, or in a sentence why it can't be taken. */
export function invoiceOfFile(xml: string, ownTaxNumbers: ReadonlySet<string>): NewInvoice | string {
  const file = read(xml)
  if (typeof file === 'string') return file
  const { seller, buyer } = file
  const isOwn = ({ tax_number }: ElectronicInvoice['seller']) => ownTaxNumbers.has(tax_number.toUpperCase())
  if (!isOwn(seller) && !isOwn(buyer)) {
    return `购方（${buyer.tax_number || buyer.name}）和销方（${seller.tax_number || seller.name}）都不是本企业`
  }
  const shares = sharesOf(file)
  if (!shares) return '发票明细的税率或金额无法识别'
  const checked = VatInvoice.safeParse({
    direction: isOwn(seller) ? 'output' : 'input',
    invoice_type: types[file.kind_code ?? ''] ?? 'vat_electronic',
    invoice_format: 'fully_digital',
    invoice_number: file.number,
    issue_date: file.issue_date,
    buyer_name: buyer.name,
    buyer_tax_number: buyer.tax_number,
    buyer_address: buyer.address,
    buyer_bank: buyer.bank,
    seller_name: seller.name,
    seller_tax_number: seller.tax_number,
    seller_address: seller.address,
    seller_bank: seller.bank,
    amount_excl_tax: file.amount,
    tax_rate: shares[0].rate,
    tax_amount: file.tax,
    amount_incl_tax: file.total,
    remarks: beginningOf(file.remarks, 2000),
  })
  if (!checked.success) return checked.error.issues[0]?.message ?? '发票内容不完整'
  return {
    ...checked.data,
    reverses: toCents(file.total) < 0n ? blueInvoiceIn(file.remarks) : undefined,
    ...(shares.length > 1 && { rates: shares }),
  }
}

function read(xml: string): ElectronicInvoice | string {
  try {
    return readElectronicInvoice(xml) ?? '不是税务机关的电子发票，或其日期、金额有误'
  } catch {
    return 'XML 格式有误或含有 DOCTYPE 声明，请从电子税务局重新下载'
  }
}

/** An old invoice is named by its code and number, whether the red one is an old one itself or fully digital. */
function blueInvoiceIn(remarks: string): NewInvoice['reverses'] {
  const text = remarks.normalize('NFKC')
  const digital = /被红冲蓝字数电(?:发票|票)号码:\s*(\d{20})(?!\d)/.exec(text)?.[1]
  if (digital) return { code: '', number: digital }
  const [, code, number] =
    /(?:正数|蓝字)\D{0,12}代码:\s*(\d{12}|\d{10})(?!\d)\D{0,20}号码:\s*(\d{8})(?!\d)/.exec(text) ?? []
  return code && number ? { code, number } : undefined
}

/** In percent: "0.06" and "6%" are 6, and words such as 免税 mean that there is no tax. */
function rateIn(text: string): string | undefined {
  if (!/\d/.test(text)) return '0.00'
  const [, figure, percent] = /^(\d{1,2}(?:\.\d{1,4})?)(%?)$/.exec(text) ?? []
  return figure && toDecimal(shareOf(percent ? 100n : 10_000n, figure))
}

/** What falls to each rate, the largest share first. Lines are rounded one by one: it takes what they miss the totals by. */
function sharesOf({ items, amount, tax }: ElectronicInvoice): [RateShare, ...RateShare[]] | undefined {
  const shares = new Map<string, { amount: Cents; tax: Cents }>()
  for (const item of items) {
    const [rate, own, ownTax] = [rateIn(item.tax_rate), parseAmount(item.amount), parseAmount(item.tax || '0') ?? 0n]
    if (rate === undefined || own === undefined) return undefined
    const share = shares.get(rate) ?? { amount: 0n, tax: 0n }
    shares.set(rate, { amount: share.amount + own, tax: share.tax + ownTax })
  }
  const [largest, ...others] = [...shares].sort(([, one], [, other]) =>
    Number(absolute(other.amount) - absolute(one.amount)),
  )
  if (!largest) return undefined
  const rest = (total: string, of: 'amount' | 'tax') =>
    toDecimal(toCents(total) - sumOf(others.map(([, share]) => share[of])))
  return [
    { rate: largest[0], amount: rest(amount, 'amount'), tax: rest(tax, 'tax') },
    ...others.map(([rate, share]) => ({ rate, amount: toDecimal(share.amount), tax: toDecimal(share.tax) })),
  ]
}
