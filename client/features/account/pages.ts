import { isUsSite } from '#client/core/sites.ts'
import { lazyPage, phoneScreen } from '#client/shell/lazy-page.ts'
import type { Screens } from '#client/shell/pages.ts'
import type { accountPages } from '#domain/account/pages.ts'

const accountSettings = lazyPage(
  () => import('./settings/account-settings-page.tsx'),
  phoneScreen(() => import('./phone/mobile-account-settings.tsx'), {
    isComplete: (pathname) => /\/(profile|notifications|data-privacy)$/.test(pathname),
  }),
)

export const accountScreens = {
  '/settings': lazyPage(
    () => import('./settings/settings-hub-page.tsx'),
    phoneScreen(() => import('./phone/mobile-settings.tsx'), {
      understands: ['tab=appearance', 'tab=members'],
      isMenu: true,
    }),
  ),
  '/settings/account': accountSettings,
  '/settings/account/:tab': accountSettings,
} satisfies Screens<typeof accountPages>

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
