/*
 * Prepares the VAT return of a small-scale taxpayer, whose period may fall into parts under
 * different rules. `covers` settles the days, and `read` then takes the parts from `ruledSales`,
 * finds the rates of each with `ratesBy`, splits its sales with `soldUnder` and adds the results
 * up. `assess` works from the figures alone: it sums the sales again, picks the rule for the last
 * day and fills the form at that day's rates. In an exempt part, `taxedBefore` supplies the sales
 * that an earlier quarter has already taxed.
 */
import { plays } from '#domain/bookkeeping/chart-roles.ts'
import { addMonths, type Day, lastOfMonth, monthOf } from '#domain/dates.ts'
import { groupBy } from '#domain/groups.ts'
import { type Cents, notBelowZero, shareOf, smaller, sumOf } from '#domain/money.ts'
import { fillReturn } from '#domain/tax/returns/lines.ts'
import { daysOf, returnAt } from '#domain/tax/returns/periods.ts'
import { vatSmallScale as kind } from '#domain/tax/returns/vat-small-scale.ts'
import type { TaxFacts } from '#domain/tax/rules.ts'
import type { Db } from '../../core/database/database.ts'
import { refuse } from '../../core/refusal.ts'
import { accountSums, readBooks } from '../../ledgers/index.ts'
import { generalMonths } from '../calendar/company.ts'
import type { MainlandCompany } from '../company.ts'
import { vatFacts } from '../facts.ts'
import { rateOf, ruleInForce, type TaxRuleVersion, taxingRule, taxRuleFor } from '../rules.ts'
import { type InvoicedSales, type Sales, saleDeals, sumOfSales } from '../sales.ts'
import type { ReturnDays, ReturnPreparation } from './preparation.ts'
import { ruledSales } from './ruled-sales.ts'

/** The limit is that of a whole quarter, however many of its months the return covers. */
const taxpayer = { taxpayerType: 'small_scale', months: 3 } as const

/**
 * `applied` is never above `standard`, since `ratesBy` raises the latter when needed.
 */
interface Rates {
  /** Of the law, which the form takes first. */
  standard: number
  /** Of the rule that decides; below the limit, of the one that would. */
  applied: number
  /**
   * True when the deciding rule has a rate of zero; `applied` then comes from another rule.
   */
  isExempt: boolean
}

/** The rule that says what small-scale taxpayers owe before any relief. */
const standardRule = { key: 'vat.small-scale.rate.3', name: '小规模纳税人征收率3%' }

async function ratesBy(db: Db, rule: TaxRuleVersion, { facts, day }: { facts: TaxFacts; day: Day }): Promise<Rates> {
  const standard = await ruleInForce(db, standardRule.key, day)
  if (!standard)
    throw refuse(
      422,
      'TAX_RULE_MISSING',
      `规则“${standardRule.name}”在 ${day} 没有生效的版本，申报表缺少法定征收率。请联系平台管理员，或按主管税务机关的规定自行填报`,
    )
  // An exempting rule has no rate to tax special invoices with, so the taxing rule is asked, and
  // failing that the standard one. With a standard of 0.03, a deciding rule of 0 and a taxing rule
  // of 0.01, the result is 0.03, 0.01 and exempt.
  const isExempt = rateOf(rule) === 0
  const applied = rateOf(isExempt ? ((await taxingRule(db, 'vat', { facts, day })) ?? standard) : rule)
  return { standard: Math.max(rateOf(standard), applied), applied, isExempt }
}

/** Who keeps goods sells them; others sell services. */
const keepsGoods = async (db: Db, { start, end }: ReturnDays): Promise<boolean> =>
  (await accountSums(db, { start, end })).some((account) => plays(account, 'materials', 'materialVariances', 'goods'))

/**
 * `taxed`, `exempt` and `otherSales` add up to the total of the part.
 */
interface Sold {
  taxed: Cents
  exempt: Cents
  /** On special invoices, which leave out the reduction. */
  atFullRate: Cents
  /**
   * All of `taxed` at the standard rate; `tax` beside it counts the reduction.
   */
  fullTax: Cents
  tax: Cents
  otherSales: Cents
  otherTax: Cents
}

const quarterAround = (day: Day) => daysOf(returnAt('vat_small_scale', day))

/** What stands on special invoices of these days and was sold and taxed in an earlier quarter. */
async function taxedBefore(
  db: Db,
  company: MainlandCompany,
  { deals, start }: Sales & Pick<ReturnDays, 'start'>,
): Promise<InvoicedSales[]> {
  const late = deals.flatMap(({ invoices, vouchers }) => {
    const earlier = vouchers.filter(({ day }) => day < start)
    // A deal without earlier vouchers falls back to `start`, which fails the test below and so
    // yields no invoices.
    const [booked = start] = earlier.map(({ day }) => day).sort()
    const special = invoices.filter(({ isSpecial, day }) => isSpecial && booked < start && start <= day)
    // Of an invoice that several vouchers book, only what stands in those has been taxed.
    let left = notBelowZero(sumOf(earlier.map(({ net }) => net)))
    return special
      .flatMap(({ shares }) => shares)
      .map((share) => {
        // Shares use up the earlier vouchers in order. With 100 booked, shares of 60 and 70 count
        // for 60 and 40. All of them go to the quarter of the deal's earliest voucher.
        const net = smaller(share.net, left)
        left -= net
        return { ...share, net, quarter: quarterAround(booked).start }
      })
  })
  const taxed: InvoicedSales[] = []
  for (const [quarter, shares] of groupBy(late, (share) => share.quarter)) {
    const { parts } = await ruledSales(db, company, quarterAround(quarter), taxpayer)
    // A quarter with an exempt part is skipped whole, so its sales are not deducted now.
    if (parts.some(({ rule }) => rateOf(rule) === 0)) continue
    taxed.push(...shares.map(({ rate, net, tax }) => ({ rate: String(rate), isSpecial: true, sales: net, tax })))
  }
  return taxed
}

