export { deductionsInForce } from './in-force.ts'
export { deductedFor } from './pension.ts'
