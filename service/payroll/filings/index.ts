export { type IncomeLine, type Pay, staffPayLines } from './income-lines.ts'
export { type Income, postIncome } from './post-income.ts'
export { incomeTakenBack } from './reversals.ts'
