export { incomeTaxRate } from './income-tax-rate.ts'
export { taxRoutes } from './routes.ts'
export { type Sales, salesIn } from './sales.ts'
