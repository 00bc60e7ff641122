/*
 * Prepares the VAT return of a general taxpayer in three independent calls. `read` turns the books
 * of the period into figures: output tax by line, input tax, credit brought forward and prepaid
 * tax. `assess` takes such figures, fills the lines of the form from them and finds the rule that
 * applies on the last day. `doubts` gathers the deals and untaxed vouchers that deserve a look,
 * and shares `salesKnown` with `read`, so both start from the same accounts, advances and deals.
 */
import { type Books, type Range, sumsIn } from '#domain/ledgers/books.ts'
import { type Cents, portionOf, sumOf, toDecimal } from '#domain/money.ts'
import type { EarnedAdvance } from '#domain/tax/advances.ts'
import { beyondBooks } from '#domain/tax/deals.ts'
import { fillReturn } from '#domain/tax/returns/lines.ts'
import { vatGeneral as kind, ratedLines } from '#domain/tax/returns/vat-general.ts'
import { isInForce } from '#domain/tax/rules.ts'
import type { RatedSale } from '#domain/tax/shown-rates.ts'
import { effectiveVatRate } from '#domain/workspaces/vat.ts'
import type { Db } from '../../core/database/database.ts'
import { readBooks } from '../../ledgers/index.ts'
import type { MainlandCompany } from '../company.ts'
import { idsOf, type KnownDeal, type KnownVoucher, type TradeAccounts } from '../deals.ts'
import { vatFacts } from '../facts.ts'
import { rateOf, rulesFor, type TaxRuleVersion, taxRuleFor } from '../rules.ts'
import { saleDeals, soldBeforeBooks, soldIn } from '../sales.ts'
import { earnedAdvances } from './earned-advances.ts'
import { creditBefore, inputTaxIn, partOf, purchaseDeals, taxAccounts } from './input-tax.ts'
import { paidForEarlierPeriods } from './late-payments.ts'
import { outputAccounts } from './output-accounts.ts'
import { bookedOutputTax, untaxedSales } from './output-tax.ts'
import type { Figures, ReturnDays, ReturnPreparation } from './preparation.ts'

const taxpayerType = 'general'

type RatedVersion = TaxRuleVersion & { line: string }

/** What the rules behind the lines of output tax have ever said, those in force at the period's end first. */
async function ratedVersions(db: Db, { end }: ReturnDays): Promise<RatedVersion[]> {
  const versions = (await rulesFor(db, 'vat')).flatMap((version) => {
    const line = ratedLines.find(({ rule }) => rule === version.ruleKey)
    return line ? { ...version, line: line.field } : []
  })
  // Versions in force appear twice, which does no harm: `find` stops at the first match, and
  // `ratesNow` reverses the list so that the first entry of a line is written last and wins. Older
  // versions stay in for sales at a former rate.
  return [...versions.filter((version) => isInForce(version, end)), ...versions]
}

/** The rates in force, by line. */
const ratesNow = (versions: readonly RatedVersion[]): Record<string, string> =>
  Object.fromEntries(versions.toReversed().map((version) => [version.line, String(rateOf(version))]))

/** What a deal adds to the books, at the rates of its invoices. */
function unbookedTax(deal: KnownDeal, days: ReturnDays): RatedSale[] {
  const beyond = beyondBooks(deal, days)
  const shares = deal.invoices.flatMap((invoice) => invoice.shares)
  const whole = sumOf(shares.map(({ tax }) => tax))
  // Without tax on the invoices there is nothing to divide by.
  if (beyond.tax === 0n || whole === 0n) return []
  // Net and tax are both split by each share's part of the invoiced tax. With shares taxed 60 and
  // 30, a tax of 45 beyond the books becomes 30 and 15.
  return shares.map((share) => ({
    rate: share.rate,
    net: portionOf(beyond.net, toDecimal(share.tax), toDecimal(whole)),
    tax: portionOf(beyond.tax, toDecimal(share.tax), toDecimal(whole)),
  }))
}

interface Known {
  accounts: TradeAccounts
  earned: readonly EarnedAdvance[]
  deals: readonly KnownDeal[]
}

async function salesKnown(db: Db, books: Books, days: Range): Promise<Known> {
  const accounts = outputAccounts(sumsIn(books, days))
  const earned = await earnedAdvances(db, accounts, days.end)
  // Advances with nothing left over; `saleDeals` gets their ids beside the accounts.
  const continued = idsOf(earned.filter(({ rest }) => rest === 0n))
  return { accounts, earned, deals: await saleDeals(db, books, days, accounts, continued) }
}

