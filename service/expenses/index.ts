export { expenseClaims } from './claims-module.ts'
