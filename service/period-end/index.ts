export { periodEndRoutes } from './routes.ts'
