export { departmentFor } from './department-for.ts'
export { partnerFor } from './partner-for.ts'
export { dimensionRoutes } from './routes.ts'
