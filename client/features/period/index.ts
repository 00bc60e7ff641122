export { AccountingPeriodsPanel } from './accounting-periods-panel.tsx'
export { usePeriodClosing } from './closing.tsx'
export { PeriodStatusBadge } from './period-status.tsx'
export {
  forgetOwnSteps,
  isOwnTurn,
  periodFamilies,
  useAccountingPeriods,
  useBatchReopenPeriodsFrom,
  useCurrentOpenPeriod,
  useInitializeYearPeriods,
  usePeriodStep,
} from './periods.ts'
