/*
 * Ties workspaces to the site they are opened on: the host gives a policy, whose jurisdiction
 * tells which workspaces fit and whose key gives the first page.
 */
import type { SitePolicy } from '#domain/sites.ts'
import type { Workspace } from '#domain/workspaces/api.ts'
import { sitePolicyForHost } from '../sites.ts'

export const currentSitePolicy = (host: string = location.hostname): SitePolicy | null => sitePolicyForHost(host)

/**
 * Without a jurisdiction in the policy every workspace fits; with one, a workspace lacking a
 * profile doesn't.
 */
export const workspaceMatchesSite = (workspace: Workspace, policy: SitePolicy | null | undefined): boolean =>
  !policy?.jurisdiction || workspace.jurisdiction_profile?.jurisdiction === policy.jurisdiction

const homePaths: Partial<Record<string, string>> = {
  us: '/us-tax/intake',
  hk: '/hk-profits-tax-workpapers',
  mo: '/mo-complementary-tax-workpapers',
}

/** The page to open after a workspace has been chosen. */
export const siteHomePath = (policy?: SitePolicy | null): string => homePaths[policy?.key ?? ''] ?? '/dashboard'
