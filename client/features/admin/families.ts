export const usersFamily = 'admin-users'
export const roleHoldersFamily = 'admin-role-users'
export const tenantsFamily = 'admin-tenants'
export const workspacesFamily = 'admin-workspaces'
export const verificationsFamily = 'admin-workspace-verifications'
export const monitoringFamily = 'admin-monitoring'
export const topTenantsFamily = 'admin-top-tenants'

/** Each of these tells of accounts and companies alike: who owns which, how many there are, who is an operator. */
export const accountsAndCompanies = [
  usersFamily,
  roleHoldersFamily,
  tenantsFamily,
  workspacesFamily,
  verificationsFamily,
  monitoringFamily,
  topTenantsFamily,
]
