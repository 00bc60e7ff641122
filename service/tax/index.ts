export { taxRoutes } from './routes.ts'
export { type Sales, salesIn } from './sales.ts'
