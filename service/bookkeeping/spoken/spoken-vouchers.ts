import type { SpokenPayment } from '#domain/agent/conversations/records.ts'
import { AccountCodes, type ChartRole } from '#domain/bookkeeping/chart-roles.ts'
import { businessesIn, isOf, tokensIn } from '#domain/bookkeeping/spoken/tokens.ts'
import type { Day } from '#domain/dates.ts'
import { type Cents, formatPercent, portionOf, toCents, toDecimal } from '#domain/money.ts'
import { inFigures } from '#domain/numerals.ts'
import { daysIn, type NotedVoucher } from '../../agent/index.ts'
import { linesOf, paidBy } from './booking.ts'
import {
  amountsIn,
  clausesOf,
  measure,
  otherFigures,
  pieces,
  piecesForEach,
  piecesIn,
  withoutAmounts,
} from './figures.ts'
import { paymentIn } from './payment.ts'

type Spoken = Omit<NotedVoucher, 'id'>

interface Bookkeeper {
  today: Day
  isGeneralTaxpayer: boolean
}

/**
 * A sentence may tell of several payments: each clause with an amount is one. What stands between two belongs to the
 * first of them, what stands at the end to all.
 */
function paymentsIn(text: string): { payments: string[]; ending: string } {
  const clauses = clausesOf(text)
  const hasAmount = (clause: string) => amountsIn(clause).length > 0
  const last = clauses.findLastIndex(hasAmount)
  const payments: string[] = []
  let before = ''
  for (const clause of clauses.slice(0, last + 1)) {
    if (hasAmount(clause)) payments.push(before + clause)
    else if (payments.length > 0) payments.push(`${payments.pop()},${clause}`)
    before = payments.length > 0 ? '' : `${before}${clause},`
  }
  return { payments, ending: clauses.slice(last + 1).join(',') }
}

/** Nobody can say which of two days it was. */
const onlyDayIn = (text: string, today: Day): Day | undefined => {
  const [day, ...others] = new Set(daysIn(text, today).map(({ start }) => start))
  return others.length > 0 ? undefined : day
}

/** "1500 元一台", "三个月房租，一个月 3000 元" */
const unitPrice = new RegExp(`\\d\\s*[元块]?\\s*[一/](?:个(?!月)|${measure})|(个月|${measure}).*一\\s*\\1`)

const isForEach = (clause: string): boolean =>
  unitPrice.test(clause) || /(?:各|每[人个笔月天])\D{0,3}\d/.test(inFigures(clause).replace(pieces, ' '))

const vatRates = [13, 9, 6, 5, 3, 1]

/** The tax that a special invoice names beside the only amount, as long as that holds it. */
function taxIn(text: string): { plain: string; tax?: string } {
  const [clause = '', tax = ''] = /[^,。;]*税额\D{0,3}(\d[\d.]*)[^,。;]*/.exec(text) ?? []
  const plain = text.replace(clause, '专票')
  const [total, ...others] = amountsIn(plain)
  const isHeld = vatRates.some((rate) => Math.abs((Number(total) * rate) / (100 + rate) - Number(tax)) < 0.02)
  return clause && others.length === 0 && isHeld ? { plain, tax } : { plain: text }
}

