export { AccountingPeriodsPanel } from './accounting-periods-panel.tsx'
export { PeriodStatusBadge } from './period-status.tsx'
export { useInitializeYearPeriods, usePeriodStep } from './periods.ts'
