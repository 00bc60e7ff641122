import { addDays, addMonths, type Day, monthOf } from '../dates.ts'
import { groupBy } from '../groups.ts'
import type { Range } from '../ledgers/books.ts'
import { absolute, type Cents, sumOf } from '../money.ts'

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
  /** Somebody has said that no voucher up to this day books it. */
  unbookedOn: Day | null
}

export interface DealVoucher extends DealPaper {
  /** The voucher that it takes back. */
  reversesId: string | null
}

export interface Deal<Invoice extends DealInvoice = DealInvoice, Voucher extends DealVoucher = DealVoucher> {
  invoices: Invoice[]
  vouchers: Voucher[]
  /** Invoices that are here only because they could be: nothing but an amount or a partner speaks for it. */
  guessed: Invoice[]
}

const grossOf = (papers: readonly DealPaper[]): Cents => sumOf(papers.map(({ net, tax }) => net + tax))
const netOf = (papers: readonly DealPaper[]): Cents => sumOf(papers.map(({ net }) => net))
const papersOf = ({ invoices, vouchers }: Deal): DealPaper[] => [...invoices, ...vouchers]
const partnerOf = (deal: Deal): string | null => papersOf(deal).find(({ partnerId }) => partnerId)?.partnerId ?? null
const dayOf = (deal: Deal): Day =>
  papersOf(deal)
    .map(({ day }) => day)
    .sort()[0] ?? ''

/** Deals of which only invoices or only vouchers are known yet, and those that are complete. */
interface Matching<Own extends Deal> {
  invoiced: Set<Own>
  booked: Set<Own>
  complete: Set<Own>
}

/** What was booked and taken back again waits for a voucher as before. */
function sorted<Own extends Deal>(deals: Iterable<Own>): Matching<Own> {
  const matching: Matching<Own> = { invoiced: new Set(), booked: new Set(), complete: new Set() }
  for (const deal of deals) {
    const [isInvoiced, isBooked] = [deal.invoices.length > 0, grossOf(deal.vouchers) !== 0n]
    matching[isInvoiced === isBooked ? 'complete' : isInvoiced ? 'invoiced' : 'booked'].add(deal)
  }
  return matching
}

const dealsIn = <Own extends Deal>({ invoiced, booked, complete }: Matching<Own>): Own[] => [
  ...complete,
  ...invoiced,
  ...booked,
]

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
  matchAmounts(first, { isGuess: true })
  // A voucher that takes back another one may book a red invoice; else the deal stands, and somebody will book it anew.
  const matching = sorted(withReversals(dealsIn(first)))
  matchAmounts(matching, { isGuess: false })
  matchMonths(matching)
  matchAmounts(matching, { isGuess: true })
  matchWhatCouldBe(matching)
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
    const deal = deals.get(leader) ?? { invoices: [], vouchers: [], guessed: [] }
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

function complete<Own extends Deal>(
  { invoiced, booked, complete }: Matching<Own>,
  voucher: Own,
  invoices: readonly Own[],
  isGuess: boolean,
): void {
  for (const deal of invoices) {
    voucher.invoices.push(...deal.invoices)
    voucher.vouchers.push(...deal.vouchers)
    if (isGuess) voucher.guessed.push(...deal.invoices)
    invoiced.delete(deal)
  }
  booked.delete(voucher)
  complete.add(voucher)
}

/** Whether a voucher can be about an invoice at all: of the same sign, within a year, and nobody has denied it. */
function mayBook(voucher: Deal, invoice: Deal): boolean {
  const [first = '', last = ''] = [dayOf(voucher), dayOf(invoice)].sort()
  return (
    last < addMonths(first, 12) &&
    grossOf(voucher.vouchers) < 0n === grossOf(invoice.invoices) < 0n &&
    invoice.invoices.every(({ unbookedOn }) => !unbookedOn || dayOf(voucher) > unbookedOn)
  )
}

function nearestTo<Own extends Deal>(invoice: Own, vouchers: Iterable<Own>): Own | undefined {
  const distance = (deal: Own) => Math.abs(Date.parse(dayOf(deal)) - Date.parse(dayOf(invoice)))
  let nearest: Own | undefined
  for (const voucher of vouchers)
    if (mayBook(voucher, invoice) && (!nearest || distance(voucher) < distance(nearest))) nearest = voucher
  return nearest
}

