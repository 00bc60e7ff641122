const systemRoleNames: ReadonlyMap<string, string> = new Map([
  ['owner', '拥有者'],
  ['admin', '管理员'],
  ['member', '成员'],
  ['finance_specialist', '财务专员'],
  ['tax_specialist', '税务专员'],
  ['legal_specialist', '法务专员'],
  ['viewer', '查看者'],
  ['employee', '员工'],
])

/** How a role reads: under its own display name, else as the system names it, else by its code. */
export const roleLabel = (role: string, displayName?: string | null): string =>
  displayName || (systemRoleNames.get(role) ?? role)
