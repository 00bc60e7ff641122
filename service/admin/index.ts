import { adminAccessApi } from '#domain/admin/api.ts'
import { type Served, serve } from '../core/http/serve.ts'
import { adminWorkspaceRoutes, tenantRoutes } from './companies/companies.ts'
import { verificationQueueRoutes } from './companies/verifications.ts'
import { consoleRoleRoutes } from './people/roles.ts'
import { platformUserRoutes } from './people/users.ts'
import { mailCentreRoutes } from './platform/mail-centre.ts'
import { monitoringRoutes } from './platform/monitoring.ts'
import { systemSettingRoutes } from './platform/settings.ts'

export { makeSuperAdmin } from './people/super-admins.ts'

const accessRoutes = serve(adminAccessApi, {
  own: ({ operator }) => ({ is_super_admin: operator.isSuper, permissions: [...operator.codes] }),
})

export const adminRoutes: Served[] = [
  ...accessRoutes,
  ...platformUserRoutes,
  ...consoleRoleRoutes,
  ...tenantRoutes,
  ...adminWorkspaceRoutes,
  ...verificationQueueRoutes,
  ...systemSettingRoutes,
  ...monitoringRoutes,
  ...mailCentreRoutes,
]
