export { deductionsInForce } from './in-force.ts'
