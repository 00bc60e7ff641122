import { useCallback } from 'react'
import { useNavigate } from 'react-router'
import { toast } from '#client/ui/toaster.tsx'
import { isAuthPagePath } from '../page-paths.ts'
import { legalOrigin } from '../settings.ts'
import { siteText } from '../site-text.ts'
import { SiteHosts } from '../sites.ts'
import { takeExpiry } from './session.ts'

type Place = Pick<Location, 'pathname' | 'search' | 'hash'>

/** The sign-in page, which leads back to the given place in full: a link to one voucher must open that voucher. */
function signInAddress(place: Place, reason?: string): string {
  const search = new URLSearchParams()
  if (reason) search.set('reason', reason)
  if (!isAuthPagePath(place)) search.set('redirect', place.pathname + place.search + place.hash)
  return search.size > 0 ? `/auth?${search}` : '/auth'
}

/** The legal site has no sign-in page of its own; the application's leads back to it. */
function signInElsewhere(reason?: string): string {
  const search = new URLSearchParams({ redirect: location.href, ...(reason && { reason }) })
  return `${SiteHosts.app.origin}/auth?${search}`
}

/** The one way to the sign-in page. Tells the user, once, when it was the session that ended. */
export function useGoToSignIn(): () => void {
  const navigate = useNavigate()
  return useCallback(() => {
    const reason = takeExpiry() ? 'session-expired' : undefined
    const text = siteText('登录状态已失效，请重新登录', 'Your session has ended. Please sign in again.')
    if (reason) toast(text, { variant: 'error', duration: 3500 })
    if (legalOrigin && location.origin === legalOrigin) location.assign(signInElsewhere(reason))
    else void navigate(signInAddress(location, reason), { replace: true })
  }, [navigate])
}
