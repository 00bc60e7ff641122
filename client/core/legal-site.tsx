import { useEffect } from 'react'
import { useLocation } from 'react-router'
import { currentWorkspaceId } from './company/current-id.ts'
import { hasNativeBridge } from './platform/bridges.ts'
import { desktopShellHost, legalOrigin } from './settings.ts'
import { urlOnSite } from './sites.ts'

/** Whether the client runs inside a shell, where no page may lead to another site. */
export const isEmbeddedShell = (
  hostname: string = location.hostname,
  isNative: boolean = hasNativeBridge(),
  userAgent: string = globalThis.navigator?.userAgent ?? '',
): boolean =>
  (desktopShellHost !== '' && hostname.toLowerCase() === desktopShellHost) ||
  /openharmony|arkweb/i.test(userAgent) ||
  isNative

/** Without a legal site of its own, the product shows legal affairs like any other page. */
export const hasLegalSite = (): boolean => legalOrigin !== '' && location.origin !== legalOrigin && !isEmbeddedShell()

export const legalSiteUrl = (path = '/legal', workspaceId?: string | null): string =>
  urlOnSite(legalOrigin, path.replace(/^\/legal(?=[/?#]|$)/, ''), workspaceId)

/** Hands the address over to the legal site, together with the company. */
export function LegalSiteRedirect() {
  const { pathname, search, hash } = useLocation()
  useEffect(() => {
    location.replace(legalSiteUrl(pathname + search + hash, currentWorkspaceId()))
  }, [pathname, search, hash])
  return <p className="flex min-h-dvh items-center justify-center text-muted-foreground">正在打开法律事务…</p>
}
