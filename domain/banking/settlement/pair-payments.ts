import { groupBy, nearest } from '../../groups.ts'
import { type Cents, smaller } from '../../money.ts'
import type { Invoice, PaymentLine } from './settle.ts'

export type UnusedLine = Pick<PaymentLine, 'id' | 'party' | 'day' | 'amount'>

export interface UnpaidInvoice extends Pick<Invoice, 'id' | 'party' | 'day'> {
  /** What is to be paid on it. */
  owed: Cents
}

export interface Tolerances {
  days: number
  /** As a fraction of the invoice's amount. */
  amount: number
  /** Out of 100. */
  minScore: number
}

export interface PaymentPair<Of extends UnpaidInvoice = UnpaidInvoice, Line extends UnusedLine = PaymentLine> {
  invoice: Of
  line: Line
  /** What the line pays of the invoice. */
  amount: Cents
  score: number
  isExact: boolean
}

/**
 * What speaks against a pair, in points. Without a name only an exact amount passes the usual 70 on a distant day; another
 * company's name never does.
 */
const points = { unnamed: 20, otherName: 40, otherAmount: 5, perPercent: 2, daysPerPoint: 5 }

/**
 * An invoice looks at so many lines of its seller, of nobody and of others: enough for years of like monthly payments,
 * and so few that thousands of invoices and lines of one amount are paired in a moment.
 */
const mostLooks = 100

const dayNumber = (day: string): number => Date.parse(day) / 86_400_000

/** A line as it is compared, thousands of times. */
interface Payment<Line> {
  line: Line
  amount: number
  day: number
}
/** By amount, and those of one amount by day. */
type Payments<Line> = readonly { amount: number; payments: readonly Payment<Line>[] }[]

function sorted<Line>(payments: readonly Payment<Line>[]): Payments<Line> {
  const inOrder = payments.toSorted((one, other) => one.amount - other.amount || one.day - other.day)
  return [...groupBy(inOrder, ({ amount }) => amount)].map(([amount, alike]) => ({ amount, payments: alike }))
}

interface Wanted {
  owed: number
  day: number
  /** What the name takes of each score. */
  name: number
}

/** What of these may pay an invoice. */
function* matchesIn<Line>(all: Payments<Line>, { owed, day, name }: Wanted, { days, amount, minScore }: Tolerances) {
  let looks = 0
  for (const { amount: paid, payments } of nearest(all, owed, (one) => one.amount)) {
    const difference = Math.abs(paid - owed)
    if (difference > Math.floor(owed * amount + 0.5)) return
    const percent = (difference / owed) * 100
    const best = 100 - name - (difference === 0 ? 0 : points.otherAmount + percent * points.perPercent)
    for (const payment of nearest(payments, day, (one) => one.day)) {
      if (++looks > mostLooks) return
      const distance = Math.abs(payment.day - day)
      const score = Math.round(best - distance / points.daysPerPoint)
      if (distance > days || score < minScore) break
      yield { line: payment.line, score, distance }
    }
  }
}

/**
 * Finds the payment of each invoice by name, amount and day. The best pairs are made first; an invoice and a line stand in
 * one pair at most.
 */
export function pairPayments<Of extends UnpaidInvoice, Line extends UnusedLine>(
  invoices: readonly Of[],
  lines: readonly Line[],
  tolerances: Tolerances,
): PaymentPair<Of, Line>[] {
  const payments = lines.map((line) => ({ line, amount: Number(line.amount), day: dayNumber(line.day) }))
  const ofParty = new Map([...groupBy(payments, ({ line }) => line.party)].map(([party, its]) => [party, sorted(its)]))
  const named = sorted(payments.filter(({ line }) => line.party !== ''))
  /** By score and then by day, the best first. */
  const ranks: { invoice: Of; line: Line; score: number }[][] = []
  for (const invoice of invoices) {
    const [owed, day, { party }] = [Number(invoice.owed), dayNumber(invoice.day), invoice]
    const places: [Payments<Line> | undefined, name: number][] = [
      [ofParty.get(party), 0],
      [party === '' ? undefined : ofParty.get(''), points.unnamed],
      [named, points.otherName],
    ]
    for (const [among, name] of places) {
      if (!among || 100 - name < tolerances.minScore) continue
      for (const { line, score, distance } of matchesIn(among, { owed, day, name }, tolerances)) {
        if (among === named && line.party === party) continue
        const rank = (100 - score) * (tolerances.days + 1) + distance
        ranks[rank] ??= []
        ranks[rank].push({ invoice, line, score })
      }
    }
  }
  const taken = new Set<string>()
  return ranks.flat().flatMap(({ invoice, line, score }) => {
    const ids = [invoice.id, line.id]
    if (ids.some((id) => taken.has(id))) return []
    for (const id of ids) taken.add(id)
    const isExact = line.amount === invoice.owed && (line.party === '' || line.party === invoice.party)
    return [{ invoice, line, amount: smaller(line.amount, invoice.owed), score, isExact }]
  })
}
