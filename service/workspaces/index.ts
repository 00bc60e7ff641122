export { listWorkspaces } from './read.ts'
export { membershipRoutes, workspaceRoutes } from './routes.ts'
