export { annualLines, citAnnual } from './cit-annual.ts'
