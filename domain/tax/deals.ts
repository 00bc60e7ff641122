import { addDays, type Day, daysBetween, monthOf } from '../dates.ts'
import { groupBy, nearest } from '../groups.ts'
import type { Range } from '../ledgers/books.ts'
import { absolute, type Cents, notBelowZero, smaller, sumOf } from '../money.ts'

/** What an invoice or a voucher says of a sale or a purchase; below zero where it takes one back. */
export interface DealPaper {
  id: string
  day: Day
  partnerId: string | null
  /** Without tax. */
  net: Cents
  tax: Cents
}

export interface DealInvoice extends DealPaper {
  /** With tax, also of purchases, of which only the tax counts. */
  amount: Cents
  /** Somebody has said that no voucher up to this day books it, or none but those that are linked with it. */
  unbookedOn: Day | null
  /** When they said so, in seconds: what was posted later may book it all the same. */
  unbookedAt: number | null
}

export interface DealVoucher extends DealPaper {
  /** In seconds. */
  postedAt: number
  /** The voucher that it takes back. */
  reversesId: string | null
  /** Where it names several partners: what it books of each, with tax. */
  shares: readonly PartnerShare[] | null
}

export interface PartnerShare {
  partnerId: string
  amount: Cents
}

export interface Deal<Invoice extends DealInvoice = DealInvoice, Voucher extends DealVoucher = DealVoucher> {
  invoices: Invoice[]
  vouchers: Voucher[]
  /** Invoices that are here only because they could be: nothing but an amount or a partner speaks for it. */
  guessed: Invoice[]
  /** Vouchers that are here only because they could book the rest of its invoices. */
  perhaps: Voucher[]
}

const grossOf = (papers: readonly DealPaper[]): Cents => sumOf(papers.map(({ net, tax }) => net + tax))
const netOf = (papers: readonly DealPaper[]): Cents => sumOf(papers.map(({ net }) => net))

/** What matching asks of a deal again and again. */
interface Known<Own extends Deal> {
  deal: Own
  partnerId: string | null
  /** Of the first paper. */
  day: Day
  month: string
  invoiced: Cents
  booked: Cents
}

function known<Own extends Deal>(deal: Own): Known<Own> {
  const papers: DealPaper[] = [...deal.invoices, ...deal.vouchers]
  let [first] = papers
  for (const paper of papers) if (first && paper.day < first.day) first = paper
  const day = first?.day ?? ''
  return {
    deal,
    partnerId: papers.find(({ partnerId }) => partnerId)?.partnerId ?? null,
    day,
    month: monthOf(day),
    invoiced: grossOf(deal.invoices),
    booked: grossOf(deal.vouchers),
  }
}

/** Deals of which only invoices or only vouchers are known yet, and those that are complete. */
interface Matching<Own extends Deal> {
  invoiced: Set<Known<Own>>
  booked: Set<Known<Own>>
  complete: Set<Known<Own>>
}

/** What was booked and taken back again waits for a voucher as before. */
function sorted<Own extends Deal>(deals: readonly Own[]): Matching<Own> {
  const matching: Matching<Own> = { invoiced: new Set(), booked: new Set(), complete: new Set() }
  for (const deal of deals) {
    const one = known(deal)
    const [isInvoiced, isBooked] = [deal.invoices.length > 0, one.booked !== 0n]
    matching[isInvoiced === isBooked ? 'complete' : isInvoiced ? 'invoiced' : 'booked'].add(one)
  }
  return matching
}

const dealsIn = <Own extends Deal>({ invoiced, booked, complete }: Matching<Own>): Own[] =>
  [...complete, ...invoiced, ...booked].map(({ deal }) => deal)

/**
 * What old books have told of may have been booked here again, late and with the same amount: only people can tell it from
 * the next sale to the same partner.
 */
export function withOldInvoices<Invoice extends DealInvoice, Voucher extends DealVoucher>(
  deals: readonly Deal<Invoice, Voucher>[],
  oldInvoices: readonly Invoice[],
): Deal<Invoice, Voucher>[] {
  const matching = sorted(deals)
  const vouchers = groupBy(byDay(matching.booked), ({ booked }) => `${booked}`)
  for (const paper of oldInvoices) {
    const invoice = known<Deal<Invoice, Voucher>>({ invoices: [paper], vouchers: [], guessed: [], perhaps: [] })
    const isFitting = ({ day, partnerId }: Known<Deal>) =>
      daysBetween(invoice.day, day) <= longestDelay &&
      (!partnerId || !invoice.partnerId || partnerId === invoice.partnerId)
    const voucher = nearestTo(invoice, vouchers.get(`${invoice.invoiced}`) ?? [], isFitting)
    if (voucher && matching.booked.has(voucher)) putTogether(matching, voucher, [invoice], true)
  }
  return dealsIn(matching)
}

