export { AccountingPeriodsPanel } from './accounting-periods-panel.tsx'
export { PeriodStatusBadge } from './period-status.tsx'
export { useBatchReopenPeriodsFrom, useInitializeYearPeriods, usePeriodStep } from './periods.ts'
