export { AccountingPeriodsPanel } from './accounting-periods-panel.tsx'
export { usePeriodClosing } from './closing.tsx'
export { PeriodHistory } from './period-history.tsx'
export {
  forgetOwnSteps,
  isOwnTurn,
  periodFamilies,
  useAccountingPeriods,
  useCurrentOpenPeriod,
  useInitializeYearPeriods,
  usePeriodStep,
} from './periods.ts'
