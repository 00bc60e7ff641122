import type { JurisdictionCode } from '#domain/jurisdictions/index.ts'
import { siteRegistry } from '#domain/sites.ts'
import { apiBaseUrl, appHost, productDomain } from './settings.ts'

/** Names below `localhost` lead to this machine, where all sites share the scheme and port of the page. */
const isTrial = /(^|\.)localhost$/.test(productDomain)
const ownAddress = isTrial && {
  scheme: location.protocol === 'http:' ? ('http' as const) : ('https' as const),
  port: location.port,
}

const isServiceElsewhere = URL.canParse(apiBaseUrl) && apiBaseUrl !== globalThis.location?.origin

export const { SiteHosts, RegionalSites, SitePolicy, regionalSiteForHost, sitePolicyForHost } = siteRegistry({
  productDomain,
  appHost,
  apiHost: isServiceElsewhere ? new URL(apiBaseUrl).host : '',
  ...ownAddress,
})

const isOneOf = (hostname: string, sites: { hostname: string }[]): boolean =>
  hostname !== '' && sites.some((site) => site.hostname === hostname)

/** Its people read English, and have pages of their own for the way in and for their taxes. */
export const isUsSite = (hostname: string = location.hostname): boolean => regionalSiteForHost(hostname)?.key === 'us'

/** Where companies are registered that begin on the page's site. */
export const siteJurisdiction = (hostname: string = location.hostname): JurisdictionCode =>
  sitePolicyForHost(hostname)?.jurisdiction ?? 'CN'

/** The bare product domain and its www form serve the marketing website, where nobody works. */
export const isWebsiteHost = (hostname: string = location.hostname): boolean =>
  isOneOf(hostname, [SiteHosts.website, SiteHosts.www])

export const isMarketingLandingHost = (hostname: string): boolean =>
  isWebsiteHost(hostname) || isOneOf(hostname, Object.values(RegionalSites))

/** A page of another site, which opens there for the same company. */
export function urlOnSite(origin: string, path: string, workspaceId?: string | null): string {
  const url = new URL(origin + path)
  const id = workspaceId?.trim()
  if (id && !url.searchParams.has('workspaceId')) url.searchParams.set('workspaceId', id)
  return url.href
}
