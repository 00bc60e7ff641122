import type { ConsolePermission } from '#domain/admin/people/roles.ts'
import { groupBy } from '#domain/groups.ts'

/** By what a code speaks of: all up to its first colon, in the order in which the service lists them. */
export const groupPermissionsByResource = (permissions: readonly ConsolePermission[]) => [
  ...groupBy(permissions, ({ code }) => code.split(':')[0] ?? code),
]