export function vouchersIn(said: string, bookkeeper: Bookkeeper): Spoken[] {
  const { today } = bookkeeper
  const { plain: text, tax } = taxIn(said)
  const { payments, ending } = paymentsIn(text)
  const isClear = payments.every(
    (payment) =>
      amountsIn(payment).length === 1 && !isForEach(payment) && (payments.length === 1 || !otherFigures.test(payment)),
  )
  // Of several amounts that aren't all payments none can be the one: the person has to say.
  if (payments.length === 0 || !isClear) {
    return [{ ...headOf(text, onlyDayIn(text, today), piecesIn(text)), ...heardAs({ text }, bookkeeper) }]
  }
  const act = paymentIn(text, today)?.act ?? ''
  const unsaid = payments.filter((payment) => piecesIn(payment) === undefined).length
  let date: Day | undefined
  return payments.map((payment, place) => {
    const isUnclear = daysIn(payment, today).length > 0 && !onlyDayIn(payment, today)
    date = isUnclear ? undefined : (onlyDayIn(payment, today) ?? onlyDayIn(ending, today) ?? date)
    const told = place === 0 || paymentIn(payment, today)?.act ? payment : act + payment
    const [amount = ''] = amountsIn(payment)
    const text = [told, ending].filter(Boolean).join(',')
    return {
      ...headOf(text, date, piecesIn(payment) ?? piecesForEach(ending, unsaid)),
      ...heardAs({ text, amount, ...(tax && { tax }) }, bookkeeper),
    }
  })
}

/** The lines, where the words tell all of them; else the words, of which the books may know more. */
function heardAs(said: SpokenPayment, { today, isGeneralTaxpayer }: Bookkeeper): Pick<Spoken, 'lines' | 'said'> {
  const payment = paymentIn(said.text, today)
  const asksTax = isGeneralTaxpayer && payment?.hasSpecialInvoice && payment.way === 'out'
  const { tax: _, ...rest } = said
  const told = asksTax ? { ...said, asksTax } : rest
  const lines = payment?.unread.length === 0 ? linesOf(payment, told) : []
  return lines.length > 0 ? { lines } : { lines, said: told }
}

/** A sale of which only the amount is told, with tax at the company's usual rate; elsewhere there is none to split off. */
export function saleIn(text: string, today: Day, rate: number | undefined): Spoken | undefined {
  const [amount, ...others] = amountsIn(text)
  if (!amount || others.length > 0 || /不含税|税率|\d\s*%|免税|出口/.test(text)) return undefined
  const total = toCents(amount)
  const net = rate === undefined ? total : portionOf(total, '1', (1 + rate).toFixed(4))
  const line = (role: ChartRole, debit: Cents, credit: Cents, accountName?: string) => ({
    accountCode: AccountCodes[role],
    ...(accountName && { accountName }),
    debitAmount: Number(toDecimal(debit)),
    creditAmount: Number(toDecimal(credit)),
  })
  const lines = [
    line(/收到|存入|已[收存]|现金/.test(text) ? 'bank' : 'receivables', total, 0n),
    line('revenue', 0n, net),
    ...(total > net ? [line('taxes', 0n, total - net, '销项税额')] : []),
  ]
  const head = headOf(text, onlyDayIn(text, today), piecesIn(text))
  return {
    ...head,
    description: head.description + (rate === undefined ? '' : `（含增值税 ${formatPercent(rate)}）`),
    lines: paidBy(text, lines),
    ...(paymentIn(text, today)?.unread.length !== 0 && { said: { text } }),
  }
}

const headOf = (text: string, entryDate: Day | undefined, attachmentCount: number | undefined) => ({
  description: descriptionIn(text),
  ...(entryDate && { entryDate }),
  ...(attachmentCount !== undefined && { attachmentCount }),
})

const hasActs = (part: string): boolean => tokensIn(part).some((token) => isOf(token, 'pays', 'comes', 'sends'))

/** The part that tells what it was for, without what the voucher says in fields of its own. */
function descriptionIn(text: string): string {
  const parts = withoutAmounts(text)
    .replace(/\s+的/g, '的')
    .split(/[,。;\n]+|\s{2,}/)
    .map((part) => part.trim())
    .filter(Boolean)
  const place = parts.findIndex((part) => businessesIn(part).length > 0)
  const telling = (parts[place] ?? parts[0] ?? '日常收支').replace(/^是/, '')
  // "转给盛达五金 8000 元，货款" tells who got it before it tells what for.
  const act = hasActs(telling) ? undefined : parts.slice(0, Math.max(place, 0)).find(hasActs)
  return ((act ?? '') + telling).slice(0, 100)
}
