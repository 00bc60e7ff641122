import type { Served } from '../core/serve.ts'
import { deviceRoutes } from './devices.ts'
import { invitationLinkRoutes } from './invitation-links.ts'
import { personalSettingsRoutes } from './personal-settings.ts'
import { qrRoutes } from './qr-login.ts'
import { preferenceRoutes, profileRoutes, registrationRoutes, sessionRoutes } from './routes.ts'
import { lifetimeRoutes, passwordRoutes, secondFactorRoutes } from './security-routes.ts'
import { toolRoutes } from './tool-access.ts'
import { zuzezuRoutes } from './zuzezu.ts'

export { eraseAccount } from './erasure.ts'
export { qrSocket } from './qr-login.ts'
export { removeExpired } from './tidy.ts'

export const signInRoutes: Served[] = [
  ...sessionRoutes,
  ...registrationRoutes,
  ...passwordRoutes,
  ...secondFactorRoutes,
  ...qrRoutes,
  ...zuzezuRoutes,
  ...toolRoutes,
  ...invitationLinkRoutes,
]

export const personalRoutes: Served[] = [
  ...profileRoutes,
  ...preferenceRoutes,
  ...personalSettingsRoutes,
  ...deviceRoutes,
  ...lifetimeRoutes,
]
