import { accessDenialMessage } from './access-denials.ts'

export type ErrorCategory =
  'AUTH' | 'PERMISSION' | 'VALIDATION' | 'NOT_FOUND' | 'CONFLICT' | 'TIMEOUT' | 'SERVER' | 'NETWORK' | 'UNKNOWN'

export interface ReportContext {
  /** The operation as the user would name it: "保存凭证". */
  action?: string
  /** What was not found: "凭证". */
  entity?: string
  /** It has reached the service perhaps, which then did what it was asked. */
  isSent?: boolean
}

export interface Failure {
  message: string
  name?: string
  code?: string
  status?: number
  reasonCode?: string
  solution?: string
  skipRetry?: boolean
}

/** Reads whatever was thrown as the few fields that reporting looks at. */
export function failureFrom(error: unknown): Failure {
  if (typeof error === 'string') return { message: error }
  if (typeof error !== 'object' || error === null) return { message: '' }
  const { message, name, code, status, reasonCode, solution, skipRetry } = error as Record<keyof Failure, unknown>
  const text = (value: unknown) => (typeof value === 'string' ? value : undefined)
  return {
    message: text(message) ?? '',
    name: text(name),
    code: text(code),
    status: typeof status === 'number' ? status : undefined,
    reasonCode: text(reasonCode),
    solution: text(solution),
    skipRetry: skipRetry === true,
  }
}

/** Sent again after a lost answer, to work that can't tell whether it has been done. */
export const MAYBE_DONE = 'MAYBE_DONE'

/** The service has said no. After any other failure nobody knows whether it has done what it was asked. */
export function isRefusal(error: unknown): boolean {
  const { status = 0 } = failureFrom(error)
  return status >= 400 && status < 500 && status !== 408
}

/** How browsers word a request that found no way, in lower case. */
export const browserNetworkFailures = ['load failed', 'failed to fetch', 'networkerror', 'network error']

export function classifyError(error: unknown): ErrorCategory {
  const { message, code: givenCode, status = 0 } = failureFrom(error)
  const code = givenCode?.toUpperCase()
  const mentions = (...words: string[]) => words.some((word) => message.toLowerCase().includes(word))
  if (status === 401 || code === 'UNAUTHORIZED' || mentions('登录已过期')) return 'AUTH'
  if (status === 403 || code === 'FORBIDDEN') return 'PERMISSION'
  if (status === 400 || code === 'VALIDATION_ERROR') return 'VALIDATION'
  if (status === 404 || code === 'NOT_FOUND') return 'NOT_FOUND'
  if (status === 409 || code === 'CONFLICT') return 'CONFLICT'
  if (status === 408 || code === 'TIMEOUT') return 'TIMEOUT'
  if (status >= 500) return 'SERVER'
  if (mentions('network', 'fetch', '网络', '连接')) return 'NETWORK'
  if (mentions('超时', 'timeout')) return 'TIMEOUT'
  return 'UNKNOWN'
}

export function errorMessageFor(
  category: ErrorCategory,
  { action = '操作', entity = '数据' }: ReportContext = {},
): string {
  const messages: Record<ErrorCategory, string> = {
    AUTH: '登录已过期，请重新登录',
    PERMISSION: '你没有权限执行此操作',
    VALIDATION: '请检查填写内容是否正确',
    NOT_FOUND: `${entity}不存在或已被删除`,
    CONFLICT: `${action}失败：数据冲突，请刷新后重试`,
    TIMEOUT: `${action}超时，请检查网络后重试`,
    NETWORK: '网络连接失败，请检查网络设置',
    SERVER: '服务器繁忙，请稍后重试',
    UNKNOWN: `${action}失败，请稍后重试`,
  }
  return messages[category]
}

const cancellations = [/cancel/i, /dismiss/i, /abort/i, /用户取消/, /已取消/, /取消操作/]

/** Pickers and plugins say by their text that the user has given up; an answer of the service never means that. */
export function isUserCancellation(error: unknown): boolean {
  const { message, name, status } = failureFrom(error)
  return status === undefined && (name === 'AbortError' || cancellations.some((pattern) => pattern.test(message)))
}

const technical = [
  /^https?\s*\d/i,
  /^\d{3}\s/,
  /error:/i,
  /at\s+\S+\s+\([^)]*\.(?:tsx?|jsx?):\d+/,
  /undefined|null|NaN/,
]

function isFitToShow({ code, message }: Failure): boolean {
  const text = message.trim()
  const isFromService = code !== undefined && code !== 'UNKNOWN_ERROR'
  return isFromService && text.length <= 200 && /[\u4e00-\u9fff]/.test(text) && !technical.some((one) => one.test(text))
}

/** For pages that show a failure's own words. Those of a browser that finds no connection aren't meant for people. */
export const ownWords = (error: unknown, fallback = ''): string =>
  error instanceof TypeError ? errorMessageFor('NETWORK') : failureFrom(error).message || fallback

/** What the user reads: the service's own words, the reason of a denial, or a sentence for the kind of failure. */
export function describeFailure(error: unknown, context?: ReportContext): { text: string; solution?: string } {
  const failure = failureFrom(error)
  if (isFitToShow(failure)) return { text: failure.message.trim(), solution: failure.solution }
  if (failure.status === 403 && failure.reasonCode) return { text: accessDenialMessage(failure.reasonCode) }
  const category = classifyError(error)
  const isUnsure = context?.isSent && ['NETWORK', 'TIMEOUT'].includes(category)
  const text = errorMessageFor(category, context)
  return isUnsure ? { text, solution: '刚才的操作可能已经生效，请核对后再重试' } : { text }
}
