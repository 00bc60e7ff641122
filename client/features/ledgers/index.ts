export { ShortAccountTypeLabels } from './account-types.ts'
export type { FinancePeek } from './peek.ts'
export { usePeeks } from './peeks.tsx'
