import { type Day, isDay } from '#domain/dates.ts'
import { type Cents, parseAmount, toDecimal } from '#domain/money.ts'
import { beginningOf } from '#domain/text.ts'
import { type ElectronicInvoice, invoiceIn, invoiceNumberIn } from './electronic-invoice.ts'

/** What an invoice says; whatever can't be read is empty. */
export interface Receipt {
  expense_date: Day | ''
  total_amount: string
  tax_amount: string
  tax_rate: string
  description: string
  invoice_number: string
  seller_name: string
  seller_tax_id: string
  buyer_name: string
  buyer_tax_id: string
  items: string[]
}

/** "*纸制品*打印纸": the part between the signs is the tax authority's. */
const plainItem = (name: string): string => name.replace(/^\*[^*]*\*/, '').trim()

const summaryOf = (items: readonly string[], seller: string): string =>
  beginningOf([...new Set(items.map(plainItem))].filter(Boolean).slice(0, 3).join('、') || seller, longest)

/** Of a text that a line of a claim keeps. */
const longest = 200
const mostItems = 100
const keptItems = (names: readonly string[]) => names.slice(0, mostItems).map((name) => beginningOf(name, longest))

const asPercent = (rate: string): string => {
  const part = Number(rate)
  return rate && Number.isFinite(part) ? `${Number((part * 100).toFixed(2))}%` : rate
}

/** An electronic invoice tells field by field. */
export function receiptOf({ issue_date, number, total, tax, seller, buyer, items }: ElectronicInvoice): Receipt {
  const names = items.map(({ name }) => name)
  return {
    expense_date: issue_date,
    total_amount: total,
    tax_amount: tax,
    tax_rate: [...new Set(items.map(({ tax_rate }) => asPercent(tax_rate)))].filter(Boolean).join('、'),
    description: summaryOf(names, seller.name),
    invoice_number: number,
    seller_name: seller.name,
    seller_tax_id: seller.tax_number,
    buyer_name: buyer.name,
    buyer_tax_id: buyer.tax_number,
    items: keptItems(names),
  }
}

const figure = String.raw`[¥￥]?\s*([\d,]+\.\d{2})(?!\d)`
const amountAt = (text: string, pattern: RegExp, place = 1): Cents | undefined =>
  parseAmount(pattern.exec(text)?.[place] ?? '')

const allOf = (text: string, pattern: RegExp): string[] => [...text.matchAll(pattern)].map(([, found = '']) => found)

const months = ['jan', 'feb', 'mar', 'apr', 'may', 'jun', 'jul', 'aug', 'sep', 'oct', 'nov', 'dec']
const monthName = String.raw`(${months.join('|')})[a-z]*\.?`

function dayIn(text: string): Day | '' {
  const written = String.raw`(\d{4})\s*[年/.-]\s*(\d{1,2})\s*[月/.-]\s*(\d{1,2})(?!\d)`
  const [, year, month, day] =
    new RegExp(String.raw`日期\s*[:：]?\s*${written}`).exec(text) ??
    new RegExp(written).exec(text) ??
    englishDayIn(text)
  const found = [year, month?.padStart(2, '0'), day?.padStart(2, '0')].join('-')
  return isDay(found) ? found : ''
}

/** "December 5, 2026" and "5 Dec 2026", in the order of the other form. */
function englishDayIn(text: string): string[] {
  const [, name, day, year] = new RegExp(String.raw`${monthName}\s+(\d{1,2}),?\s+(\d{4})`, 'i').exec(text) ?? []
  const [, otherDay, otherName, otherYear] =
    new RegExp(String.raw`(\d{1,2})\s+${monthName},?\s+(\d{4})`, 'i').exec(text) ?? []
  const month = months.indexOf((name ?? otherName ?? '').toLowerCase()) + 1
  return ['', year ?? otherYear ?? '', String(month), day ?? otherDay ?? '']
}

/** The one that is paid, which stands behind the sum in words. */
function totalIn(text: string): Cents | undefined {
  const named =
    amountAt(text, new RegExp(`价税合计[^¥￥]{0,80}?${figure}`)) ??
    amountAt(text, /(?<!sub\s?-?)total[a-z\s]{0,20}[:：]?\s*[A-Z]{0,3}\s*\$?\s*([\d,]+\.\d{2})(?!\d)/i)
  if (named !== undefined || !/发票|收据|小票|车票|客票|票价|行程单/.test(text)) return named
  return (
    amountAt(text, new RegExp(String.raw`(?:票价|金额|合计|总计)\s*[:：]?\s*${figure}`)) ??
    amountAt(text, /[¥￥]\s*([\d,]+\.\d{2})(?!\d)/)
  )
}

/** Taken only where it makes the total together with the amount beside it. */
function taxIn(text: string, total: Cents): Cents | undefined {
  const sums = new RegExp(String.raw`(?<!税)合\s*计\s*${figure}\s*${figure}`)
  const [amount, tax] = [amountAt(text, sums), amountAt(text, sums, 2)]
  return amount !== undefined && tax !== undefined && amount + tax === total ? tax : undefined
}

/** The text of a printed invoice, read by the labels that all of them bear. Undefined for what is none. */
export function receiptIn(text: string): Receipt | undefined {
  const electronic = invoiceIn(text)
  if (electronic) return receiptOf(electronic)
  const total = totalIn(text)
  if (total === undefined) return undefined
  const tax = taxIn(text, total)
  const [buyer = '', seller = ''] = allOf(text, /名\s*称\s*[:：]\s*([^\s:：|]{1,200})/g)
  // Their label may stand in the line above.
  const [buyerId = '', sellerId = ''] = allOf(text, /(?<![\dA-Z])([1-9A-Z][\dA-Z]{17})(?![\dA-Z])/g)
  const items = allOf(text, /(\*[^*\s]+\*[^\s|]+)/g)
  return {
    expense_date: dayIn(text),
    total_amount: toDecimal(total),
    tax_amount: tax === undefined ? '' : toDecimal(tax),
    tax_rate: /(?<!\d)\d{1,2}%/.exec(text)?.[0] ?? '',
    description: summaryOf(items, seller),
    invoice_number: invoiceNumberIn(text) ?? /(?<!\d)\d{20}(?!\d)/.exec(text)?.[0] ?? '',
    seller_name: seller,
    seller_tax_id: sellerId,
    buyer_name: buyer,
    buyer_tax_id: buyerId,
    items: keptItems(items),
  }
}