/** Of a voucher that should have stood in old books, in days: many book an invoice by the end of the next month. */
export const longestDelay = 61

interface Papers<Invoice, Voucher> {
  invoices: readonly Invoice[]
  vouchers: readonly Voucher[]
  links: readonly { invoiceId: string; voucherId: string }[]
}

/**
 * Puts papers of one deal together. Links tell which they are, and so do the same amount and partner, where one voucher
 * may stand for all that a partner was invoiced in its month. What is left on both sides and could belong together counts
 * as one deal for the time being, as a guess.
 */
export function dealsOf<Invoice extends DealInvoice, Voucher extends DealVoucher>(
  papers: Papers<Invoice, Voucher>,
): Deal<Invoice, Voucher>[] {
  const first = sorted(linkedDeals(papers))
  matchAmounts(first, { isGuess: false })
  matchMonths(first)
  matchShares(first)
  matchAmounts(first, { isGuess: true })
  // A voucher that takes back another one may book a red invoice; else the deal stands, and somebody will book it anew.
  const matching = sorted(withReversals(dealsIn(first)))
  matchAmounts(matching, { isGuess: false })
  matchMonths(matching)
  matchShares(matching)
  matchAmounts(matching, { isGuess: true })
  matchWhatCouldBe(matching)
  matchRests(matching)
  return dealsIn(matching)
}

function linkedDeals<Invoice extends DealInvoice, Voucher extends DealVoucher>({
  invoices,
  vouchers,
  links,
}: Papers<Invoice, Voucher>): Deal<Invoice, Voucher>[] {
  const leaders = new Map([...invoices, ...vouchers].map(({ id }) => [id, id]))
  const leaderOf = (id: string): string => {
    let leader = id
    while (leaders.get(leader) !== leader) leader = leaders.get(leader) ?? leader
    leaders.set(id, leader)
    return leader
  }
  for (const { invoiceId, voucherId } of links)
    if (leaders.has(invoiceId) && leaders.has(voucherId)) leaders.set(leaderOf(invoiceId), leaderOf(voucherId))

  const deals = new Map<string, Deal<Invoice, Voucher>>()
  const dealOf = ({ id }: DealPaper) => {
    const leader = leaderOf(id)
    const deal = deals.get(leader) ?? { invoices: [], vouchers: [], guessed: [], perhaps: [] }
    deals.set(leader, deal)
    return deal
  }
  for (const invoice of invoices) dealOf(invoice).invoices.push(invoice)
  for (const voucher of vouchers) dealOf(voucher).vouchers.push(voucher)
  return [...deals.values()]
}

/** Reversals without an invoice of their own go to what they take back. */
function withReversals<Own extends Deal>(deals: readonly Own[]): Own[] {
  const dealOf = new Map(deals.flatMap((deal) => deal.vouchers.map(({ id }) => [id, deal] as const)))
  const joined = new Set<Own>()
  for (const deal of deals) {
    const [reversal, ...others] = deal.vouchers
    const original = reversal?.reversesId && dealOf.get(reversal.reversesId)
    if (!reversal || !original || original === deal || others.length > 0 || deal.invoices.length > 0) continue
    original.vouchers.push(reversal)
    dealOf.set(reversal.id, original)
    joined.add(deal)
  }
  return deals.filter((deal) => !joined.has(deal))
}

/** Puts invoices to the voucher that books them, or may do so. */
function putTogether<Own extends Deal>(
  { invoiced, booked, complete }: Matching<Own>,
  voucher: Known<Own>,
  invoices: readonly Known<Own>[],
  isGuess: boolean,
): void {
  for (const invoice of invoices) {
    voucher.deal.invoices.push(...invoice.deal.invoices)
    voucher.deal.vouchers.push(...invoice.deal.vouchers)
    if (isGuess) voucher.deal.guessed.push(...invoice.deal.invoices)
    voucher.invoiced += invoice.invoiced
    invoiced.delete(invoice)
  }
  booked.delete(voucher)
  complete.add(voucher)
}

const sharesOf = ({ deal }: Known<Deal>): PartnerShare[] => deal.vouchers.flatMap(({ shares }) => shares ?? [])

/**
 * Whether a voucher can be about an invoice at all: of the same sign, within a year, of a partner that it names if it names
 * several, and nobody has denied it.
 */
function mayBook(voucher: Known<Deal>, invoice: Known<Deal>): boolean {
  const [first, last] = voucher.day < invoice.day ? [voucher.day, invoice.day] : [invoice.day, voucher.day]
  const shares = sharesOf(voucher)
  const isNamed =
    shares.length === 0 || !invoice.partnerId || shares.some(({ partnerId }) => partnerId === invoice.partnerId)
  return (
    isNamed &&
    daysBetween(first, last) < 366 &&
    voucher.booked < 0n === invoice.invoiced < 0n &&
    !invoice.deal.invoices.some((paper) => voucher.deal.vouchers.every((one) => isDenied(paper, one)))
  )
}

