import type { Whose } from '../fair-turns.ts'
import { refuse } from '../refusal.ts'
import type { Http } from './serve.ts'

interface Asking {
  http: Http
  user: { id: string }
  member?: { workspaceId: string }
}

/** Whose work a request is, which nobody waits for any more once its caller has gone. */
export function whoseOf({ http, user, member }: Asking): Whose {
  const gone = new AbortController()
  const leave = () => gone.abort(refuse(409, 'CALLER_GONE', '请求已取消，如仍需要请重新提交'))
  const { signal } = http.req.raw
  signal.addEventListener('abort', leave, { once: true })
  if (signal.aborted) leave()
  return { userId: user.id, workspaceId: member?.workspaceId, signal: gone.signal }
}
