import { and, between, eq, inArray, isNotNull, or, type SQL } from 'drizzle-orm'
import type { Range } from '#domain/ledgers/books.ts'
import { absolute, sumOf, toDecimal } from '#domain/money.ts'
import type { DealPaper } from '#domain/tax/deals.ts'
import type { DealPaperInfo, ReturnDeals } from '#domain/tax/returns/api.ts'
import type { ReturnPeriod } from '#domain/tax/returns/periods.ts'
import { answerBooking, identifierOf } from '../../banking/index.ts'
import { businessVatInvoices as invoices, invoiceVoucherLinks as links } from '../../banking/tables.ts'
import { vouchers } from '../../bookkeeping/tables.ts'
import type { Db } from '../../core/database/database.ts'
import { refuse } from '../../core/refusal.ts'
import type { MainlandCompany } from '../company.ts'
import type { KnownDeal, KnownInvoice, KnownVoucher } from '../deals.ts'
import type { ReturnDays } from './preparation.ts'
import { preparations, returnDays } from './preparations.ts'

/** More than one looks at in one go; the others follow once these are answered. */
const mostAsked = 200
const mostChoices = 20
const mostNamed = 50

interface Question {
  invoice: KnownInvoice
  /** First the one with which it counts for the time being. */
  vouchers: KnownVoucher[]
  isProposed: boolean
}

/** Invoices that count together with a voucher though nobody knows that it books them. */
function questionsIn(deals: readonly KnownDeal[], { start }: Range): Question[] {
  const takenBack = takenBackIn(deals)
  const withRest = deals
    .flatMap((deal) => (tellsOfMore(deal) ? deal.vouchers : []))
    .filter(({ id }) => !takenBack.has(id))
  return deals.flatMap((deal) => {
    const isOfThisPeriod = (invoice: KnownInvoice) => [invoice, ...deal.vouchers].some(({ day }) => day >= start)
    return deal.guessed.filter(isOfThisPeriod).flatMap((invoice) => {
      const [guess] = deal.vouchers
      const isProposed = guess && [invoice.net + invoice.tax, invoice.net].includes(guess.net + guess.tax)
      return guess ? { invoice, vouchers: choicesFor(invoice, guess, withRest), isProposed: !!isProposed } : []
    })
  })
}

/** Vouchers that others reverse, as long as nobody has reversed those in turn. */
function takenBackIn(deals: readonly KnownDeal[]): ReadonlySet<string> {
  const reversals = deals.flatMap(({ vouchers }) => vouchers.filter(({ reversesId }) => reversesId))
  const reversed = new Set(reversals.map(({ reversesId }) => reversesId))
  return new Set(reversals.flatMap(({ id, reversesId }) => (reversesId && !reversed.has(id) ? [reversesId] : [])))
}

const grossOf = (papers: readonly DealPaper[]) => absolute(sumOf(papers.map(({ net, tax }) => net + tax)))

/** Whether vouchers book more than the invoices that are known to be in them. */
const tellsOfMore = ({ invoices, vouchers, guessed }: KnownDeal): boolean =>
  grossOf(vouchers) > grossOf(invoices.filter((invoice) => !guessed.includes(invoice)))

/** The guess, and what could be meant in its place: of the same partner or of nobody, the nearest amounts first. */
function choicesFor(invoice: KnownInvoice, guess: KnownVoucher, vouchers: readonly KnownVoucher[]): KnownVoucher[] {
  const distance = ({ amount }: KnownVoucher) => absolute(amount - absolute(invoice.amount))
  const others = vouchers.filter(
    (voucher) =>
      voucher !== guess &&
      voucher.net + voucher.tax < 0n === invoice.amount < 0n &&
      (!voucher.partnerId || !invoice.partnerId || voucher.partnerId === invoice.partnerId),
  )
  const nearest = others.sort((one, other) => (distance(one) < distance(other) ? -1 : 1))
  return [guess, ...nearest.slice(0, mostChoices - 1)]
}

async function doubtsOf(db: Db, company: MainlandCompany, period: ReturnPeriod) {
  const days = await returnDays(db, company, period)
  const { deals = [], untaxed = [] } = (await preparations[period.form_type].doubts?.(db, company, days)) ?? {}
  return { days, deals, untaxed }
}

/** How many invoices somebody has to say something about before the return can be right. */
export async function openQuestions(db: Db, company: MainlandCompany, period: ReturnPeriod): Promise<number> {
  const { days, deals } = await doubtsOf(db, company, period)
  return questionsIn(deals, days).length
}

const invoiceInfo = ({ id, identifier, day, partner, amount }: KnownInvoice): DealPaperInfo => ({
  id,
  number: identifier,
  day,
  about: partner,
  amount: toDecimal(amount),
})
const voucherInfo = ({ id, number, day, description, amount }: KnownVoucher): DealPaperInfo => ({
  id,
  number,
  day,
  about: description,
  amount: toDecimal(amount),
})

