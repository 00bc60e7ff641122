import { useEffect, useEffectEvent, useRef } from 'react'
import { useNavigate } from 'react-router'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { apiUrl } from '#client/core/settings.ts'
import { sessionApi } from '#domain/account/api.ts'
import { confirmSignInTarget, goToSignInTarget, signInRoads } from './sign-in-target.ts'

/** Other sites of ours know the session by the browser's cookie alone. */
async function hasSharedSession(): Promise<boolean> {
  const response = await fetch(apiUrl(sessionApi.shared.path), { credentials: 'include', cache: 'no-store' })
  return response.ok
}

/** Takes people who are signed in on to their target, unless this page is just completing a sign-in of its own. */
export function useSignedInWatcher(target: string) {
  const { user, loading, signOut } = useAuth()
  const navigate = useNavigate()
  const isCompleting = useRef(false)
  const run = useRef(0)

  const leave = useEffectEvent(async () => {
    if (isCompleting.current) return
    run.current += 1
    const present = run.current
    const confirmed = await confirmSignInTarget(target, hasSharedSession)
    if (run.current !== present || isCompleting.current) return
    if (confirmed) goToSignInTarget(target, signInRoads(navigate))
    else await signOut()
  })
  const userId = user?.id
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new target is a new reason to leave
  useEffect(() => {
    if (!loading && userId) void leave()
    return () => {
      run.current += 1
    }
  }, [loading, userId, target])
  return isCompleting
}