/** Pairs of the same amount: with the same partner, or as a guess where one of them names none. */
function matchAmounts<Own extends Deal>(matching: Matching<Own>, { isGuess }: { isGuess: boolean }): void {
  const { invoiced, booked } = matching
  const byAmount = groupBy(booked, ({ vouchers }) => grossOf(vouchers))
  for (const invoice of [...invoiced]) {
    const partner = partnerOf(invoice)
    // Books without an account for the tax may leave it out.
    const amounts = new Set([grossOf(invoice.invoices), netOf(invoice.invoices)])
    const same = [...amounts].flatMap((amount) => byAmount.get(amount) ?? []).filter((voucher) => booked.has(voucher))
    const fitting = same.filter((voucher) => {
      const other = partnerOf(voucher)
      return isGuess ? !partner || !other : partner && partner === other
    })
    const voucher = nearestTo(invoice, fitting)
    if (voucher) complete(matching, voucher, [invoice], isGuess)
  }
}

/** Vouchers that stand for all that a partner was invoiced in their month. */
function matchMonths<Own extends Deal>(matching: Matching<Own>): void {
  const monthsOf = (deal: Own) => `${partnerOf(deal)} ${monthOf(dayOf(deal))}`
  const invoices = groupBy(matching.invoiced, monthsOf)
  for (const voucher of [...matching.booked]) {
    if (!partnerOf(voucher)) continue
    const ofMonth = (invoices.get(monthsOf(voucher)) ?? []).filter((invoice) => matching.invoiced.has(invoice))
    const all = ofMonth.flatMap((invoice) => invoice.invoices)
    const amount = grossOf(voucher.vouchers)
    const isWorthThem = amount === grossOf(all) || amount === netOf(all)
    if (isWorthThem && ofMonth.every((invoice) => mayBook(voucher, invoice)))
      complete(matching, voucher, ofMonth, false)
  }
}

/** What is booked there beyond its invoices. */
const roomIn = ({ invoices, vouchers }: Deal): Cents => absolute(grossOf(vouchers)) - absolute(grossOf(invoices))

/** A partner's other vouchers, and those of a month that name nobody and are large enough, such as a shop's. */
function matchWhatCouldBe<Own extends Deal>(matching: Matching<Own>): void {
  const booked = [...matching.booked]
  const byPartner = groupBy(booked, partnerOf)
  const nameless = groupBy(byPartner.get(null) ?? [], (deal) => monthOf(dayOf(deal)))
  for (const invoice of [...matching.invoiced]) {
    const amount = absolute(grossOf(invoice.invoices))
    const partner = partnerOf(invoice)
    const own = partner ? (byPartner.get(partner) ?? []) : []
    const ofMonth = nameless.get(monthOf(dayOf(invoice))) ?? []
    const voucher =
      nearestTo(
        invoice,
        own.filter((deal) => deal.invoices.length === 0 || roomIn(deal) >= amount),
      ) ??
      nearestTo(
        invoice,
        ofMonth.filter((deal) => roomIn(deal) >= amount),
      )
    if (voucher) complete(matching, voucher, [invoice], true)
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

/**
 * What a deal adds in these days to what the books say of them. It counts once, with whichever of invoice and voucher
 * comes first: below zero where its voucher follows an invoice that counted before.
 */
export function beyondBooks({ invoices, vouchers }: Deal, { start, end }: Range): Worth {
  const until = (day: Day): Worth => {
    const [invoiced, booked] = [worthUntil(invoices, day), worthUntil(vouchers, day)]
    return { net: further(booked.net, invoiced.net) - booked.net, tax: further(booked.tax, invoiced.tax) - booked.tax }
  }
  const [before, now] = [until(addDays(start, -1)), until(end)]
  return { net: now.net - before.net, tax: now.tax - before.tax }
}

/** Whether a deal takes back another one, as red invoices do. */
export const isReturn = ({ invoices }: Deal): boolean => grossOf(invoices) < 0n
