import { desktopBridge, phoneBridge } from '#client/core/platform/bridges.ts'
import { SiteHosts } from '#client/core/sites.ts'
import { currentSitePolicy } from '#client/core/workspace/site-policy.ts'
import type { SiteKey } from '#domain/sites.ts'

export type SiteName = keyof typeof SiteHosts

/** Where a site of the product lives. Without a domain of its own the product is one site, and this page is on it. */
export const siteOrigin = (name: SiteName): string => SiteHosts[name].origin || location.origin

const withSlash = (path: string) => (path === '' || path === '/' ? '' : path.startsWith('/') ? path : `/${path}`)

export function siteUrl(name: SiteName, path = '', at: Pick<Location, 'hostname' | 'origin'> = location): string {
  const isLocal = at.hostname === 'localhost' || at.hostname === '127.0.0.1'
  return (name === 'app' && isLocal ? at.origin : siteOrigin(name)) + withSlash(path)
}

const DocsPagePaths = {
  home: '/',
  quickstart: '/quickstart/index.html',
  faq: '/reference/faq.html',
  guides: '/guides/index.html',
  privacy: '/legal/privacy.html',
  terms: '/legal/terms.html',
  dataSecurity: '/legal/data-security.html',
  algorithmDisclosure: '/legal/algorithm-disclosure.html',
  privacyControls: '/legal/privacy-controls.html',
} as const

/** A page of the help centre, which learns from which regional site its reader comes. */
export function docsUrl(path = '/', site: SiteKey | undefined = currentSitePolicy()?.key): string {
  const marker = site && site !== 'main' && site !== 'law' ? `?site=${site}` : ''
  // Where the help centre has no host of its own, the bare address is the app's.
  const home = SiteHosts.docs.origin ? '' : DocsPagePaths.guides
  return siteOrigin('docs') + (withSlash(path) || home) + marker
}

export const docsPageUrl = (name: keyof typeof DocsPagePaths) => docsUrl(DocsPagePaths[name])

const DocsHashAliases: Readonly<Record<string, keyof typeof DocsPagePaths>> = {
  quickstart: 'quickstart',
  faq: 'faq',
  guides: 'guides',
  privacy: 'privacy',
  terms: 'terms',
  'data-security': 'dataSecurity',
  'algorithm-disclosure': 'algorithmDisclosure',
  'privacy-controls': 'privacyControls',
}

export const docsUrlForHash = (fragment: string) => docsPageUrl(DocsHashAliases[fragment.replace(/^#/, '')] ?? 'home')

export const isExternalHref = (target: string) => /^(https?:\/\/|mailto:)/.test(target)

export const isDesktopShell = () => desktopBridge() !== undefined
export const isNativeShellPlatform = () =>
  phoneBridge() !== undefined || /OpenHarmony|ArkWeb/i.test(navigator.userAgent)

/** The one road out of the app. */
export function openExternalUrl(url: string) {
  const desktop = desktopBridge()
  if (desktop) {
    desktop
      .invoke('open_external_url', { url })
      .catch((error: unknown) => console.warn('[docs-url] failed to open external url in the system browser', error))
  } else if (isNativeShellPlatform()) location.assign(url)
  else window.open(url, '_blank', 'noopener,noreferrer')
}

/** For a page that only leads on: in a browser the way back must not end on it again. */
export function openUrlInPlace(url: string) {
  if (isDesktopShell() || isNativeShellPlatform()) openExternalUrl(url)
  else location.replace(url)
}

/** On an iPhone the app accompanies an account that was opened elsewhere. */
export function clientCapabilities() {
  const companionMode = phoneBridge()?.platform === 'ios'
  return { companionMode, canRegisterAccount: !companionMode, canCreateOrganization: !companionMode }
}
