import { addMonths, type Day, monthsIn } from '../../dates.ts'
import { birthDateIn, genderIn } from '../../id-number.ts'

/** The age at which people retire rises by a month for each so many months of birth, from a first month on. */
const groups = {
  men: { years: 60, from: '1965-01-01', each: 4, most: 36 },
  women: { years: 55, from: '1970-01-01', each: 4, most: 36 },
  /** Who used to retire at fifty: most women in jobs that aren't those of managers and technicians. */
  workingWomen: { years: 50, from: '1975-01-01', each: 2, most: 60 },
}

export function retirementDay(birth: Day, group: keyof typeof groups): Day {
  const { years, from, each, most } = groups[group]
  const later = birth < from ? 0 : Math.min(Math.floor((monthsIn(from, birth) - 1) / each) + 1, most)
  return addMonths(birth, years * 12 + later)
}

/** Whether somebody has reached the age, as far as the identity number tells; "maybe" where it depends on the job. */
export function isRetired(idNumber: string, day: Day): boolean | 'maybe' {
  const [birth, gender] = [birthDateIn(idNumber), genderIn(idNumber)]
  if (!birth || !gender) return false
  if (gender === '男') return retirementDay(birth, 'men') <= day
  if (retirementDay(birth, 'women') <= day) return true
  return retirementDay(birth, 'workingWomen') <= day && 'maybe'
}
