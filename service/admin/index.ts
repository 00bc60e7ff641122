/*
 * Gathers the console's routes into one list and passes on the function that makes
 * super-administrators. The one route served here itself tells operators their own rights; the
 * others come ready-made from the modules of their subjects.
 */
import { adminAccessApi } from '#domain/admin/api.ts'
import { type Served, serve } from '../core/http/serve.ts'
import { adminWorkspaceRoutes, tenantRoutes } from './companies/companies.ts'
import { verificationQueueRoutes } from './companies/verifications.ts'
import { platformAnnouncementRoutes } from './content/announcements.ts'
import { docArticleRoutes } from './content/doc-articles.ts'
import { helpContentRoutes } from './content/help-content.ts'
import { helpFeedbackRoutes } from './content/help-feedback.ts'
import { landingPageRoutes } from './content/landing-page.ts'
import { consoleRoleRoutes } from './people/roles.ts'
import { platformUserRoutes } from './people/users.ts'
import { mailCentreRoutes } from './platform/mail-centre.ts'
import { monitoringRoutes } from './platform/monitoring.ts'
import { systemSettingRoutes } from './platform/settings.ts'

export { makeSuperAdmin } from './people/super-admins.ts'

const accessRoutes = serve(adminAccessApi, {
  // Spread into an array, so that the codes go out as a JSON list whatever iterable holds them.
  own: ({ operator }) => ({ is_super_admin: operator.isSuper, permissions: [...operator.codes] }),
})

export const adminRoutes: Served[] = [
  ...accessRoutes,
  ...platformUserRoutes,
  ...consoleRoleRoutes,
  ...helpContentRoutes,
  ...helpFeedbackRoutes,
  ...docArticleRoutes,
  ...platformAnnouncementRoutes,
  ...landingPageRoutes,
  ...tenantRoutes,
  ...adminWorkspaceRoutes,
  ...verificationQueueRoutes,
  ...systemSettingRoutes,
  ...monitoringRoutes,
  ...mailCentreRoutes,
]
