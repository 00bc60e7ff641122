import { and, desc, eq, ne } from 'drizzle-orm'
import { addMonths, type Day, firstOfMonth, monthNumberOf, monthOf, yearOf } from '#domain/dates.ts'
import { type Cents, formatAmount, toCents } from '#domain/money.ts'
import { daysOf, periodAt, type ReturnPeriod } from '#domain/tax/returns/periods.ts'
import type { Db } from '../../core/database.ts'
import { workspaces } from '../../core/tables.ts'
import { taxOnSales } from '../../ledgers/index.ts'
import { closeCheck } from '../../period/index.ts'
import { generalMonths } from '../calendar/company.ts'
import type { MainlandCompany } from '../company.ts'
import { taxFilingForms } from '../tables.ts'
import { isUpToDate } from './forms.ts'

/** The VAT return that ends in the month of a day, if one does. */
async function vatReturnOf(db: Db, company: MainlandCompany, day: Day): Promise<ReturnPeriod | undefined> {
  const isGeneral = await generalMonths(db, company)
  const form_type = isGeneral(monthOf(day)) ? 'vat_general' : 'vat_small_scale'
  // A quarter ends early for a company that goes on as a general taxpayer.
  const endsQuarter = monthNumberOf(day) % 3 === 0 || isGeneral(monthOf(addMonths(firstOfMonth(day), 1)))
  if (form_type === 'vat_small_scale' && !endsQuarter) return undefined
  return { form_type, fiscal_year: yearOf(day), period_number: periodAt(form_type, day) }
}

const findings = { fine: 0, unconfirmed: 1, outdated: 2 }

/** The return that is due with a day, and what was last confirmed of it. */
async function returnAt(db: Db, day: Day) {
  const [company] = await db.select().from(workspaces)
  if (company?.jurisdictionProfile.jurisdiction !== 'CN') return undefined
  const period = await vatReturnOf(db, company, day)
  if (!period) return undefined
  const [confirmed] = await db
    .select({ figures: taxFilingForms.figures, lines: taxFilingForms.formData })
    .from(taxFilingForms)
    .where(
      and(
        eq(taxFilingForms.formType, period.form_type),
        eq(taxFilingForms.fiscalYear, period.fiscal_year),
        eq(taxFilingForms.periodNumber, period.period_number),
        ne(taxFilingForms.status, 'draft'),
      ),
    )
    .orderBy(desc(taxFilingForms.confirmedAt))
    .limit(1)
  return { company, period, confirmed }
}

async function stateOfVatReturn(db: Db, day: Day): Promise<number> {
  const due = await returnAt(db, day)
  if (!due) return findings.fine
  const { company, period, confirmed } = due
  if (!confirmed) return findings.unconfirmed
  return (await isUpToDate(db, company, period, confirmed.figures)) ? findings.fine : findings.outdated
}

/** Invoices are rounded one by one, the return as a whole. */
const rounding = 100n

/** What small companies were charged by their own vouchers and needn't pay: it is income, and taxed as such. */
async function unusedTax(db: Db, day: Day): Promise<Cents> {
  const due = await returnAt(db, day)
  if (due?.period.form_type !== 'vat_small_scale' || !due.confirmed) return 0n
  const { start, end } = daysOf(due.period)
  const owed = toCents(String(due.confirmed.lines.tax_payable ?? '0'))
  const left = (await taxOnSales(db, { start, end })) - owed
  return left > rounding ? left : 0n
}

closeCheck({
  key: 'vat_return',
  severity: 'warning',
  task: 'tax-filing',
  count: (db, { endDate }) => stateOfVatReturn(db, endDate),
  sentence: (state) => {
    if (state === findings.fine) return '没有待确认的增值税申报表'
    return state === findings.outdated
      ? '增值税申报表确认后数据有变化，请到“税务申报”重新生成并核对'
      : '本期增值税申报表尚未确认，请到“税务申报”生成并确认'
  },
})

closeCheck({
  key: 'vat_relief',
  severity: 'warning',
  count: (db, { endDate }) => unusedTax(db, endDate),
  sentence: (left) =>
    left === 0n
      ? '没有待结转的减免增值税'
      : `本期减免的增值税 ${formatAmount(left)} 仍在“应交税费”，请录入凭证转入“营业外收入”（执行企业会计准则的转入“其他收益”）`,
})
