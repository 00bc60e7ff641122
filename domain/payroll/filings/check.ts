/*
 * Looks through the payees of a filing for absent or invalid identity numbers and for numbers that
 * several people share. Payments are first reduced to one payee per payeeKey, so somebody paid
 * five times is counted and reported once, and both searches work on that reduced list.
 */
import type { Day } from '../../dates.ts'
import { groupBy } from '../../groups.ts'
import { isIdNumber } from '../../id-number.ts'
import type { IitFilingValidation } from './api.ts'

export interface Payee {
  /** Of somebody on the staff. */
  employeeId: string | null
  name: string
  idCardType: string
  /**
   * Empty where none is known; payeeKey then falls back on employeeId.
   */
  idCardNo: string
}

/** The same name and number is the same person, whichever register paid them. */
export const payeeKey = ({ employeeId, name, idCardNo }: Payee): string => `${name}\n${idCardNo || (employeeId ?? '')}`

const missingOf = ({ idCardType, idCardNo }: Payee, today: Day): string[] => {
  if (!idCardNo) return ['证件号码']
  // Only resident identity cards have a format to check, so other documents pass with whatever
  // number they carry.
  return idCardType === '居民身份证' && !isIdNumber(idCardNo, today) ? ['有效的身份证号码'] : []
}

/** What the tax authority would send a filing back for. */
export function checkPayees(payees: readonly Payee[], today: Day): Omit<IitFilingValidation, 'validated_at'> {
  const people = [...groupBy(payees, payeeKey).values()].flatMap(([first]) => first ?? [])
  const missing_fields = people
    .map((payee) => ({ employee_name: payee.name, missing: missingOf(payee, today) }))
    .filter(({ missing }) => missing.length > 0)
  // People without a number are left out, or they would all meet under the empty one. Upper case
  // makes a final x equal X.
  const numbered = groupBy(
    people.filter(({ idCardNo }) => idCardNo),
    ({ idCardNo }) => idCardNo.toUpperCase(),
  )
  // 王芳 and 李雷 under one number are two keys, so they give one entry with both names.
  const duplicate_id_cards = [...numbered]
    .filter(([, owners]) => owners.length > 1)
    .map(([id_card_no, owners]) => ({ id_card_no, employee_names: owners.map(({ name }) => name) }))
  return {
    has_errors: missing_fields.length + duplicate_id_cards.length > 0,
    total_employees: people.length,
    missing_fields,
    duplicate_id_cards,
  }
}