function soldUnder(
  { standard, applied, isExempt }: Rates,
  { total, invoiced }: Sales,
  before: readonly InvoicedSales[],
): Sold {
  // Invoice rates are strings and are compared as numbers.
  const isOn =
    (...rates: number[]) =>
    ({ rate }: InvoicedSales) =>
      rates.includes(Number(rate))
  const withoutTax = sumOfSales(invoiced.filter(isOn(0)))
  const others = invoiced.filter((sold) => !isOn(0, standard, applied)(sold))
  const special = invoiced.filter((sold) => sold.isSpecial && isOn(standard, applied)(sold))
  // What remains includes sales without any invoice, as only invoices at zero or other rates are
  // taken out.
  const ordinary = total - withoutTax - sumOfSales(others)
  // Of a total of 1000 in an exempt part, with 200 on special invoices and 50 of that taxed
  // before, 150 is taxed and 850 exempt.
  const taxed = isExempt ? sumOfSales(special) - sumOfSales(before.filter(isOn(standard, applied))) : ordinary
  // Where both rates are equal this is zero, and `tax` takes everything at the one rate. With 1000
  // taxed, 200 of it at a full 0.03 and the rest at 0.01, `tax` is 6 + 8 = 14 and `fullTax` 30.
  const atFullRate = applied < standard ? sumOfSales(special.filter(isOn(standard))) : 0n
  const [full, reduced] = [String(standard), String(applied)]
  return {
    taxed,
    exempt: withoutTax + ordinary - taxed,
    atFullRate,
    fullTax: shareOf(taxed, full),
    tax: shareOf(atFullRate, full) + shareOf(taxed - atFullRate, reduced),
    otherSales: sumOfSales(others),
    otherTax: sumOf(others.map(({ tax }) => tax)),
  }
}

/** Below the limit, only what stands on special invoices is taxed. */
export const vatSmallScale: ReturnPreparation = {
  // From the month in which it becomes a general taxpayer, a company files by the month.
  async covers(db, company, { start, end }) {
    const isGeneral = await generalMonths(db, company)
    // Looks from the third month back for the last one not yet general. If the third is the first
    // general month, the return ends with the second; if all three are general, the end stays.
    const last = [2, 1, 0].map((later) => addMonths(start, later)).find((month) => !isGeneral(monthOf(month)))
    return { start, end: last ? lastOfMonth(last) : end }
  },
  async read(db, company, days) {
    const { total, parts } = await ruledSales(db, company, days, taxpayer)
    const facts = vatFacts(company, { ...taxpayer, sales: total })
    const sold: Sold[] = []
    for (const part of parts) {
      // Rates are those of the part's last day, but the facts hold the sales of the whole period,
      // so every part is judged by the same total.
      const rates = await ratesBy(db, part.rule, { facts, day: part.end })
      sold.push(soldUnder(rates, part, rates.isExempt ? await taxedBefore(db, company, part) : []))
    }
    // All parts but the last are also reported apart, since `assess` knows only the rates of the
    // final day. Parts of 300 and 500 taxed give 800 in all and 300 at earlier rates.
    const earlier = sold.slice(0, -1)
    const sumBy = (amounts: readonly Sold[], amountOf: (part: Sold) => Cents) => sumOf(amounts.map(amountOf))
    return {
      [(await keepsGoods(db, days)) ? 'taxable_sales_goods' : 'taxable_sales_services']: sumBy(
        sold,
        ({ taxed }) => taxed,
      ),
      tax_exemption_sales: sumBy(sold, ({ exempt }) => exempt),
      full_rate_sales: sold.at(-1)?.atFullRate ?? 0n,
      other_rate_sales: sumBy(sold, ({ otherSales }) => otherSales),
      other_rate_tax: sumBy(sold, ({ otherTax }) => otherTax),
      earlier_rate_sales: sumBy(earlier, ({ taxed }) => taxed),
      earlier_rate_full_tax: sumBy(earlier, ({ fullTax }) => fullTax),
      earlier_rate_tax: sumBy(earlier, ({ tax }) => tax),
    }
  },
  doubts: async (db, _, days) => ({ deals: await saleDeals(db, await readBooks(db, [days]), days), untaxed: [] }),
  async assess(db, company, { end: day }, figures) {
    // Exempt sales count too, or the total would fall short of what the limit is measured by.
    // Lines absent from the figures count as zero.
    const sales = sumOf(
      ['taxable_sales_goods', 'taxable_sales_services', 'tax_exemption_sales', 'other_rate_sales'].map(
        (line) => figures[line] ?? 0n,
      ),
    )
    const facts = vatFacts(company, { ...taxpayer, sales })
    const rule = await taxRuleFor(db, 'vat', { facts, day })
    const { standard, applied } = await ratesBy(db, rule, { facts, day })
    const rates = { standard: String(standard), applied: String(applied) }
    return { lines: fillReturn(kind.form.lines, { figures, rates }), rates, rule, taxRate: standard }
  },
}
