import { staffRoutes } from './staff/routes.ts'

export const payrollRoutes = [...staffRoutes]
