import { blockerEntryFor } from '#domain/blockers.ts'
import { failureFrom } from '#domain/failures.ts'

export interface BlockerRequest {
  code: string
  message: string
  /** The failed act as its screen names it: "计算增值税". */
  action?: string
  retry?: () => unknown
  /** What else the service has answered. */
  data?: Record<string, unknown>
}

type Handler = (request: BlockerRequest) => void

let handler: Handler | undefined

export function registerBlockerFixHandler(next: Handler): () => void {
  handler = next
  return () => {
    if (handler === next) handler = undefined
  }
}

/** True when the mounted dialog takes the error, which then needs no toast. */
export function routeToBlockerFix(error: unknown, options: Pick<BlockerRequest, 'action' | 'retry'> = {}): boolean {
  const { code, message } = failureFrom(error)
  const entry = code ? blockerEntryFor(code) : null
  const { data } = Object(error) as { data?: BlockerRequest['data'] }
  if (!handler || !code || !entry || message.trim() === '' || (entry.kind === 'account' && !data?.question))
    return false
  handler({ code, message, ...options, data })
  return true
}
