import { blockerEntryFor } from '#domain/blockers.ts'
import { failureFrom } from '#domain/failures.ts'

export interface BlockerRequest {
  code: string
  message: string
  /** The failed act as its screen names it: "计算增值税". */
  action?: string
  retry?: () => unknown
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
  if (!handler || !code || !blockerEntryFor(code) || message.trim() === '') return false
  handler({ code, message, action: options.action, retry: options.retry })
  return true
}
