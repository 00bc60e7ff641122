import { isMasked, lastFour } from '../../id-number.ts'

export interface Named {
  name: string
  idCardNo: string | null
  hireDate: string
}

/**
 * Whether two entries mean one person of the staff: by their numbers, of which our own files show the end alone, else by
 * the day on which they began.
 */
export function isSamePerson(known: Named, other: Named): boolean {
  if (known.name !== other.name) return false
  if (!known.idCardNo || !other.idCardNo) return known.hireDate === other.hireDate
  const [one, two] = [known.idCardNo, other.idCardNo]
  return isMasked(one) || isMasked(two) ? lastFour(one) === lastFour(two) : one === two
}
