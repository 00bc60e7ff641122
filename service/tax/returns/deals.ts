/*
 * Finds the invoices and vouchers that a return matches only on a guess, offers choices for them
 * and takes the answers. The preparation of each form type supplies the deals in doubt, from which
 * questionsIn makes the questions. The same offers serve twice, once cut to size for display and
 * once in full to check what comes back. An answer that isn't offered gets a second chance after
 * earlier answers for its invoice are withdrawn.
 */
import { and, between, eq, inArray, isNotNull, or, type SQL } from 'drizzle-orm'
import { groupBy } from '#domain/groups.ts'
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
import { idsOf, type KnownDeal, type KnownInvoice, type KnownVoucher } from '../deals.ts'
import type { ReturnDays } from './preparation.ts'
import { preparations, returnDays } from './preparations.ts'

/** More than one looks at in one go; the others follow once these are answered. */
const mostAsked = 200
const mostChoices = 20
const mostNamed = 50

/**
 * The voucher lists hold the same objects as the deals, because they are told apart by identity
 * and not by id.
 */
interface Question {
  invoice: KnownInvoice
  /** Those that are known to book a part of it. */
  booked: KnownVoucher[]
  /** With which it counts for the time being. */
  guesses: KnownVoucher[]
  /** What could be meant in their place. */
  others: KnownVoucher[]
  /** Of the guesses, those that say the same as the invoice. */
  proposed: KnownVoucher[]
}

/** Invoices that count together with vouchers though nobody knows that these book them. */
function questionsIn(deals: readonly KnownDeal[], { start }: Range): Question[] {
  const takenBack = takenBackIn(deals)
  const withRest = deals.flatMap(vouchersWithRest).filter(({ id }) => !takenBack.has(id))
  return deals.flatMap((deal) => {
    const { invoices, vouchers, guessed, perhaps } = deal
    // Guessed invoices are asked about one by one. If only vouchers are in doubt, the deal's first
    // invoice stands for them all; if nothing is in doubt, there is no question.
    const inDoubt = guessed.length > 0 || perhaps.length === 0 ? guessed : invoices.slice(0, 1)
    // An older invoice still counts when any voucher of its deal falls on or after the start of
    // the period.
    const isOfThisPeriod = (invoice: KnownInvoice) => [invoice, ...vouchers].some(({ day }) => day >= start)
    return inDoubt.filter(isOfThisPeriod).map((invoice) => {
      const guesses = [...(guessed.length > 0 ? vouchers.slice(0, 1) : []), ...perhaps]
      // A link alone isn't enough: a reversed voucher, or one whose net and tax cancel out, books
      // nothing of the invoice.
      const isBooking = ({ id, net, tax }: KnownVoucher) =>
        invoice.voucherIds.includes(id) && !takenBack.has(id) && net + tax !== 0n
      const booked = vouchers.filter(isBooking)
      const others = withRest.filter((voucher) => !guesses.includes(voucher) && !booked.includes(voucher))
      // The first guess is tried alone, then all of them together, each time on top of what is
      // booked already. If neither adds up, nothing is proposed and the choice is left open.
      const proposed = [guesses.slice(0, 1), guesses].find((some) => isSame(invoice, [...booked, ...some])) ?? []
      return { invoice, booked, guesses, others: choicesFor(invoice, others), proposed }
    })
  })
}

/**
 * The vouchers may add up to the invoice with or without its tax. For net 10000 and tax 1300, both
 * 11300 and 10000 pass, but 10500 doesn't.
 */
const isSame = ({ net, tax }: KnownInvoice, vouchers: readonly KnownVoucher[]): boolean =>
  [net + tax, net].includes(sumOf(vouchers.map((voucher) => voucher.net + voucher.tax)))

/** Vouchers that others reverse, as long as nobody has reversed those in turn. */
function takenBackIn(deals: readonly KnownDeal[]): ReadonlySet<string> {
  // If B reverses A, A is taken back. If C then reverses B, B is in the reversed set, so A counts
  // again and B is the one taken back.
  const reversals = deals.flatMap(({ vouchers }) => vouchers.filter(({ reversesId }) => reversesId))
  const reversed = new Set(reversals.map(({ reversesId }) => reversesId))
  return new Set(reversals.flatMap(({ id, reversesId }) => (reversesId && !reversed.has(id) ? [reversesId] : [])))
}

