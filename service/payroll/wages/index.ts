export { recalculateYear } from './recalculate-year.ts'
