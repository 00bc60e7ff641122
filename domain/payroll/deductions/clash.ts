import { monthOf } from '../../dates.ts'
import type { DeductionDetails } from './details.ts'
import { isInForce, type StoredDeduction } from './in-force.ts'
import { type DeductionType, deductionPlaces, EmployeeTaxDeductionTypeLabels } from './types.ts'

interface Claimed extends Pick<StoredDeduction, 'source' | 'type' | 'start' | 'end'> {
  details: DeductionDetails
}

const areTogether = (one: Claimed, other: Claimed): boolean =>
  isInForce(one, monthOf(one.start), '9999-12') &&
  isInForce(other, monthOf(one.start), one.end === null ? '9999-12' : monthOf(one.end))

/** What a person can claim but once in a month, such as the care of all parents, or the schooling of one child. */
function claimOf({ type, details }: Claimed): string | undefined {
  if (type === 'serious_illness') return undefined
  if (type === 'infant_care') return details.infant_name && `${type} ${details.infant_name}`
  if (type === 'children_education') return details.child_name && `${type} ${details.child_name}`
  return type === 'continuing_education' ? `${type} ${details.edu_type}` : type
}

const homes: readonly DeductionType[] = ['housing_loan', 'housing_rent']

/** Why two deductions of one person can't stand beside each other. */
export function clashBetween(wanted: Claimed, other: Claimed): string | undefined {
  if (!areTogether(wanted, other)) return undefined
  const label = EmployeeTaxDeductionTypeLabels[other.type]
  if (wanted.type !== other.type && [wanted, other].every(({ type }) => homes.includes(type)))
    return `住房贷款利息和住房租金不能在同一个月扣除。请先在${deductionPlaces[other.source]}中结束该员工的${label}扣除`
  const isSame = claimOf(wanted) !== undefined && claimOf(wanted) === claimOf(other)
  if (isSame && wanted.source === 'settings' && other.source === 'settings')
    return `该员工在同一时期已有${label}扣除，不能重复享受。请编辑原有的记录`
  return undefined
}
