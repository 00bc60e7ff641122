/*
 * Turns electronic invoices and the words beside them into one balanced entry, or into a question
 * where they leave something open. Each invoice is first assigned a side, then broken into signed
 * amounts per account, and these are summed over all invoices before being split into debit and
 * credit. The amount check stands apart from the booking: voucherOf doesn't call it, and books the
 * invoices' figures whatever amount the words contain.
 */
import { AccountCodes } from '#domain/bookkeeping/chart-roles.ts'
import type { Day } from '#domain/dates.ts'
import { type Cents, formatAmount, parseAmount, sidesOf, sumOf, toCents, toDecimal } from '#domain/money.ts'
import type { ElectronicInvoice } from '../../file-formats/index.ts'
import { expenseFor, partOf } from './booking.ts'
import { amountsIn } from './figures.ts'

/** What to ask where the person has written an amount that no invoice bears. */
export function otherAmountThan(invoices: readonly ElectronicInvoice[], words: string): string | undefined {
  // The question below proposes "按发票" as a reply, so these words have to end it even when a
  // differing amount stands beside them.
  if (/按.{0,2}发票|以发票为准/.test(words)) return undefined
  const total = sumOf(invoices.map((invoice) => toCents(invoice.total)))
  const borne = invoices.flatMap(({ amount, tax, total, items }) => [
    amount,
    tax,
    total,
    ...items.map((item) => item.amount),
  ])
  // Two invoices of 100.00 plus 6.00 make 212.00, 100.00, 6.00 and 106.00 known, so naming a part
  // or the sum raises no question.
  const known = new Set([total, ...borne.map((amount) => parseAmount(amount))])
  const written = amountsIn(words).map((amount) => parseAmount(amount))
  const last = written.at(-1)
  if (last === undefined || known.has(last)) return undefined
  return [
    `以哪个金额为准。您写的是 ${formatAmount(last)}，发票的价税合计是 ${formatAmount(total)}，两者不一致。`,
    '以发票为准请回复“按发票”；写错了请写出正确的金额；只付了一部分时请在“新建凭证”页面填写。',
  ].join('\n')
}

interface Bookkeeper {
  company: string
  isGeneralTaxpayer: boolean
  /** What the person said beside the invoices. */
  words: string
}

interface InvoiceEntry {
  issueDate: Day
  description: string
  lines: { accountCode: string; accountName: string; debitAmount: string; creditAmount: string }[]
}

/**
 * NFKC makes full-width and half-width brackets equal, so company names match however they were
 * typed.
 */
const plain = (text: string): string => text.normalize('NFKC').replace(/\s/g, '')

/** One voucher for all invoices of a question; a sentence where one of them is none of the company's. */
export function voucherOf(invoices: readonly ElectronicInvoice[], bookkeeper: Bookkeeper): InvoiceEntry | string {
  // Keyed by account code, so two purchases give one expense line of 200.00. The map keeps
  // insertion order, which becomes the order of the lines.
  const sums = new Map<string, Cents>()
  for (const invoice of invoices) {
    const side = sideOf(invoice, bookkeeper)
    // One undecided invoice stops the whole entry; nothing is booked in part.
    if (!side) {
      const { number, buyer, seller } = invoice
      return `发票 ${number} 是采购还是销售（购买方“${buyer.name}”和销售方“${seller.name}”都不是“${bookkeeper.company}”）。`
    }
    for (const [account, amount] of linesOf(invoice, side, bookkeeper)) {
      sums.set(account, (sums.get(account) ?? 0n) + amount)
    }
  }
  const [first] = invoices
  // Dates written like 2026-12-18 sort correctly as text, so the last one is the latest issue
  // date.
  const dates = invoices.map(({ issue_date: date }) => date).sort()
  const bought = invoices.flatMap(({ items }) => items.map(({ name }) => name)).join(' ')
  const nameFor = (code: string) => [bookkeeper.words, code.startsWith('5') && partOf(bought)].filter(Boolean).join(' ')
  // Cuts the category between asterisks: "*广告服务*推广费" leaves 推广费.
  const item = first?.items[0]?.name.replace(/^\*.*\*/, '') || '发票'
  const more = invoices.length > 1 ? `等 ${invoices.length} 张发票` : ''
  return {
    issueDate: dates.at(-1) ?? '',
    description: `${item}${more}（${first && sideOf(first, bookkeeper) === 'sale' ? first.buyer.name : first?.seller.name}）`,
    lines: [...sums]
      .filter(([, amount]) => amount !== 0n)
      .map(([accountCode, amount]) => {
        const { debit, credit } = sidesOf(amount)
        return {
          accountCode,
          accountName: nameFor(accountCode),
          debitAmount: toDecimal(debit),
          creditAmount: toDecimal(credit),
        }
      }),
  }
}

/**
 * The names on the invoice outrank the words, which count only where neither party is the company.
 * Words of a sale are tried before those of a purchase.
 */
function sideOf({ buyer, seller }: ElectronicInvoice, { company, words }: Bookkeeper): 'sale' | 'purchase' | undefined {
  if (plain(buyer.name) === plain(company)) return 'purchase'
  if (plain(seller.name) === plain(company)) return 'sale'
  if (/销售|销项|收入/.test(words)) return 'sale'
  return /采购|购买|进项|支付|付款|报销|费用/.test(words) ? 'purchase' : undefined
}

/** Debits are positive, credits negative; so a red invoice takes back what the first one booked. */
function linesOf(invoice: ElectronicInvoice, side: 'sale' | 'purchase', bookkeeper: Bookkeeper): [string, Cents][] {
  // The amounts returned must sum to zero or the entry won't balance: 106.00 - 100.00 - 6.00 for a
  // sale.
  const { words, isGeneralTaxpayer } = bookkeeper
  const [amount, tax, total] = [toCents(invoice.amount), toCents(invoice.tax), toCents(invoice.total)]
  if (side === 'sale') {
    return [
      [/已收|收到/.test(words) ? AccountCodes.bank : AccountCodes.receivables, total],
      [AccountCodes.revenue, -amount],
      [AccountCodes.taxes, -tax],
    ]
  }
  // Tax that can't be deducted becomes part of the expense: 106.00 is debited there, and the zero
  // left for tax is filtered out later.
  const isDeductible = isGeneralTaxpayer && invoice.kind.includes('专用')
  const expense = expenseFor(invoice.items.map(({ name }) => name).join(' '))
  // Order matters: "现金支付" also contains 支付, and would go to the bank if cash weren't tried first.
  // Without a word of payment the total stays owed to the supplier.
  const paidFrom = /现金/.test(words)
    ? AccountCodes.cash
    : /报销|垫付/.test(words)
      ? AccountCodes.otherPayables
      : /已付|支付|付款/.test(words)
        ? AccountCodes.bank
        : AccountCodes.payables
  return [
    [expense, isDeductible ? amount : total],
    [AccountCodes.taxes, isDeductible ? tax : 0n],
    [paidFrom, -total],
  ]
}
