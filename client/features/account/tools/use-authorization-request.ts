/*
 * Reads what a tool asks for and sends the user's decision on it. The query string, taken once
 * when the hook first runs, feeds both the read and the decision, and the chosen workspace is
 * added to each. Choosing a workspace triggers a new read, and until it arrives the earlier
 * request stays available but isn't marked as current. An approval or denial ends by leaving the
 * page for the address in the answer.
 */
import { useCallback, useEffect, useState } from 'react'
import { getTokens } from '#client/core/request/tokens.ts'
import { apiUrl } from '#client/core/settings.ts'
import { type AuthorizationRequest, toolAccessApi } from '#domain/account/tool-access.ts'
import { ownWords } from '#domain/failures.ts'

/**
 * Refusals may carry their text under different names, so each is optional and the caller tries
 * them in turn.
 */
interface Refused {
  error?: string
  error_description?: string
  message?: string
}

/** Apart from the client's other requests: nothing is renewed or repeated on the way to handing out access. */
async function ask<Answer>(path: string, fallback: string, init: RequestInit = {}): Promise<Answer> {
  const { access } = getTokens()
  if (!access) throw new Error('登录状态已失效，请重新登录')
  // The token is spread in last, so a caller's headers can't replace it. Spreading works for plain
  // header objects, not for a Headers instance, which would come out empty.
  const headers = { ...init.headers, authorization: `Bearer ${access}` }
  const response = await fetch(apiUrl(path), { ...init, headers })
  // The body is parsed before the status is checked because a refusal explains itself there. A
  // body that isn't JSON rejects here.
  const answer = (await response.json()) as Answer & Refused
  // An empty text counts as none, so the next candidate or the fallback is used.
  if (!response.ok) throw new Error(answer.error_description || answer.error || answer.message || fallback)
  return answer
}

/** Only these may be left for: a script in the address would run with the user's session. */
const isSafeReturn = (address: string): boolean =>
  URL.canParse(address) && !['javascript:', 'data:', 'vbscript:', 'blob:'].includes(new URL(address).protocol)

export function useAuthorizationRequest(isSignedIn: boolean) {
  // What the tool has asked for stands in the address as it was opened.
  const [search] = useState(() => location.search)
  const [workspaceId, setWorkspaceId] = useState<string>()
  // Keeps the request together with the workspace it was read for, so that the two can't get out
  // of step.
  const [read, setRead] = useState<{ request: AuthorizationRequest; for: string | undefined }>()
  const [error, setError] = useState<string>()
  const [isSubmitting, setSubmitting] = useState(false)

  useEffect(() => {
    if (!isSignedIn) return
    const controller = new AbortController()
    const { signal } = controller
    const query = new URLSearchParams(search)
    if (workspaceId) query.set('workspace_id', workspaceId)
    ask<AuthorizationRequest>(`${toolAccessApi.read.path}?${query}`, '无法读取授权请求', { signal }).then(
      (request) => {
        // A newer choice or an unmount aborts this read, and its late answer must not overwrite
        // the newer state.
        if (signal.aborted) return
        // Without a choice, an answer naming workspace w1 is filed under w1, and the next line
        // selects w1, so both match. If the user then picks w2, isCurrent is false until the read
        // for w2 is in.
        setRead({ request, for: workspaceId ?? request.workspace_id ?? undefined })
        if (request.workspace_id) setWorkspaceId(request.workspace_id)
      },
      (failure: unknown) => signal.aborted || setError(ownWords(failure, '无法读取授权请求')),
    )
    return () => controller.abort()
  }, [isSignedIn, search, workspaceId])

  const decide = useCallback(
    async (decision: 'approve' | 'deny') => {
      setSubmitting(true)
      try {
        // The decision comes after the address parameters, so a parameter of the same name can't
        // override what the user clicked.
        const body = { ...Object.fromEntries(new URLSearchParams(search)), decision }
        const { redirect_uri: address } = await ask<{ redirect_uri?: string }>(toolAccessApi.decide.path, '授权失败', {
          method: 'POST',
          headers: { 'content-type': 'application/json', accept: 'application/json' },
          body: JSON.stringify(workspaceId ? { ...body, workspace_id: workspaceId } : body),
        })
        if (!address) throw new Error('授权响应缺少回调地址')
        if (!isSafeReturn(address)) throw new Error('授权响应的回调地址无效')
        // isSubmitting stays true from here on, so the decision can't be sent twice while the
        // browser is leaving. Only a failure releases it.
        location.assign(address)
      } catch (failure) {
        setError(ownWords(failure, '授权失败'))
        setSubmitting(false)
      }
    },
    [search, workspaceId],
  )

  return {
    request: read?.request,
    /** The scopes on the screen are those of the chosen workspace. */
    isCurrent: read !== undefined && read.for === workspaceId,
    error,
    workspaceId,
    chooseWorkspace: setWorkspaceId,
    isSubmitting,
    decide,
  }
}
