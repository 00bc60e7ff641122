import { toast } from '#client/ui/toaster.tsx'
import { MAINTENANCE } from '#domain/access-denials.ts'
import {
  classifyError,
  describeFailure,
  failureFrom,
  isUserCancellation,
  type ReportContext,
} from '#domain/failures.ts'
import { appLogger } from '../logger.ts'
import { announceSessionExpiry } from '../request/refresh-session.ts'
import { siteText } from '../site-text.ts'
import { type BlockerRequest, routeToBlockerFix } from './blocker-slot.ts'

const QUIET_MS = 3000
const shownAt = new Map<string, number>()

/** Several parts of a screen often fail together; one message is enough. */
function isFresh(key: string): boolean {
  const now = Date.now()
  const last = shownAt.get(key)
  if (last !== undefined && now - last < QUIET_MS) return false
  shownAt.set(key, now)
  if (shownAt.size > 50) {
    for (const [old, time] of shownAt) if (now - time > QUIET_MS) shownAt.delete(old)
  }
  return true
}

type Words = (error: unknown, context: ReportContext) => ReturnType<typeof describeFailure>
let wordsFor: Words = describeFailure

/** For sites whose readers know no Chinese. */
export const tellFailuresIn = (words: Words): void => {
  wordsFor = words
}

/** Tells the user once, in one clear sentence, that something failed. */
export function reportError(error: unknown, context: ReportContext = {}): void {
  const { code, status, skipRetry } = failureFrom(error)
  // The end of a session is announced where it is noticed, and maintenance has a page of its own.
  if (isUserCancellation(error) || (skipRetry && status === 401) || code === MAINTENANCE) return
  const category = classifyError(error)
  const { text, solution } = wordsFor(error, context)
  if (!isFresh(`${category}:${text}`)) return
  if (routeToBlockerFix(error, { action: context.action })) return
  const signIn = {
    label: siteText('重新登录', 'Sign in'),
    onClick: () => announceSessionExpiry({ isWished: true }),
  }
  toast(text, {
    variant: 'error',
    description: solution,
    ...(category === 'AUTH' && { duration: 8000, action: signIn }),
  })
  appLogger.error('[ErrorHandler]', error, { category, status, code, context })
}

/** For acts that can be repeated: once the obstacle is out of the way, the dialog runs `retry`. */
export function reportActionError(error: unknown, options: Pick<BlockerRequest, 'action' | 'retry'> = {}): void {
  if (!routeToBlockerFix(error, options)) reportError(error, { action: options.action })
}

export function showWarning(text: string, options: { description?: string; duration?: number } = {}): void {
  if (isFresh(`warn:${text}`)) toast(text, { variant: 'warning', duration: 4000, ...options })
}

export function showSuccess(text: string, description?: string): void {
  toast(text, { variant: 'success', description, duration: 3000 })
}
