/*
 * Handles the return from ZuZezu's authorization and sends the person on, once per mount. The
 * address picks the branch, in this order: the outcome of a binding, tokens in the fragment, a
 * token for a second factor, an error, and last a code to exchange. Codes and access tokens are
 * checked against the flow kept in session storage. Success ends in `finish`, a refusal in a
 * warning and the sign-in page. A second step waits in component state, since the address has been
 * emptied by then.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useNavigate } from 'react-router'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { completeSignIn } from '#client/core/auth/session.ts'
import { reportError, showWarning } from '#client/core/errors/report.ts'
import { call } from '#client/core/request/call.ts'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { toast } from '#client/ui/toaster.tsx'
import { zuzezuApi } from '#domain/account/api.ts'
import { acceptPendingInvite } from './accept-pending-invite.ts'
import { EntryLayout } from './entry-layout.tsx'
import { SecondFactorForm } from './second-factor-form.tsx'
import { goToSignInTarget, signInRoads } from './sign-in-target.ts'
import { checkPendingFlow, forgetPendingFlow, pendingTarget } from './zuzezu-oauth.ts'

/** Neither codes nor tokens may stay in the address or the history. */
const cleanAddress = (keepSearch = false) =>
  history.replaceState(history.state, '', location.pathname + (keepSearch ? location.search : ''))

interface SecondStep {
  token: string
  target: string
}

export default function ZUZezuCallback() {
  const { refreshUser } = useAuth()
  const navigate = useNavigate()
  // Strict Mode runs effects twice in development. A second run would find the address already
  // emptied and refuse a sign-in that is under way.
  const isHandled = useRef(false)
  const [secondStep, setSecondStep] = useState<SecondStep>()

  const backToSignIn = () => void navigate('/auth', { replace: true })
  // After a second factor the flow may still be stored, so it is dropped here too; removing it
  // twice does no harm. The invite is awaited before the page is left.
  const finish = async (target: string) => {
    forgetPendingFlow()
    await acceptPendingInvite()
    goToSignInTarget(target, signInRoads(navigate))
  }

  const exchange = async (query: URLSearchParams) => {
    const [code, state] = [query.get('code'), query.get('state')]
    if (!code || !state) return refuse('缺少授权信息')
    const flow = checkPendingFlow(state)
    if ('problem' in flow) return refuse(flow.problem)
    // Dropped before the request, so a code is tried once. The target was read into `flow`
    // beforehand, as it goes with the rest.
    forgetPendingFlow()
    cleanAddress()
    const answer = await call(zuzezuApi.exchange, { body: { code, state } })
    if ('mfa_required' in answer) return setSecondStep({ token: answer.mfa_token, target: flow.target })
    await completeSignIn(answer)
    await finish(flow.target)
  }
  const refuse = (problem: string) => {
    showWarning(problem)
    backToSignIn()
  }

  const takeTokens = async (accessToken: string, refreshToken: string, state: string | null) => {
    const flow = checkPendingFlow(state)
    // Comes before the check, so that refused tokens leave the address too. Only the fragment
    // goes; the query stays.
    cleanAddress(true)
    if ('problem' in flow) return refuse(flow.problem)
    forgetPendingFlow()
    await completeSignIn({ accessToken, refreshToken })
    await finish(flow.target)
  }

  const handleReturn = useEffectEvent(async () => {
    const query = new URLSearchParams(location.search)
    const fragment = new URLSearchParams(location.hash.slice(1))
    const binding = query.get('bind')
    // Compared with null, so that even an empty `bind` counts as a failed binding and never
    // reaches the sign-in branches.
    if (binding !== null) {
      if (binding === 'success') toast('ZuZezu 绑定成功', { variant: 'success' })
      else toast(query.get('message') ?? 'ZuZezu 绑定失败', { variant: 'error' })
      forgetPendingFlow()
      void refreshUser()
      return void navigate('/settings/account/profile', { replace: true })
    }
    const [access, refresh] = [fragment.get('access_token'), fragment.get('refresh_token')]
    if (access && refresh) return takeTokens(access, refresh, query.get('state'))
    const token = query.get('mfa_token')
    if (query.get('mfa_required') === '1' && token) {
      const target = pendingTarget()
      cleanAddress()
      return setSecondStep({ token, target })
    }
    if (query.has('error')) {
      toast(query.get('error_description') ?? 'ZuZezu 授权失败', { variant: 'error' })
      forgetPendingFlow()
      return backToSignIn()
    }
    return exchange(query)
  })

  useEffect(() => {
    if (isHandled.current) return
    isHandled.current = true
    // An async function turns whatever it throws into a rejection, so this one handler covers each
    // branch that `handleReturn` returns or awaits.
    handleReturn().catch((error: unknown) => {
      reportError(error, { action: 'ZuZezu 登录' })
      void navigate('/auth', { replace: true })
    })
  }, [navigate])

  if (!secondStep) return <LoadingIndicator size="large" tone="primary" className="min-h-dvh" />
  return (
    <EntryLayout title="两步验证" subtitle="请输入验证器 App 中的 6 位动态码，或备用恢复码" target={secondStep.target}>
      <SecondFactorForm token={secondStep.token} onVerified={() => finish(secondStep.target)} />
    </EntryLayout>
  )
}