const isDenied = ({ unbookedOn, unbookedAt }: DealInvoice, { day, postedAt }: DealVoucher): boolean =>
  unbookedOn !== null && day <= unbookedOn && (unbookedAt === null || postedAt <= unbookedAt)

const byDay = <Own extends Deal>(vouchers: Iterable<Known<Own>>): Known<Own>[] =>
  [...vouchers].sort((one, other) => (one.day < other.day ? -1 : one.day > other.day ? 1 : 0))

function nearestTo<Own extends Deal>(
  invoice: Known<Own>,
  vouchers: readonly Known<Own>[],
  isFitting: (voucher: Known<Own>) => boolean,
): Known<Own> | undefined {
  for (const voucher of nearest(vouchers, 0, ({ day }) => daysBetween(invoice.day, day)))
    if (isFitting(voucher) && mayBook(voucher, invoice)) return voucher
  return undefined
}

/** Pairs of the same amount: with the same partner, or as a guess where one of them names none. */
function matchAmounts<Own extends Deal>(matching: Matching<Own>, { isGuess }: { isGuess: boolean }): void {
  const keyOf = (amount: Cents, partnerId: string | null) => (isGuess ? `${amount}` : `${amount} ${partnerId}`)
  const vouchers = groupBy(byDay(matching.booked), (voucher) => keyOf(voucher.booked, voucher.partnerId))
  for (const invoice of byDay(matching.invoiced)) {
    const { partnerId } = invoice
    if (!isGuess && !partnerId) continue
    // Books without an account for the tax may leave it out.
    for (const amount of new Set([invoice.invoiced, netOf(invoice.deal.invoices)])) {
      const same = vouchers.get(keyOf(amount, partnerId)) ?? []
      const voucher = nearestTo(invoice, same, (one) => !isGuess || !partnerId || !one.partnerId)
      if (!voucher) continue
      same.splice(same.indexOf(voucher), 1)
      putTogether(matching, voucher, [invoice], isGuess)
      break
    }
  }
}

/** Vouchers that stand for all that a partner was invoiced in their month: one of them, or all, such as one a delivery. */
function matchMonths<Own extends Deal>(matching: Matching<Own>): void {
  const keyOf = ({ partnerId, month }: Known<Own>) => `${partnerId} ${month}`
  const vouchers = groupBy(matching.booked, keyOf)
  for (const [key, ofMonth] of groupBy(matching.invoiced, keyOf)) {
    const invoices = ofMonth.flatMap(({ deal }) => deal.invoices)
    const amounts = [grossOf(invoices), netOf(invoices)]
    const possible = (vouchers.get(key) ?? []).filter(
      (one) => one.partnerId && ofMonth.every((own) => mayBook(one, own)),
    )
    const choices = [...possible.map((one) => [one]), possible]
    const [voucher, ...others] = choices.find((some) => amounts.includes(sumOf(some.map(({ booked }) => booked)))) ?? []
    if (!voucher) continue
    for (const other of others) {
      voucher.deal.vouchers.push(...other.deal.vouchers)
      voucher.booked += other.booked
      matching.booked.delete(other)
    }
    putTogether(matching, voucher, ofMonth, false)
  }
}

/** Vouchers that book what several partners were invoiced: of each one invoice, or all of the month. */
function matchShares<Own extends Deal>(matching: Matching<Own>): void {
  const ofPartner = groupBy(byDay(matching.invoiced), ({ partnerId }) => partnerId)
  const amountOf = (invoices: readonly Known<Own>[]) =>
    absolute(sumOf(invoices.flatMap(({ deal }) => deal.invoices.map(({ amount }) => amount))))
  for (const voucher of byDay(matching.booked)) {
    for (const { partnerId, amount } of sharesOf(voucher)) {
      const open = (ofPartner.get(partnerId) ?? []).filter((one) => matching.invoiced.has(one) && mayBook(voucher, one))
      const choices = [...open.map((one) => [one]), open.filter(({ month }) => month === voucher.month)]
      const invoices = choices.find((some) => some.length > 0 && amountOf(some) === amount)
      if (invoices) putTogether(matching, voucher, invoices, false)
    }
  }
}

/**
 * A partner's other vouchers, and those of a month that name nobody and are almost as large, or larger, such as a shop's.
 * Also those that are known to book other invoices, as far as they tell of more.
 */
