import type { NavigateFunction } from 'react-router'
import { externalSignInHosts } from '#client/core/settings.ts'
import { currentSitePolicy, siteHomePath } from '#client/core/workspace/site-policy.ts'

export interface SignInTarget {
  kind: 'internal' | 'external'
  url: string
}

/**
 * Where a person wanted to go before signing in: inside the app, or on a site of ours that is named in the settings.
 * Whoever wanted nothing else, or nothing allowed, goes to the first page of the site.
 */
export function resolveSignInTarget(target: string): SignInTarget {
  const home: SignInTarget = { kind: 'internal', url: siteHomePath(currentSitePolicy()) }
  // Whoever has just signed in would wait at the form for ever.
  if (/^\/(auth|register)\/?([?#]|$)/.test(target)) return home
  // Browsers skip tabs and line ends, so that one between two slashes leads to another host.
  if (/^\/(?![/\\])[^\t\r\n]*$/.test(target)) return target === '/' ? home : { kind: 'internal', url: target }
  if (!URL.canParse(target)) return home
  const { protocol, port, username, password, hostname, href } = new URL(target)
  const isOurs = protocol === 'https:' && !port && !username && !password && externalSignInHosts.includes(hostname)
  return isOurs ? { kind: 'external', url: href } : home
}

/** Null when the other site wouldn't find the session either. */
export async function confirmSignInTarget(
  target: string,
  hasSession: () => Promise<boolean>,
): Promise<SignInTarget | null> {
  const resolved = resolveSignInTarget(target)
  if (resolved.kind === 'internal') return resolved
  return (await hasSession().catch(() => false)) ? resolved : null
}

export interface SignInRoads {
  assign: (url: string) => void
  navigate: (path: string, options: { replace: boolean }) => void
}

export function goToSignInTarget(target: string, { assign, navigate }: SignInRoads): void {
  const { kind, url } = resolveSignInTarget(target)
  if (kind === 'external') assign(url)
  else navigate(url, { replace: true })
}

export const signInRoads = (navigate: NavigateFunction): SignInRoads => ({
  assign: (url) => location.assign(url),
  navigate: (path, options) => void navigate(path, options),
})

/** Carries the target along to another page for visitors. */
export const withTarget = (path: string, target: string): string =>
  target === '/' ? path : `${path}?redirect=${encodeURIComponent(target)}`
