import { RegionalSites, SiteHosts, sitePolicyForHost } from '#client/core/sites.ts'
import { siteHomePath } from '#client/core/workspace/site-policy.ts'
import { siteUrl } from '#client/shell/site-links.ts'
import type { RegionalSiteKey } from '#domain/sites.ts'

export type LandingSiteKey = 'main' | RegionalSiteKey

const hostOf = (site: LandingSiteKey) => (site === 'main' ? SiteHosts.app : RegionalSites[site]).hostname

/** Where people of a site go on once they are signed in. */
export const siteEntryPath = (site: LandingSiteKey): string => siteHomePath(sitePolicyForHost(hostOf(site)))

export const workspaceSelectPath = (site: LandingSiteKey): string =>
  site === 'main' ? '/workspace/select' : `/workspace/select?source=${site}`

type Place = Pick<Location, 'hostname' | 'origin'>

/** People sign in to a regional site on its own host, and to all else in the app. */
const baseOf = (site: LandingSiteKey, at: Place) => (site === 'main' ? siteUrl('app', '', at) : at.origin)

export const signInPath = (redirect: string): string => `/auth?redirect=${encodeURIComponent(redirect)}`

export function landingEntryUrl(site: LandingSiteKey, kind: 'login' | 'register', at: Place = location): string {
  const path =
    kind === 'register'
      ? `/register?redirect=${encodeURIComponent(workspaceSelectPath(site))}`
      : signInPath(siteEntryPath(site))
  return baseOf(site, at) + path
}

export const landingWorkspaceUrl = (site: LandingSiteKey, at: Place = location): string =>
  baseOf(site, at) + siteEntryPath(site)
