export * from './credit-code.ts'
export * from './extracted.ts'
export * from './us-filing.ts'
