import { type Day, yearOf } from '../../dates.ts'

/** The year before can always be chosen: its return is prepared, amended or filed late in this one. */
export const taxYearsOn = (today: Day): number[] => [yearOf(today), yearOf(today) - 1]

/** Until the day on which last year's return is due, that is the year that people work on. */
export const proposedTaxYear = (today: Day): number => yearOf(today) - (today.slice(5) <= '04-15' ? 1 : 0)