/**
 * Signs cancel out before the absolute value is taken, so an invoice of 100 and a credit of -30
 * give 70.
 */
const grossOf = (papers: readonly DealPaper[]) => absolute(sumOf(papers.map(({ net, tax }) => net + tax)))

/** Vouchers that may book other invoices than those that are known to be in them. */
function vouchersWithRest({ invoices, vouchers, guessed, perhaps }: KnownDeal): KnownVoucher[] {
  // With sure vouchers of 250 against known invoices of 100, 150 is unexplained and every voucher
  // of the deal may hold another invoice. At 100 against 100 only the doubtful vouchers remain as
  // choices.
  const known = invoices.filter((invoice) => !guessed.includes(invoice))
  const sure = vouchers.filter((voucher) => !perhaps.includes(voucher))
  return grossOf(sure) > grossOf(known) ? vouchers : perhaps
}

/** What could be meant in place of a guess: of the same partner or of nobody, the nearest amounts first. */
function choicesFor(invoice: KnownInvoice, vouchers: readonly KnownVoucher[]): KnownVoucher[] {
  const distance = ({ amount }: KnownVoucher) => absolute(amount - absolute(invoice.amount))
  // Credits are matched with credits only, and a partner missing on either side rules nothing out.
  // For an invoice of -500, a voucher amount of 480 is 20 away and comes before one of 530.
  return vouchers
    .filter(
      (voucher) =>
        voucher.net + voucher.tax < 0n === invoice.amount < 0n &&
        (!voucher.partnerId || !invoice.partnerId || voucher.partnerId === invoice.partnerId),
    )
    .sort((one, other) => (distance(one) < distance(other) ? -1 : 1))
}

async function doubtsOf(db: Db, company: MainlandCompany, period: ReturnPeriod) {
  const days = await returnDays(db, company, period)
  // A form type whose preparation has no doubts gives empty lists, and so no questions.
  const { deals = [], untaxed = [] } = (await preparations[period.form_type].doubts?.(db, company, days)) ?? {}
  return { days, deals, untaxed }
}

