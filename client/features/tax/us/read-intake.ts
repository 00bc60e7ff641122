import type { EinStatus } from '#domain/registration/us-filing.ts'
import { UsSupportedProfile } from '#domain/registration/us-filing.ts'
import type { UsTaxProfile } from '#domain/tax/us/api.ts'
import { type UsIntake, UsIntakeSchema, type UsRelatedPartyTransaction } from '#domain/tax/us/intake.ts'
import { type IntakeLocale, type IntakeText, UsIntakeTexts } from './texts.ts'

/** The form as it stands; the rows are text that people write. */
export interface IntakeValues {
  /** The result rests on it, so it is confirmed anew for each one. */
  is_foreign_wyoming_llc: boolean
  legal_name: string
  owner_country: string
  ein_status: EinStatus
  has_related_party_transactions: boolean
  has_us_source_income: boolean
  rows: string
}

export const emptyIntake: IntakeValues = {
  is_foreign_wyoming_llc: false,
  legal_name: '',
  owner_country: 'CN',
  ein_status: 'unknown',
  has_related_party_transactions: false,
  has_us_source_income: false,
  rows: '',
}

/** What was typed about the company, which holds for each of its years. */
export function companyFactsIn(typed: Partial<IntakeValues>): Partial<IntakeValues> {
  const { has_related_party_transactions, has_us_source_income, rows, ...ofTheCompany } = typed
  return ofTheCompany
}

/** A line for each, so that people find the one that they want to change. */
const textOfRows = (rows: readonly UsRelatedPartyTransaction[]): string =>
  rows.length > 0 ? `[\n${rows.map((row) => `  ${JSON.stringify(row)}`).join(',\n')}\n]` : ''

/** What was typed counts before what is stored, whichever was there first. */
export function intakeValues(stored: UsTaxProfile | null | undefined, typed: Partial<IntakeValues>): IntakeValues {
  if (!stored) return { ...emptyIntake, ...typed }
  const { legal_name, owner_country, ein_status, has_related_party_transactions, has_us_source_income } = stored
  return {
    is_foreign_wyoming_llc: false,
    legal_name,
    owner_country,
    ein_status,
    has_related_party_transactions,
    has_us_source_income,
    rows: textOfRows(stored.related_party_transactions),
    ...typed,
  }
}

export interface Fault {
  /** The field that it stands at; none for the whole form. */
  field?: keyof IntakeValues
  text: (locale: IntakeLocale) => string
}

const fault = (name: IntakeText, field?: keyof IntakeValues): Fault => ({
  ...(field && { field }),
  text: (locale) => UsIntakeTexts[locale][name],
})

function faultAt([field, row, column = '']: readonly PropertyKey[]): Fault {
  if (field === 'legal_name') return fault('nameFault', field)
  if (field === 'owner_country') return fault('countryFault', field)
  if (field !== 'related_party_transactions') return fault('yearFault')
  if (typeof row !== 'number') return fault('notRows', 'rows')
  const name = String(column)
  const text = (locale: IntakeLocale) =>
    locale === 'zh-CN'
      ? `第 ${row + 1} 笔有误，请对照下面的示例检查${name && ` ${name}`}。`
      : `Row ${row + 1} is not right: compare ${name || 'it'} with the example below.`
  return { field: 'rows', text }
}

function rowsIn(text: string): unknown {
  try {
    return text.trim() ? JSON.parse(text) : []
  } catch {
    return undefined
  }
}

/** The form as the service takes it, or the first thing that is wrong. Rows count only while there are said to be any. */
export function readIntake(values: IntakeValues, taxYear: number): { intake: UsIntake } | { fault: Fault } {
  const { rows, is_foreign_wyoming_llc: isConfirmed, ...facts } = values
  if (!isConfirmed) return { fault: fault('notConfirmed', 'is_foreign_wyoming_llc') }
  const transactions = facts.has_related_party_transactions ? rowsIn(rows) : []
  if (transactions === undefined) return { fault: fault('notJson', 'rows') }
  const { entity_type, state, federal_tax_classification } = UsSupportedProfile
  const read = UsIntakeSchema.safeParse({
    ...facts,
    entity_type,
    state,
    federal_tax_classification,
    tax_year: taxYear,
    formation_date: null,
    related_party_transactions: transactions,
  })
  return read.success ? { intake: read.data } : { fault: faultAt(read.error.issues[0]?.path ?? []) }
}