/** The tax of the books, and beside it that of invoices which aren't in them yet. */
async function outputTax(db: Db, company: MainlandCompany, books: Books, days: ReturnDays): Promise<Figures> {
  const { accounts, earned, deals } = await salesKnown(db, books, days)
  const versions = await ratedVersions(db, days)
  // Matches the rate exactly. A line whose rule once said 0.16 and now says 0.13 is found by
  // either rate.
  const lineAt = (rate: number) => versions.find((version) => rateOf(version) === rate)?.line
  const chosen = effectiveVatRate({ taxpayer_type: taxpayerType, default_vat_rate: company.defaultVatRate })
  // A default rate that has since been replaced leads through its line to the rate in force: 0.16
  // becomes 0.13 in the case above. A rate without a line stays as chosen.
  const usual = Number(ratesNow(versions)[lineAt(chosen) ?? ''] ?? chosen)
  const booked = await bookedOutputTax(db, accounts, days, { rates: ratesIn(versions), usual })

  const besideIncome = sumOf(booked.filter(({ isIncome }) => !isIncome).map(({ net }) => net))
  // Only advances earned since the start of the period are taken off the sales total.
  const countedBefore = sumOf(earned.filter(({ day }) => day >= days.start).map(({ amount }) => amount))
  const figures: Record<string, Cents> = {
    sales_amount_total: (await soldIn(db, books, days, deals)) + besideIncome - countedBefore,
  }
  const add = (field: string, amount: Cents) => {
    figures[field] = (figures[field] ?? 0n) + amount
  }
  const addAll = (sales: readonly RatedSale[], part: 'booked' | 'invoiced') => {
    for (const { rate, net, tax } of sales) {
      const line = lineAt(rate)
      if (line) {
        // Tax goes to the line and to its part. With 13 booked and 5 invoiced, the line holds 18
        // and its parts 13 and 5.
        add(line, tax)
        add(`${line}_${part}`, tax)
      } else if (tax !== 0n) {
        // A sale at a rate without a line is kept here if it bears tax; without tax it adds to no
        // rate field.
        add('other_rate_sales', net)
        add('other_rate_tax', tax)
      }
    }
  }
  addAll(booked, 'booked')
  const before = await soldBeforeBooks(db, books, days, deals)
  addAll(
    [
      ...before.map(({ rate, sales, tax }) => ({ rate: Number(rate), net: sales, tax })),
      ...deals.flatMap((deal) => unbookedTax(deal, days)),
    ],
    'invoiced',
  )
  return figures
}

/** At which general taxpayers may sell by the simplified method. */
const otherRates = [0.05, 0.03, 0.02, 0.01]

/**
 * The set drops the repeats that `ratedVersions` brings and keeps its order, current rates first.
 */
const ratesIn = (versions: readonly RatedVersion[]): number[] => [...new Set([...versions.map(rateOf), ...otherRates])]

export const vatGeneral: ReturnPreparation = {
  async read(db, company, days) {
    const books = await readBooks(db, [days])
    const taxes = await taxAccounts(db, books, days)
    return {
      ...(await outputTax(db, company, books, days)),
      ...(await inputTaxIn(db, company, books, days)),
      prior_period_credit: await creditBefore(db, books, days),
      tax_prepaid: sumOf(partOf(taxes, 'prepaidVat').map(({ debit }) => debit)),
    }
  },
  async assess(db, company, days, figures) {
    const { tax_prepaid: prepaid = 0n } = figures
    // The earlier periods are looked up only if something was prepaid.
    const late = prepaid > 0n ? await paidForEarlierPeriods(db, days) : 0n
    // The late payment comes after the filled lines, so it overrides them. Of 100 prepaid, 30 paid
    // late is shown; once the prepaid figure is corrected to 20, the 30 no longer fits and is left
    // out.
    const lines: Figures = {
      ...fillReturn(kind.form.lines, { figures, rates: {} }),
      // Who has corrected the line has taken it off.
      ...(late > 0n && late <= prepaid && { paid_for_earlier: late }),
    }
    // Sales come from the filled lines, so the rule follows the figures handed in, not a new
    // reading of the books.
    const facts = vatFacts(company, { taxpayerType, sales: lines.sales_amount_total ?? 0n, months: 1 })
    const rule = await taxRuleFor(db, 'vat', { facts, day: days.end })
    return { lines, rates: ratesNow(await ratedVersions(db, days)), rule }
  },
  async doubts(db, company, days) {
    const books = await readBooks(db, [days])
    const known = await salesKnown(db, books, days)
    return {
      deals: [...known.deals, ...(await purchaseDeals(db, company, books, days))],
      untaxed: await withoutTax(db, known, days),
    }
  },
}

async function withoutTax(db: Db, { accounts, earned, deals }: Known, days: ReturnDays): Promise<KnownVoucher[]> {
  const countedBefore = new Map(earned.map(({ id, amount }) => [id, amount]))
  // One invoice in a deal is enough to take all its vouchers off the list.
  const invoiced = new Set(deals.flatMap(({ invoices, vouchers }) => (invoices.length > 0 ? idsOf(vouchers) : [])))
  const rates = ratesIn(await ratedVersions(db, days))
  // What an advance has already counted is taken off first. A voucher of 1000 with 400 counted
  // stays with 600; one counted in full drops out.
  return (await untaxedSales(db, accounts, days, rates))
    .filter(({ id }) => !invoiced.has(id))
    .map((voucher) => ({ ...voucher, net: voucher.net - (countedBefore.get(voucher.id) ?? 0n) }))
    .filter(({ net }) => net > 0n)
}
