export { forgetPerson, workspacesThatInvited } from './forget-person.ts'
export { acceptInvitation, type OpenedInvitation, openInvitation } from './invitations.ts'
export { listWorkspaces } from './read.ts'
export { companyRoutes } from './routes.ts'
