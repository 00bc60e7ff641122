import { firstDayOf, monthOf } from '#domain/dates.ts'
import { formTypesFor, type GeneratedFormType, GeneratedFormTypes } from '#domain/tax/returns/forms.ts'
import type { Db } from '../../core/database/database.ts'
import { filerOf, generalMonths } from '../calendar/company.ts'
import type { MainlandCompany } from '../company.ts'

const isOfVat = (type: GeneratedFormType) => type.startsWith('vat_')

/** What a company has to file for a year. Another kind of taxpayer since then still owes the returns of its former one. */
export async function formTypesIn(db: Db, company: MainlandCompany, year: number): Promise<GeneratedFormType[]> {
  const own = formTypesFor(filerOf(company))
  if (!company.taxpayerType) return own
  const isGeneral = await generalMonths(db, company)
  const months = Array.from({ length: 12 }, (_, index) => isGeneral(monthOf(firstDayOf(year, index + 1))))
  const owed = { vat_general: months.includes(true), vat_small_scale: months.includes(false) }
  return GeneratedFormTypes.filter((type) => own.includes(type) || (isOfVat(type) && owed[type as keyof typeof owed]))
}
