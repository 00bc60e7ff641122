import { type Cents, sumOf } from '#domain/money.ts'
import { fillReturn } from '#domain/tax/returns/lines.ts'
import { vatGeneral as kind } from '#domain/tax/returns/vat-general.ts'
import type { Db } from '../../core/database/database.ts'
import { readBooks } from '../../ledgers/index.ts'
import { vatFacts } from '../facts.ts'
import { rateOf, taxOn, taxRuleFor } from '../rules.ts'
import { creditBefore, inputTaxIn, monthsBefore, partOf, taxAccounts } from './input-tax.ts'
import { paidForEarlierPeriods } from './late-payments.ts'
import type { Figures, ReturnDays, ReturnPreparation } from './preparation.ts'
import { ruledSales } from './ruled-sales.ts'

const taxpayerType = 'general'

/** The form has a line for each ordinary rate. */
const outputLineOf = (rate: number): string | undefined => {
  const field = `output_vat_${Math.round(rate * 100)}`
  return kind.form.lines.find((line) => line.field === field)?.field
}

async function outputTax(
  db: Db,
  company: Parameters<ReturnPreparation['read']>[1],
  days: ReturnDays,
): Promise<Figures> {
  const { total, parts } = await ruledSales(db, company, days, { taxpayerType, months: 1 })
  const taxes = parts.flatMap(({ rule, invoiced, others }) => [
    ...invoiced.map(({ rate, sales, tax }) => ({ rate: Number(rate), sales, tax })),
    { rate: rateOf(rule), sales: others, tax: taxOn(rule, others) },
  ])
  const figures: Record<string, Cents> = { sales_amount_total: total }
  const add = (field: string, amount: Cents) => {
    figures[field] = (figures[field] ?? 0n) + amount
  }
  for (const { rate, sales, tax } of taxes) {
    const line = outputLineOf(rate)
    if (line) add(line, tax)
    else if (rate > 0) {
      add('other_rate_sales', sales)
      add('other_rate_tax', tax)
    }
  }
  return figures
}

export const vatGeneral: ReturnPreparation = {
  async read(db, company, days) {
    const before = await monthsBefore(db, company, days)
    const books = await readBooks(db, [before, days])
    const taxes = await taxAccounts(db, books, days)
    return {
      ...(await outputTax(db, company, days)),
      ...(await inputTaxIn(db, books, { before, days })),
      prior_period_credit: await creditBefore(db, books, days),
      tax_prepaid: sumOf(partOf(taxes, 'prepaidVat').map(({ debit }) => debit)),
    }
  },
  async assess(db, company, days, figures) {
    const { tax_prepaid: prepaid = 0n } = figures
    const late = prepaid > 0n ? await paidForEarlierPeriods(db, days) : 0n
    const lines: Figures = {
      ...fillReturn(kind.form.lines, { figures, rates: {} }),
      // Who has corrected the line has taken it off.
      ...(late > 0n && late <= prepaid && { paid_for_earlier: late }),
    }
    const facts = vatFacts(company, { taxpayerType, sales: lines.sales_amount_total ?? 0n, months: 1 })
    return { lines, rates: {}, rule: await taxRuleFor(db, 'vat', { facts, day: days.end }) }
  },
}
