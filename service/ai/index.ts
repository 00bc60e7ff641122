import './learning-cases.ts'

export { effectiveConfiguration } from './configuration.ts'
export { askModel } from './model.ts'
export { aiRoutes } from './routes.ts'
