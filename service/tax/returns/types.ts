import { firstDayOf, monthOf, monthsBetween } from '#domain/dates.ts'
import {
  formTypesFor,
  returnKinds,
  returnTypes,
  type TaxFilingFormType,
  TaxFilingFormTypeLabels,
} from '#domain/tax/returns/kinds.ts'
import { daysOf, type ReturnPeriod, returnPeriodName } from '#domain/tax/returns/periods.ts'
import type { Db } from '../../core/database/database.ts'
import { refuse } from '../../core/refusal.ts'
import { filerOf, generalMonths } from '../calendar/company.ts'
import type { MainlandCompany } from '../company.ts'

/** Tells of a return that only one kind of taxpayer files whether the company was of that kind in one of the months. */
async function ownReturns(db: Db, company: MainlandCompany) {
  const isGeneral = await generalMonths(db, company)
  return (type: TaxFilingFormType, months: readonly string[]): boolean => {
    const { except } = returnKinds[type]
    return except !== undefined && months.some((month) => except !== (isGeneral(month) ? 'general' : 'small_scale'))
  }
}

/** What a company has to file for a year. Another kind of taxpayer since then still owes the returns of its former one. */
export async function formTypesIn(db: Db, company: MainlandCompany, year: number): Promise<TaxFilingFormType[]> {
  const own = formTypesFor(filerOf(company))
  if (!company.taxpayerType) return own
  const isOwn = await ownReturns(db, company)
  const months = monthsBetween(monthOf(firstDayOf(year, 1)), monthOf(firstDayOf(year, 12)))
  return returnTypes.filter((type) => own.includes(type) || isOwn(type, months))
}

/** Tells whether a return is none of a general taxpayer's, since it was of another kind at the time. */
export async function othersReturns(db: Db, company: MainlandCompany): Promise<(period: ReturnPeriod) => boolean> {
  const isOwn = await ownReturns(db, company)
  return (period) =>
    company.taxpayerType === 'general' &&
    returnKinds[period.form_type].except !== undefined &&
    !isOwn(period.form_type, monthsOf(period))
}

function monthsOf(period: ReturnPeriod): string[] {
  const { start, end } = daysOf(period)
  return monthsBetween(monthOf(start), monthOf(end))
}

export async function checkTaxpayer(db: Db, company: MainlandCompany, period: ReturnPeriod): Promise<void> {
  const isOthers = await othersReturns(db, company)
  if (!isOthers(period)) return
  const { except, filing, period: period_type } = returnKinds[period.form_type]
  const right = returnTypes.find((type) => returnKinds[type].filing === filing && type !== period.form_type)
  throw refuse(
    409,
    'TAX_FILING_FORM_OF_OTHER_TAXPAYER',
    `${returnPeriodName({ ...period, period_type })}公司${except === 'general' ? '已经' : '还不'}是一般纳税人，请改为生成“${right && TaxFilingFormTypeLabels[right]}”`,
  )
}
