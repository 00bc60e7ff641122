import { addMonths, type Day, firstOfMonth, monthNumberOf, monthOf } from '#domain/dates.ts'
import { type ReturnPeriod, returnAt } from '#domain/tax/returns/periods.ts'
import type { Db } from '../../core/database/database.ts'
import { workspaces } from '../../core/tables.ts'
import { closeCheck } from '../../period/index.ts'
import { generalMonths } from '../calendar/company.ts'
import type { MainlandCompany } from '../company.ts'
import { confirmedReturns } from '../confirmed-returns.ts'
import { isUpToDate } from './forms.ts'

/** The VAT return that ends in the month of a day, if one does. */
async function vatReturnOf(db: Db, company: MainlandCompany, day: Day): Promise<ReturnPeriod | undefined> {
  const isGeneral = await generalMonths(db, company)
  const form_type = isGeneral(monthOf(day)) ? 'vat_general' : 'vat_small_scale'
  // A quarter ends early for a company that goes on as a general taxpayer.
  const endsQuarter = monthNumberOf(day) % 3 === 0 || isGeneral(monthOf(addMonths(firstOfMonth(day), 1)))
  if (form_type === 'vat_small_scale' && !endsQuarter) return undefined
  return returnAt(form_type, day)
}

const findings = { fine: 0, unconfirmed: 1, outdated: 2 }

/** The return that is due with a day, and what was last confirmed of it. */
export async function vatReturnAt(db: Db, day: Day) {
  const [company] = await db.select().from(workspaces)
  if (company?.jurisdictionProfile.jurisdiction !== 'CN') return undefined
  const period = await vatReturnOf(db, company, day)
  if (!period) return undefined
  const [confirmed] = await confirmedReturns(db, [period])
  return { company, period, confirmed }
}

async function stateOfVatReturn(db: Db, day: Day): Promise<number> {
  const due = await vatReturnAt(db, day)
  if (!due) return findings.fine
  const { company, period, confirmed } = due
  if (!confirmed) return findings.unconfirmed
  return (await isUpToDate(db, company, period, confirmed.figures)) ? findings.fine : findings.outdated
}

export const vatReturn = closeCheck({
  key: 'vat_return',
  severity: 'warning',
  isMainlandOnly: true,
  task: 'tax-filing',
  count: (db, { endDate }) => stateOfVatReturn(db, endDate),
  sentence: (state) => {
    if (state === findings.fine) return '没有待确认的增值税申报表'
    return state === findings.outdated
      ? '增值税申报表确认后数据有变化，请到“申报表”重新生成并核对'
      : '本期增值税申报表尚未确认，请到“申报表”生成并确认'
  },
})