function matchWhatCouldBe<Own extends Deal>(matching: Matching<Own>): void {
  const withRest = [...matching.complete].filter(({ booked, invoiced }) => absolute(booked) > absolute(invoiced))
  const vouchers = groupBy(
    byDay([...matching.booked, ...withRest]),
    ({ deal }) => deal.vouchers.find(({ partnerId }) => partnerId)?.partnerId ?? null,
  )
  const nameless = groupBy(vouchers.get(null) ?? [], ({ month }) => month)
  for (const invoice of byDay(matching.invoiced)) {
    const hasRoom = (voucher: Known<Own>) =>
      absolute(voucher.booked) - absolute(voucher.invoiced) >= absolute(invoice.invoiced)
    // Rounded, or at the exchange rate of another day.
    const isAlmostSame = (voucher: Known<Own>) =>
      voucher.invoiced === 0n && absolute(voucher.booked - invoice.invoiced) * 20n <= absolute(invoice.invoiced)
    const own = invoice.partnerId ? (vouchers.get(invoice.partnerId) ?? []) : []
    const ofNobody = nameless.get(invoice.month) ?? []
    const voucher =
      nearestTo(invoice, own, (one) => one.invoiced === 0n || hasRoom(one)) ??
      nearestTo(invoice, ofNobody, isAlmostSame) ??
      nearestTo(invoice, ofNobody, hasRoom)
    if (voucher) putTogether(matching, voucher, [invoice], true)
  }
}

/** What the vouchers of a deal lack; those that leave the tax out lack none of it. */
function restOf({ deal: { invoices, vouchers }, invoiced, booked }: Known<Deal>): Cents {
  const rest = (vouchers.some(({ tax }) => tax !== 0n) ? invoiced : netOf(invoices)) - booked
  return rest < 0n === invoiced < 0n ? rest : 0n
}

/**
 * An invoice may be booked in parts, of which some are forgotten or follow later. So a partner's other vouchers count with
 * a deal that lacks something. Where that is next to nothing, such as a difference in rates, only what fits in is meant.
 */
function matchRests<Own extends Deal>(matching: Matching<Own>): void {
  const lacking = [...matching.complete].filter((one) => one.partnerId && restOf(one) !== 0n)
  const deals = groupBy(byDay(lacking), ({ partnerId }) => partnerId)
  for (const voucher of byDay(matching.booked)) {
    const fitting = (deals.get(voucher.partnerId) ?? []).filter((one) => {
      const rest = absolute(restOf(one))
      const isFitting = absolute(voucher.booked) <= rest || rest * 20n > absolute(one.invoiced)
      return rest > 0n && isFitting && mayBook(voucher, one)
    })
    const [closest] = nearest(fitting, 0, ({ day }) => daysBetween(voucher.day, day))
    const deal = fitting.find((one) => restOf(one) === voucher.booked) ?? closest
    if (!deal) continue
    deal.deal.vouchers.push(...voucher.deal.vouchers)
    deal.deal.perhaps.push(...voucher.deal.vouchers)
    deal.booked += voucher.booked
    matching.booked.delete(voucher)
  }
}

export interface Worth {
  net: Cents
  tax: Cents
}

const worthUntil = (papers: readonly DealPaper[], day: Day): Worth => {
  const known = papers.filter((paper) => paper.day <= day)
  return { net: netOf(known), tax: sumOf(known.map(({ tax }) => tax)) }
}

const further = (one: Cents, other: Cents): Cents => (absolute(one) < absolute(other) ? other : one)

/** The tax that a voucher has forgotten, and with which it calls more income than was sold. */
function taxInIncome(invoiced: Worth, booked: Worth): Cents {
  const [missing, excess] = [
    absolute(invoiced.tax) - absolute(booked.tax),
    absolute(booked.net) - absolute(invoiced.net),
  ]
  const least = notBelowZero(smaller(missing, excess))
  return invoiced.net < 0n ? -least : least
}

/**
 * What a deal adds in these days to what the books say of them. It counts once, with whichever of invoice and voucher
 * comes first: below zero where its voucher follows an invoice that counted before.
 */
export function beyondBooks({ invoices, vouchers }: Deal, { start, end }: Range): Worth {
  const until = (day: Day): Worth => {
    const [invoiced, booked] = [worthUntil(invoices, day), worthUntil(vouchers, day)]
    const net = further(booked.net, invoiced.net) - taxInIncome(invoiced, booked)
    return { net: net - booked.net, tax: further(booked.tax, invoiced.tax) - booked.tax }
  }
  const [before, now] = [until(addDays(start, -1)), until(end)]
  return { net: now.net - before.net, tax: now.tax - before.tax }
}

/** Whether a deal takes back another one, as red invoices do. */
export const isReturn = ({ invoices }: Deal): boolean => grossOf(invoices) < 0n
