export { effectiveConfiguration } from './configuration.ts'
export { askModel } from './model.ts'
export { aiRoutes } from './routes.ts'
