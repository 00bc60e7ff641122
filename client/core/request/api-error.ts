/*
 * Gives failures one shape, `ApiError`, whether the service refused or the client stopped by
 * itself. `errorFromAnswer` reads a refusal's body field by field and falls back to the HTTP
 * status where nothing usable is found. The small factories build the client's own failures with
 * fixed codes, and all of them set `skipRetry`.
 */
import { MAINTENANCE } from '#domain/access-denials.ts'
import { isRecord } from '#domain/records.ts'

interface ApiErrorDetails {
  code: string
  status?: number
  reasonCode?: string
  solution?: string
  /**
   * For a refusal this is the whole parsed body, or undefined when that is no record.
   */
  data?: Record<string, unknown>
  /** No later attempt can help before the user has done something. */
  skipRetry?: boolean
}

export class ApiError extends Error {
  override name = 'ApiError'
  readonly code: string
  readonly status?: number
  readonly reasonCode?: string
  readonly solution?: string
  readonly data?: Record<string, unknown>
  readonly skipRetry?: boolean

  constructor(message: string, details: ApiErrorDetails) {
    super(message)
    this.code = details.code
    this.status = details.status
    this.reasonCode = details.reasonCode
    this.solution = details.solution
    this.data = details.data
    this.skipRetry = details.skipRetry
  }
}

export const workspaceMissing = () => new ApiError('请先选择工作区', { code: 'WORKSPACE_MISSING', skipRetry: true })

export const sessionExpired = () =>
  new ApiError('登录已过期，请重新登录', { code: 'SESSION_EXPIRED', status: 401, skipRetry: true })

/**
 * Carries no `status`, unlike `sessionExpired` with its 401, so code that looks only at the status
 * can't tell it from other failures without one.
 */
export const refreshUnavailable = () =>
  new ApiError('网络异常，暂时无法刷新登录状态，请稍后重试', { code: 'SESSION_REFRESH_UNAVAILABLE', skipRetry: true })

/** What the client itself can't do for its user now, in words meant for them. */
export const notPossible = (message: string) =>
  new ApiError(message, { code: 'NOT_POSSIBLE', status: 422, skipRetry: true })

/**
 * A field of the wrong type counts as absent: a numeric `code` ends as `UNKNOWN_ERROR`.
 */
const textOf = (value: unknown): string | undefined => (typeof value === 'string' ? value : undefined)

/** An older form of refusal is a validation report. */
function firstIssue(error: unknown): string | undefined {
  const issues = isRecord(error) ? error.issues : undefined
  const first: unknown = Array.isArray(issues) ? issues[0] : undefined
  return isRecord(first) ? textOf(first.message) : undefined
}

/**
 * Consumes the response body, so a caller that needs it afterwards must clone the response first.
 * A body that isn't JSON doesn't reject here.
 */
export async function errorFromAnswer(response: Response): Promise<ApiError> {
  const body: unknown = await response.json().catch(() => undefined)
  const data = isRecord(body) ? body : undefined
  const code = textOf(data?.code)
  const message = textOf(data?.message)
  const isCoded = code !== undefined && message !== undefined
  // The first text found wins: `message` beside a `code`, then `error` as text, then its first
  // issue, then a `message` alone, then the status line, such as "502 Bad Gateway".
  return new ApiError(
    (isCoded ? message : undefined) ??
      textOf(data?.error) ??
      firstIssue(data?.error) ??
      message ??
      `${response.status} ${response.statusText}`,
    {
      code: code ?? 'UNKNOWN_ERROR',
      status: response.status,
      reasonCode: textOf(data?.reason_code),
      solution: isCoded ? textOf(data?.solution) : undefined,
      data,
      skipRetry: code === MAINTENANCE || undefined,
    },
  )
}
