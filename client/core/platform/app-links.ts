import { apiBaseUrl } from '../settings.ts'
import { SiteHosts } from '../sites.ts'
import { phoneBridge } from './bridges.ts'

/** Where the product is a single host, its links carry the name under which the service is reached. */
const appLinkHost = (): string => SiteHosts.app.hostname || new URL(apiBaseUrl).host

function pathOf({ protocol, host, pathname }: URL): string | null {
  if (protocol === 'https:' && host === appLinkHost()) return pathname
  if (protocol === phoneBridge()?.pageScheme) return `/${host}${pathname === '/' ? '' : pathname}`
  return protocol === 'zelm:' && host === 'join' ? '/join' : null
}

/** The page of the client that a link from outside means; none for links that aren't ours. */
export function parseAppLink(link: string): string | null {
  if (!URL.canParse(link)) return null
  const url = new URL(link)
  const path = pathOf(url)
  // Invitations that were sent long ago lead to an older address.
  return path && path.replace(/^\/join-workspace(?=\/|$)/, '/join') + url.search + url.hash
}

/** Hands on every link that opens the phone app, the one that started it included, until the returned function is called. */
export function followAppLinks(open: (path: string) => void): () => void {
  const links = phoneBridge()?.links
  if (!links) return () => undefined
  let isOver = false
  const follow = (link: string | null) => {
    const path = link && !isOver ? parseAppLink(link) : null
    if (path && path !== location.pathname + location.search + location.hash) open(path)
  }
  const stop = links.onOpen(follow)
  links.launchUrl().then(follow, () => undefined)
  return () => {
    isOver = true
    stop()
  }
}
