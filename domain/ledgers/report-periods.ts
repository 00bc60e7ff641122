import type { Day } from '../dates.ts'
import type { AccountingPeriod, PeriodStatus } from '../period/api.ts'
import { seenPeriods } from '../period/periods.ts'

/** Who files by the quarter has no use for statements of a month. */
export const visibleReportPeriods = (
  periods: readonly AccountingPeriod[],
  taxpayerType: string | null | undefined,
): readonly AccountingPeriod[] => seenPeriods(periods, taxpayerType)

const latest = (periods: readonly AccountingPeriod[]): AccountingPeriod | undefined =>
  periods.reduce<AccountingPeriod | undefined>(
    (last, period) => (last && last.start_date >= period.start_date ? last : period),
    undefined,
  )

/** The present quarter, or what comes nearest to it. */
export function defaultReportPeriod(periods: readonly AccountingPeriod[], today: Day): AccountingPeriod | undefined {
  const begun = periods.filter(({ start_date }) => start_date <= today)
  return latest(begun.filter(({ period_type }) => period_type === 'quarter')) ?? latest(begun)
}

/** A year of quarters up to the present one, to be compared. */
export const latestQuarters = (periods: readonly AccountingPeriod[], today: Day): readonly AccountingPeriod[] =>
  periods
    .filter(({ period_type, start_date }) => period_type === 'quarter' && start_date <= today)
    .sort((one, other) => one.start_date.localeCompare(other.start_date))
    .slice(-4)

/** A period that has begun since its status was set is open. */
export const reportPeriodStatus = ({ status, start_date }: AccountingPeriod, today: Day): PeriodStatus =>
  status === 'future' && start_date <= today ? 'open' : status
