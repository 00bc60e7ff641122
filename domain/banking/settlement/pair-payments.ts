import { absolute, type Cents, shareOf, smaller } from '../../money.ts'
import type { Invoice, PaymentLine } from './settle.ts'

export interface UnpaidInvoice extends Invoice {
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

export interface PaymentPair<Of extends UnpaidInvoice = UnpaidInvoice, Line extends PaymentLine = PaymentLine> {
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

/** An invoice goes on looking among so many lines: enough for years of equal monthly payments. */
const mostCandidates = 50

const dayNumber = (day: string): number => Date.parse(day) / 86_400_000

function scoreOf({ party, owed }: UnpaidInvoice, line: PaymentLine, days: number): number {
  const difference = absolute(line.amount - owed)
  const percent = (Number(difference) / Number(owed)) * 100
  const name = line.party === party ? 0 : line.party ? points.otherName : points.unnamed
  const amount = difference === 0n ? 0 : points.otherAmount + percent * points.perPercent
  return Math.round(100 - name - amount - days / points.daysPerPoint)
}

/**
 * Finds the payment of each invoice by name, amount and day. The best pairs are made first; an invoice and a line stand in
 * one pair at most.
 */
export function pairPayments<Of extends UnpaidInvoice, Line extends PaymentLine>(
  invoices: readonly Of[],
  lines: readonly Line[],
  tolerances: Tolerances,
): PaymentPair<Of, Line>[] {
  const byAmount = lines
    .map((line) => ({ line, day: dayNumber(line.day) }))
    .sort((one, other) => Number(one.line.amount - other.line.amount))
  const candidates = invoices.flatMap((invoice) => {
    const [day, reach] = [dayNumber(invoice.day), shareOf(invoice.owed, tolerances.amount.toFixed(6))]
    const found: (PaymentPair<Of, Line> & { days: number })[] = []
    for (let at = firstFrom(byAmount, invoice.owed - reach); at < byAmount.length; at++) {
      const candidate = byAmount[at]
      if (!candidate || candidate.line.amount > invoice.owed + reach) break
      const days = Math.abs(candidate.day - day)
      if (days > tolerances.days) continue
      const { line } = candidate
      const score = scoreOf(invoice, line, days)
      const isOthers = line.party !== '' && line.party !== invoice.party
      if (score >= tolerances.minScore) {
        const isExact = line.amount === invoice.owed && !isOthers
        found.push({ invoice, line, amount: smaller(line.amount, invoice.owed), score, days, isExact })
      }
    }
    return found.sort(better).slice(0, mostCandidates)
  })
  const taken = new Set<string>()
  return candidates.sort(better).flatMap(({ days: _, ...pair }) => {
    const ids = [pair.invoice.id, pair.line.id]
    if (ids.some((id) => taken.has(id))) return []
    for (const id of ids) taken.add(id)
    return [pair]
  })
}

/** Sorting keeps the order of equal ones, so the same data always make the same pairs. */
const better = (one: { score: number; days: number }, other: { score: number; days: number }): number =>
  other.score - one.score || one.days - other.days

/** The place of the first line that isn't below an amount. */
function firstFrom(lines: readonly { line: PaymentLine }[], amount: Cents): number {
  let [low, high] = [0, lines.length]
  while (low < high) {
    const middle = (low + high) >> 1
    if ((lines[middle]?.line.amount ?? 0n) < amount) low = middle + 1
    else high = middle
  }
  return low
}
