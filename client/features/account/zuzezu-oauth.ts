/*
 * Starts the ZuZezu authorization and keeps its traces in session storage, which belongs to one
 * tab and outlives the trip to another site. `startZuZezuSignIn` writes a random state and the
 * target before it leaves; on return `checkPendingFlow` yields a target or a problem and removes
 * nothing. Callers end the flow with `forgetPendingFlow`, after they have read the target.
 */
import { showWarning } from '#client/core/errors/report.ts'
import { phoneBridge } from '#client/core/platform/bridges.ts'
import { zuzezuAuthorizeUrl, zuzezuClientId } from '#client/core/settings.ts'

const stateKey = 'zelm_zuzezu_oauth_state'
const redirectKey = 'zelm_zuzezu_oauth_redirect'
/**
 * Ten minutes in milliseconds. A flow exactly that old still passes, as the check asks for more.
 */
const lifetime = 600_000

interface ZuZezuOAuthState {
  state: string
  ts: number
}

/** Everywhere but in the phone shell, which can't come back from the platform. */
export const isZuZezuOAuthAvailable = (): boolean => phoneBridge() === undefined

const isZuZezuConfigured = zuzezuAuthorizeUrl !== '' && zuzezuClientId !== ''

export function startZuZezuSignIn(target: string): void {
  if (!isZuZezuConfigured) {
    showWarning('ZuZezu 登录未配置')
    return
  }
  const state = crypto.randomUUID()
  sessionStorage.setItem(stateKey, JSON.stringify({ state, ts: Date.now() } satisfies ZuZezuOAuthState))
  // A missing entry is read as '/'. One left by an earlier attempt has to go, or it would win over
  // this target.
  if (target === '/') sessionStorage.removeItem(redirectKey)
  else sessionStorage.setItem(redirectKey, target)
  const address = new URL(zuzezuAuthorizeUrl)
  const wanted = {
    response_type: 'code',
    client_id: zuzezuClientId,
    redirect_uri: `${location.origin}/auth/zuzezu/callback`,
    scope: 'openid',
    state,
  }
  for (const [name, value] of Object.entries(wanted)) address.searchParams.set(name, value)
  location.assign(address)
}

export type PendingFlow = { problem: string } | { target: string }

/** Whether this tab started the flow that has come back, and where it was to lead. A given state must be the same. */
export function checkPendingFlow(returned?: string | null): PendingFlow {
  const text = sessionStorage.getItem(stateKey)
  if (text === null) return { problem: '授权状态已过期，请重新登录' }
  const started = parse(text)
  if (!started) return { problem: '授权状态无效' }
  const isSame = returned === undefined || returned === null || returned === started.state
  if (!isSame || Date.now() - started.ts > lifetime) return { problem: '授权状态校验失败，请重新登录' }
  return { target: sessionStorage.getItem(redirectKey) ?? '/' }
}

export function forgetPendingFlow(): void {
  sessionStorage.removeItem(stateKey)
  sessionStorage.removeItem(redirectKey)
}

export const pendingTarget = (): string => sessionStorage.getItem(redirectKey) ?? '/'

function parse(text: string): ZuZezuOAuthState | undefined {
  try {
    const value = JSON.parse(text) as Partial<ZuZezuOAuthState> | null
    // JSON such as `null` or `5` parses without an error, hence `?.` and the type checks.
    // `{"state":"a"}` lacks `ts` and gives undefined.
    return typeof value?.state === 'string' && typeof value.ts === 'number' ? (value as ZuZezuOAuthState) : undefined
  } catch {
    return undefined
  }
}
