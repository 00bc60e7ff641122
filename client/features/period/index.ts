export { AccountingPeriodsPanel } from './accounting-periods-panel.tsx'
export { useInitializeYearPeriods, usePeriodStep } from './periods.ts'
