export { preferenceRoutes, profileRoutes, registrationRoutes, sessionRoutes } from './routes.ts'
