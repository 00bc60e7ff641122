import { adminAccessApi } from '#domain/admin/api.ts'
import { type Served, serve } from '../core/http/serve.ts'
import { consoleRoleRoutes } from './people/roles.ts'
import { platformUserRoutes } from './people/users.ts'

export { makeSuperAdmin } from './people/super-admins.ts'

const accessRoutes = serve(adminAccessApi, {
  own: ({ operator }) => ({ is_super_admin: operator.isSuper, permissions: [...operator.codes] }),
})

export const adminRoutes: Served[] = [...accessRoutes, ...platformUserRoutes, ...consoleRoleRoutes]
