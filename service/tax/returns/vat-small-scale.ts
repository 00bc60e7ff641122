import { plays } from '#domain/bookkeeping/chart-roles.ts'
import { addMonths, lastOfMonth, monthOf } from '#domain/dates.ts'
import { sumOf } from '#domain/money.ts'
import { fillReturn } from '#domain/tax/returns/lines.ts'
import { vatSmallScale as kind } from '#domain/tax/returns/vat-small-scale.ts'
import type { Db } from '../../core/database/database.ts'
import { accountSums } from '../../ledgers/index.ts'
import { generalMonths } from '../calendar/company.ts'
import { vatFacts } from '../facts.ts'
import { ruleInForce, taxRuleFor } from '../rules.ts'
import { type InvoicedSales, salesIn, sumOfSales } from '../sales.ts'
import type { ReturnDays, ReturnPreparation } from './preparation.ts'

/** The limit is that of a whole quarter, however many of its months the return covers. */
const taxpayer = { taxpayerType: 'small_scale', months: 3 }

/** The full rate, and what is taken off it for now. */
async function ratesOn(db: Db, { end }: ReturnDays): Promise<{ standard: number; reduced: number }> {
  const standard = await ruleInForce(db, 'vat.small-scale.rate.3', end)
  const reduced = await ruleInForce(db, 'vat.small-scale.rate.1', end)
  const full = standard?.calculation.rate ?? 0
  return { standard: full, reduced: reduced?.calculation.rate ?? full }
}

/** Who keeps goods sells them; others sell services. */
const keepsGoods = async (db: Db, { start, end }: ReturnDays): Promise<boolean> =>
  (await accountSums(db, { start, end })).some((account) => plays(account, 'materials', 'materialVariances', 'goods'))

/** Below the limit, only what stands on special invoices is taxed. */
export const vatSmallScale: ReturnPreparation = {
  // From the month in which it becomes a general taxpayer, a company files by the month.
  async covers(db, company, { start, end }) {
    const isGeneral = await generalMonths(db, company)
    const last = [2, 1, 0].map((later) => addMonths(start, later)).find((month) => !isGeneral(monthOf(month)))
    return { start, end: last ? lastOfMonth(last) : end }
  },
  async read(db, company, days) {
    const { total, invoiced } = await salesIn(db, days)
    const rule = await taxRuleFor(db, 'vat', {
      facts: vatFacts(company, { ...taxpayer, sales: total }),
      day: days.end,
    })
    const { standard, reduced } = await ratesOn(db, days)
    const isOn =
      (...rates: number[]) =>
      ({ rate }: InvoicedSales) =>
        rates.includes(Number(rate))
    const exempt = sumOfSales(invoiced.filter(isOn(0)))
    const others = invoiced.filter((sold) => !isOn(0, standard, reduced)(sold))
    const special = invoiced.filter((sold) => sold.isSpecial && isOn(standard, reduced)(sold))
    const ordinary = total - exempt - sumOfSales(others)
    const taxed = rule.calculation.rate === 0 ? sumOfSales(special) : ordinary
    return {
      [(await keepsGoods(db, days)) ? 'taxable_sales_goods' : 'taxable_sales_services']: taxed,
      tax_exemption_sales: exempt + ordinary - taxed,
      full_rate_sales: reduced < standard ? sumOfSales(special.filter(isOn(standard))) : 0n,
      other_rate_sales: sumOfSales(others),
      other_rate_tax: sumOf(others.map(({ tax }) => tax)),
    }
  },
  async assess(db, company, days, figures) {
    const { standard, reduced } = await ratesOn(db, days)
    const rates = { standard: String(standard), reduction: (standard - reduced).toFixed(4) }
    const lines = fillReturn(kind.form.lines, { figures, rates })
    const sales = sumOf(
      ['taxable_sales_total', 'tax_exemption_sales', 'other_rate_sales'].map((line) => lines[line] ?? 0n),
    )
    const facts = vatFacts(company, { ...taxpayer, sales })
    return { lines, rates, rule: await taxRuleFor(db, 'vat', { facts, day: days.end }), taxRate: standard }
  },
}
