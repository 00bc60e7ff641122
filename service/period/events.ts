import type { Day } from '#domain/dates.ts'
import { happening } from '../core/events.ts'

export interface ClosingPeriod {
  startDate: Day
  endDate: Day
}

/** Whoever still has something to do in the period refuses; the period is locked by then. */
export const periodCloses = happening<ClosingPeriod>()