interface Offers {
  days: ReturnDays
  questions: Question[]
  untaxed: readonly KnownVoucher[]
  /** Sales, one of which may belong to such a voucher. */
  unbooked: KnownInvoice[]
}

async function offersFor(db: Db, company: MainlandCompany, period: ReturnPeriod): Promise<Offers> {
  const { days, deals, untaxed } = await doubtsOf(db, company, period)
  return {
    days,
    questions: questionsIn(deals, days),
    untaxed,
    unbooked: deals
      .flatMap(({ invoices, vouchers }) => (vouchers.length === 0 ? invoices : []))
      .filter(({ isSale, amount }) => isSale && amount > 0n),
  }
}

/** What a return counts on a guess, what was said of it before, and sales whose tax may be forgotten. */
export async function dealsOfReturn(db: Db, company: MainlandCompany, period: ReturnPeriod): Promise<ReturnDeals> {
  const { days, questions, untaxed, unbooked } = await offersFor(db, company, period)
  return {
    questions: questions.slice(0, mostAsked).map(({ invoice, vouchers, isProposed }) => ({
      invoice: invoiceInfo(invoice),
      vouchers: vouchers.map(voucherInfo),
      isProposed,
    })),
    answered: await answeredFor(db, days),
    untaxed: {
      count: untaxed.length,
      total: toDecimal(sumOf(untaxed.map(({ net }) => net))),
      vouchers: untaxed.slice(0, mostNamed).map(voucherInfo),
      invoices: unbooked.slice(0, mostNamed).map(invoiceInfo),
    },
  }
}

interface DealAnswer {
  invoice_id: string
  entry_id?: string | null | undefined
}

const isOffered = ({ questions, untaxed, unbooked }: Offers, { invoice_id, entry_id }: DealAnswer): boolean => {
  const has = (papers: readonly { id: string }[], id: string | null | undefined) => papers.some((own) => own.id === id)
  const asked = questions.find(({ invoice }) => invoice.id === invoice_id)
  if (asked && (entry_id === null || has(asked.vouchers, entry_id))) return true
  return has(unbooked, invoice_id) && has(untaxed, entry_id)
}

/** Takes only what the return offers, and whoever answers anew forgets the earlier answer first. */
export async function answerDeals(
  db: Db,
  { company, period, answers }: { company: MainlandCompany; period: ReturnPeriod; answers: readonly DealAnswer[] },
  author: Parameters<typeof answerBooking>[2],
): Promise<void> {
  const days = await returnDays(db, company, period)
  const invoiceIds = answers.map(({ invoice_id }) => invoice_id)
  const before = await answeredFor(db, days, inArray(invoices.id, invoiceIds))
  const answer = (invoiceId: string, entryId?: string | null) =>
    answerBooking(db, { invoiceId, entryId, until: days.end }, author)
  for (const { invoice } of before) await answer(invoice.id)
  const given = answers.filter(({ entry_id }) => entry_id !== undefined)
  if (given.length === 0) return
  const offers = await offersFor(db, company, period)
  if (!given.every((one) => isOffered(offers, one)))
    throw refuse(409, 'TAX_FILING_DEAL_NOT_OFFERED', '所选发票或凭证已不在待确认范围内，请刷新申报表后重新选择')
  for (const { invoice_id, entry_id } of given) await answer(invoice_id, entry_id)
}

async function answeredFor(db: Db, { start, end }: Range, which?: SQL): Promise<ReturnDeals['answered']> {
  const rows = await db
    .select({ invoice: invoices, voucher: vouchers })
    .from(invoices)
    .leftJoin(links, and(eq(links.invoiceId, invoices.id), isNotNull(links.toldBy)))
    .leftJoin(vouchers, eq(vouchers.id, links.entryId))
    .where(
      and(
        or(isNotNull(links.toldBy), isNotNull(invoices.unbookedOn)),
        or(between(invoices.issueDate, start, end), between(vouchers.entryDate, start, end)),
        which,
      ),
    )
    .orderBy(invoices.issueDate, invoices.id)
    .limit(mostAsked)
  return rows.map(({ invoice, voucher }) => ({
    invoice: {
      id: invoice.id,
      number: identifierOf(invoice),
      day: invoice.issueDate,
      about: invoice.direction === 'output' ? invoice.buyerName : invoice.sellerName,
      amount: toDecimal(invoice.amountInclTax),
    },
    voucher: voucher && {
      id: voucher.id,
      number: voucher.entryNumber,
      day: voucher.entryDate,
      about: voucher.description,
      amount: toDecimal(voucher.totalDebit),
    },
  }))
}
