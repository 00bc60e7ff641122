import { type Day, yearOf } from '#domain/dates.ts'

/** This year first. */
export const recentYears = (today: Day, count: number) =>
  Array.from({ length: count }, (_, back) => {
    const year = String(yearOf(today) - back)
    return { value: year, label: `${year}年` }
  })
