import { isUsSite } from '#client/core/sites.ts'
import { lazyPage } from '#client/shell/lazy-page.ts'

/** For everybody: the end of a session leaves people here with what they typed. */
export const accountOpenPages = {
  '/auth': lazyPage(() => (isUsSite() ? import('./us/us-tax-auth-page.tsx') : import('./sign-in-page.tsx'))),
  '/register': lazyPage(() => (isUsSite() ? import('./us/us-tax-register-page.tsx') : import('./register-page.tsx'))),
  '/forgot-password': lazyPage(() => import('./forgot-password-page.tsx')),
  '/reset-password': lazyPage(() => import('./reset-password-page.tsx')),
  '/join': lazyPage(() => import('./join-page.tsx')),
  '/oauth/authorize': lazyPage(() => import('./tools/local-oauth-authorize-page.tsx')),
  '/auth/zuzezu/callback': lazyPage(() => import('./zuzezu-callback-page.tsx')),
}
