/*
 * Ties each form type to the way its return is prepared, and settles which days a return is about
 * before anything is read for it.
 */
import type { TaxFilingFormType } from '#domain/tax/returns/kinds.ts'
import { daysOf, type ReturnPeriod } from '#domain/tax/returns/periods.ts'
import type { Db } from '../../core/database/database.ts'
import type { MainlandCompany } from '../company.ts'
import { citAnnual } from './cit-annual.ts'
import { citQuarterly } from './cit-quarterly.ts'
import type { ReturnDays, ReturnPreparation } from './preparation.ts'
import { vatGeneral } from './vat-general.ts'
import { vatSmallScale } from './vat-small-scale.ts'

export const preparations: Readonly<Record<TaxFilingFormType, ReturnPreparation>> = {
  vat_small_scale: vatSmallScale,
  vat_general: vatGeneral,
  cit_quarterly: citQuarterly,
  cit_annual: citAnnual,
}

export async function returnDays(db: Db, company: MainlandCompany, period: ReturnPeriod): Promise<ReturnDays> {
  const days = { year: period.fiscal_year, number: period.period_number, ...daysOf(period) }
  // What covers returns is spread last, so it replaces the start and end of the full period;
  // without covers, undefined spreads to nothing and the full period stands.
  return { ...days, ...(await preparations[period.form_type].covers?.(db, company, days)) }
}
