export { forgetOldUsage, usageRoutes } from './routes.ts'