/** How many invoices somebody has to say something about before the return can be right. */
export async function openQuestions(db: Db, company: MainlandCompany, period: ReturnPeriod): Promise<number> {
  const { days, deals } = await doubtsOf(db, company, period)
  // This counts all questions, also those beyond the number shown at once.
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

/**
 * Unbooked sales come from deals without a single voucher; purchases and amounts of zero or less
 * are left out.
 */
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
  // The guesses are all shown, and only the other choices are cut. For untaxed vouchers the count
  // and the total cover all of them, even when the list stops short.
  return {
    questions: questions.slice(0, mostAsked).map(({ invoice, booked, guesses, others, proposed }) => ({
      invoice: invoiceInfo(invoice),
      booked: booked.map(voucherInfo),
      vouchers: [...guesses, ...others.slice(0, mostChoices)].map(voucherInfo),
      proposed: idsOf(proposed),
    })),
    answered: (await answeredFor(db, days)).slice(0, mostAsked),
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
  entry_ids?: readonly string[] | undefined
}

function isOffered({ questions, untaxed, unbooked }: Offers, { invoice_id, entry_ids = [] }: DealAnswer): boolean {
  const areIn = (...papers: readonly { id: string }[]) => entry_ids.every((id) => papers.some((own) => own.id === id))
  const asked = questions.find(({ invoice }) => invoice.id === invoice_id)
  // Vouchers known to book the invoice must stay in the answer. With V1 booked and V2 offered, V1
  // and V2 together pass, but V2 alone doesn't. An empty answer passes only if nothing is booked.
  if (asked && areIn(...asked.booked, ...asked.guesses, ...asked.others))
    return asked.booked.every(({ id }) => entry_ids.includes(id))
  // The other way in is for a sale without vouchers, which may be tied to one or more untaxed
  // vouchers but not to an empty list.
  return entry_ids.length > 0 && unbooked.some(({ id }) => id === invoice_id) && areIn(...untaxed)
}

/** Takes only what the return offers, or would offer if an earlier answer were forgotten. */
export async function answerDeals(
  db: Db,
  { company, period, answers }: { company: MainlandCompany; period: ReturnPeriod; answers: readonly DealAnswer[] },
  author: Parameters<typeof answerBooking>[2],
): Promise<void> {
  const days = await returnDays(db, company, period)
  const answer = ({ invoice_id: invoiceId, entry_ids: entryIds }: DealAnswer) =>
    answerBooking(db, { invoiceId, entryIds, until: days.end }, author)
  const notOffered = async (given: readonly DealAnswer[]) => {
    if (given.length === 0) return []
    const offers = await offersFor(db, company, period)
    return given.filter((one) => !isOffered(offers, one))
  }
  // An empty list is an answer of its own, that no voucher belongs to the invoice. Only a missing
  // entry_ids withdraws what was said before.
  const given = answers.filter(({ entry_ids }) => entry_ids)
  const others = [...answers.filter(({ entry_ids }) => !entry_ids), ...(await notOffered(given))]
  const ids = others.map(({ invoice_id }) => invoice_id)
  const before = others.length > 0 ? await answeredFor(db, days, inArray(invoices.id, ids)) : []
  // Earlier answers have to go before the offers are read again, since they can be the reason why
  // an invoice is no longer in question.
  for (const { invoice } of before) await answer({ invoice_id: invoice.id })
  // The withdrawals are written by now, so they are undone only if the surrounding database
  // transaction rolls back on this refusal.
  if ((await notOffered(others.filter(({ entry_ids }) => entry_ids))).length > 0)
    throw refuse(409, 'TAX_FILING_DEAL_NOT_OFFERED', '所选发票或凭证已不在待确认范围内，请刷新申报表后重新选择')
  for (const one of given) await answer(one)
}

/** What somebody has said in these days' return, or of their invoices and vouchers. */
async function answeredFor(db: Db, { start, end }: Range, which?: SQL): Promise<ReturnDeals['answered']> {
  // Without days the condition falls away, and a link told by somebody counts whatever the date of
  // its voucher.
  const told = (days?: SQL) =>
    db
      .select({ id: links.invoiceId })
      .from(links)
      .innerJoin(vouchers, eq(vouchers.id, links.entryId))
      .where(and(isNotNull(links.toldBy), days))
  // The left joins keep invoices that were answered without any voucher. An invoice belongs to the
  // period by its own date, by unbookedOn or by a voucher somebody tied to it, with both ends
  // included.
  const rows = await db
    .select({ invoice: invoices, voucher: vouchers })
    .from(invoices)
    .leftJoin(links, eq(links.invoiceId, invoices.id))
    .leftJoin(vouchers, eq(vouchers.id, links.entryId))
    .where(
      and(
        or(isNotNull(invoices.unbookedOn), inArray(invoices.id, told())),
        or(
          between(invoices.issueDate, start, end),
          between(invoices.unbookedOn, start, end),
          inArray(invoices.id, told(between(vouchers.entryDate, start, end))),
        ),
        which,
      ),
    )
    .orderBy(invoices.issueDate, invoices.id, vouchers.entryDate, vouchers.id)
  // There is one row per linked voucher, so the invoice is taken from the first row and the
  // vouchers from all. A row without a voucher adds none.
  return [...groupBy(rows, ({ invoice }) => invoice.id).values()].flatMap((ofInvoice) =>
    ofInvoice.slice(0, 1).map(({ invoice }) => ({
      invoice: {
        id: invoice.id,
        number: identifierOf(invoice),
        day: invoice.issueDate,
        about: invoice.direction === 'output' ? invoice.buyerName : invoice.sellerName,
        amount: toDecimal(invoice.amountInclTax),
      },
      vouchers: ofInvoice.flatMap(({ voucher }) =>
        voucher
          ? {
              id: voucher.id,
              number: voucher.entryNumber,
              day: voucher.entryDate,
              about: voucher.description,
              amount: toDecimal(voucher.totalDebit),
            }
          : [],
      ),
    })),
  )
}
