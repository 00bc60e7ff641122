/*
 * Decides on each render whether the children, a spinner or a failure page shows, and whether the
 * user must go elsewhere. The flags are derived from the auth and workspace state, and waiting
 * rules out both redirects, so nobody is sent away on a state that hasn't settled. The redirect
 * itself runs in an effect, with the spinner covering the time until the address has changed.
 */
import { type ReactNode, useEffect, useEffectEvent } from 'react'
import { useLocation, useNavigate } from 'react-router'
import { ErrorState } from '#client/ui/error-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { useAuth } from '../auth/auth-provider.tsx'
import { retrySession } from '../auth/session.ts'
import { useGoToSignIn } from '../auth/sign-in-address.ts'
import { getTokens } from '../request/tokens.ts'
import { openOnes } from './choose.ts'
import { restoreWorkspaces } from './store.ts'
import { useWorkspace } from './workspace-provider.tsx'

const SELECT_PATH = '/workspace/select'

interface RequireAuthProps {
  children: ReactNode
  /**
   * When false, only the sign-in counts: a list that is loading, failed or without a chosen
   * company doesn't hold the children back.
   */
  requireWorkspace?: boolean
}

/** Shows its children only to a signed-in user who works in a company, if there is one to work in. */
export function RequireAuth({ children, requireWorkspace = true }: RequireAuthProps) {
  const { user, loading, isUnreachable, isInterrupted } = useAuth()
  const { currentWorkspace, workspaces, isLoading, loadError } = useWorkspace()
  const { pathname } = useLocation()
  const navigate = useNavigate()
  const goToSignIn = useGoToSignIn()

  const isWaiting = loading || isUnreachable || (requireWorkspace && user !== null && isLoading)
  // A user without an access token must sign in too, unless the session is merely interrupted;
  // then the page stays up with its unsaved work.
  const mustSignIn = !isWaiting && (!user || (!isInterrupted && !getTokens().access))
  // With no open company there is nothing to choose, so the children show. The path check keeps
  // the selection page from being sent to itself and hiding behind the spinner.
  const mustChoose =
    !isWaiting &&
    !mustSignIn &&
    requireWorkspace &&
    !currentWorkspace &&
    openOnes(workspaces).length > 0 &&
    pathname !== SELECT_PATH

  const leave = useEffectEvent(() => {
    if (mustSignIn) goToSignIn()
    else if (mustChoose) void navigate(SELECT_PATH, { replace: true })
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new path is a new reason to look
  useEffect(() => leave(), [pathname, mustSignIn, mustChoose])

  if (isUnreachable) return <Unreachable onRetry={retrySession} />
  if (isWaiting || mustSignIn || mustChoose) {
    return <LoadingIndicator size="large" tone="primary" className="min-h-dvh bg-background" />
  }
  if (requireWorkspace && loadError) return <Unreachable onRetry={() => void restoreWorkspaces(user?.id ?? null)} />
  return children
}

function Unreachable({ onRetry }: { onRetry: () => void }) {
  // The listener is added once, yet calls the `onRetry` of the latest render.
  const retry = useEffectEvent(onRetry)
  useEffect(() => {
    const tryAgain = () => retry()
    window.addEventListener('online', tryAgain)
    return () => window.removeEventListener('online', tryAgain)
  }, [])
  return (
    <main className="flex min-h-dvh items-center bg-background p-4">
      <ErrorState
        variant="page"
        title="暂时无法连接服务"
        message="你的登录状态和已打开的标签都已保留，请检查网络后重试。"
        onRetry={onRetry}
      />
    </main>
  )
}
