/*
 * Explains to people why a single record can't be shown. `classifyDetailFailure` reduces any error
 * to a kind, which brings its headline and whether trying again makes sense from the `kinds`
 * table, and adds a reason in words. The two functions at the end put the record, company and
 * failure into short lines. Two ready-made failures cover the cases where no request can be made.
 */
import { browserNetworkFailures, failureFrom, ownWords } from '#domain/failures.ts'

const kinds = {
  no_workspace: { headline: '尚未选择企业', retryable: false },
  invalid_id: { headline: '记录编号无法识别', retryable: false },
  auth: { headline: '登录状态已失效', retryable: false },
  forbidden: { headline: '没有查看这条记录的权限', retryable: false },
  not_found: { headline: '这条记录不存在，或不属于当前企业', retryable: false },
  timeout: { headline: '请求超时', retryable: true },
  network: { headline: '网络连接失败', retryable: true },
  server: { headline: '服务暂时不可用', retryable: true },
  unknown: { headline: '数据加载失败', retryable: true },
} as const
/**
 * Drawn from the table, so a new kind there must have a headline and `retryable` to fit
 * `DetailFailure`.
 */
export type DetailFailureKind = keyof typeof kinds

/** Why a record can't be shown. */
export interface DetailFailure {
  kind: DetailFailureKind
  headline: string
  reason: string
  /**
   * Absent when no answer came, never 0.
   */
  status?: number
  code?: string
  retryable: boolean
}

export const noWorkspaceFailure: DetailFailure = {
  kind: 'no_workspace',
  ...kinds.no_workspace,
  reason: '详情需要按企业取数，当前还没有选定企业。返回上一步选择企业后再打开。',
}

/**
 * Shares its kind with ids that the service rejects, but has a headline of its own.
 */
export const missingRecordIdFailure: DetailFailure = {
  kind: 'invalid_id',
  headline: '没有要打开的记录',
  reason: '这个页面没有收到记录编号，所以没有发起任何请求。请从列表重新进入。',
  retryable: false,
}

/** Somebody waits for one record: rather a quick answer that it failed than a long silence. */
export const detailFetchOptions = { retry: false, timeoutMs: 10_000 } as const
export const detailQueryRetryOptions = {
  retry: 1,
  // Doubles from one second: 0 gives 1000, 1 gives 2000, and 3 gives 5000 instead of 8000.
  retryDelay: (failures: number) => Math.min(1000 * 2 ** failures, 5000),
} as const

/**
 * Must be in lower case, as messages are lowered before the search.
 */
const networkTexts = [...browserNetworkFailures, '网络', '连接']

/**
 * The order decides. The missing company comes first, since it may arrive with a status such as
 * 500; then the status; the words of the message count only when neither code nor status has
 * settled it.
 */
function kindOf(status: number, code: string | undefined, message: string): DetailFailureKind {
  const mentions = (texts: string[]) => texts.some((text) => message.toLowerCase().includes(text))
  if (code === 'WORKSPACE_MISSING' || code === 'workspace:missing') return 'no_workspace'
  if (status === 401) return 'auth'
  if (status === 403) return 'forbidden'
  if (status === 404) return 'not_found'
  if (status === 400 || status === 422) return 'invalid_id'
  if (status === 408) return 'timeout'
  if (status >= 500) return 'server'
  if (code === 'SESSION_EXPIRED') return 'auth'
  if (code === 'SESSION_REFRESH_UNAVAILABLE') return 'network'
  // Asked before the network texts, so a message that mentions both is a time-out.
  if (mentions(['超时', 'timeout'])) return 'timeout'
  return mentions(networkTexts) ? 'network' : 'unknown'
}

export function classifyDetailFailure(error: unknown): DetailFailure {
  const { status: given = 0, code, message } = failureFrom(error)
  const status = given > 0 ? given : undefined
  const kind = kindOf(status ?? 0, code, message.trim())
  // An error without words of its own falls back to `HTTP 504` or the like, then to the stock
  // sentence.
  const reason = ownWords(error).trim() || (status ? `HTTP ${status}` : '服务端未返回可识别的错误信息')
  // `status` and `code` are left out altogether when unknown, rather than set to `undefined`.
  return { kind, ...kinds[kind], reason, ...(status && { status }), ...(code !== undefined && { code }) }
}

const shortened = (id: string): string => (id.length > 8 ? `${id.slice(0, 8)}…` : id)

export function describeDetailRecord(
  recordId: string | null | undefined,
  workspaceId: string | null | undefined,
  workspaceName?: string | null,
): string {
  const id = workspaceId && shortened(workspaceId)
  // A name without an id says that the number is unknown; an id without a name stands alone.
  const workspace = workspaceName ? `${workspaceName}（${id || '编号未知'}）` : id || '未选择企业'
  return `记录 ${recordId ? shortened(recordId) : '无编号'} · 当前企业 ${workspace}`
}

/** One line that people can copy into a question to support. */
export function formatDetailDiagnostics(
  recordId: string | null | undefined,
  workspaceId: string | null | undefined,
  requestPath: string | null | undefined,
  { status, code, reason }: DetailFailure,
): string {
  // The request comes first, and only when its path is known. Empty ids are shown as missing too.
  return [
    ...(requestPath ? [`GET ${requestPath}`] : []),
    `status=${status ?? '无响应'}`,
    `code=${code ?? '无'}`,
    `message=${reason}`,
    `record=${recordId || '无'}`,
    `workspace=${workspaceId || '未选择'}`,
  ].join(' · ')
}
