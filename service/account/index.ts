/*
 * Gathers the routes of the account modules into two lists, and passes on the functions that other
 * areas need, such as closing an account or signing somebody out. Those areas can then import from
 * here without knowing the single modules.
 */
import type { Served } from '../core/http/serve.ts'
import { deviceRoutes } from './devices.ts'
import { invitationLinkRoutes } from './invitation-links.ts'
import { passwordRoutes } from './passwords.ts'
import { personalSettingsRoutes } from './personal-settings.ts'
import { preferenceRoutes } from './preferences.ts'
import { profileRoutes } from './profile.ts'
import { qrRoutes } from './qr-login.ts'
import { registrationRoutes } from './registration.ts'
import { secondFactorRoutes } from './second-factor-routes.ts'
import { securityLogRoutes } from './security-log.ts'
import { sessionRoutes } from './session.ts'
import { lifetimeRoutes } from './sign-in-lifetime.ts'
import { toolRoutes } from './tool-access.ts'
import { zuzezuRoutes } from './zuzezu.ts'

export { addressForgotten, eraseAccount } from './erasure.ts'
export { qrSocket } from './qr-login.ts'
export { endProtection } from './second-factor.ts'
export { setPassword, signOut } from './sign-in.ts'
export { removeExpired } from './tidy.ts'

/**
 * Importing a new module above serves nothing yet; its routes must also be spread into one of
 * these lists.
 */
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

/**
 * `deviceRoutes` stands here since its handlers work on the sessions of the signed-in user.
 */
export const personalRoutes: Served[] = [
  ...profileRoutes,
  ...preferenceRoutes,
  ...personalSettingsRoutes,
  ...deviceRoutes,
  ...securityLogRoutes,
  ...lifetimeRoutes,
]
