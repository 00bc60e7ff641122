import { regionalSiteForHost } from '#client/core/sites.ts'
import { lazyPage } from '#client/shell/lazy-page.ts'

/** For everybody. The build knows the module of a page by its address, to have its scripts fetched early. */
export const siteOpenPages = {
  '/landing': lazyPage(() =>
    regionalSiteForHost(location.hostname) ? import('./regional-landing-page.tsx') : import('./landing-page.tsx'),
  ),
  '/download': lazyPage(() => import('./download-page.tsx')),
  '/small-business-accounting': lazyPage(() => import('./small-business-accounting-page.tsx')),
  '/terms': lazyPage(() => import('./terms-page.tsx')),
  '/privacy': lazyPage(() => import('./privacy-page.tsx')),
  '/algorithm-disclosure': lazyPage(() => import('./algorithm-disclosure-page.tsx')),
}
