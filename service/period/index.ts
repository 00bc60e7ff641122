export { periodRoutes } from './routes.ts'
