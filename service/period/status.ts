import type { PeriodStatus } from '#domain/period/api.ts'
import type { accountingPeriods } from './tables.ts'

export type PeriodRow = typeof accountingPeriods.$inferSelect

/** A future period opens by itself when its first day has come. */
export const statusOn = ({ status, startDate }: PeriodRow, today: string): PeriodStatus =>
  status === 'future' && startDate <= today ? 'open' : status
