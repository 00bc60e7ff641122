import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { isWebsiteHost } from '#client/core/sites.ts'
import {
  type LandingSiteKey,
  landingEntryUrl,
  landingWorkspaceUrl,
  signInPath,
  workspaceSelectPath,
} from '../regions/entry-links.ts'

/** The website has no session of its own: the app leaves a cookie there for as long as somebody is signed in. */
const isKnownElsewhere = () => isWebsiteHost() && document.cookie.split('; ').includes('has_auth=1')

/** Where the page's calls lead: to work, or to an account first. On a regional site most visitors have one. */
export function useEntry(site: LandingSiteKey) {
  const isSignedIn = useAuth().user !== null || isKnownElsewhere()
  const entrance =
    site === 'main' ? landingEntryUrl(site, 'register') : location.origin + signInPath(workspaceSelectPath(site))
  return { isSignedIn, entryHref: isSignedIn ? landingWorkspaceUrl(site) : entrance }
}
