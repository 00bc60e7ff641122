export { membershipRoutes, workspaceRoutes } from './routes.ts'
