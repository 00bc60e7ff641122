import { MAINTENANCE } from '#domain/access-denials.ts'
import { failureFrom } from '#domain/failures.ts'
import { apiFetch } from '../request/api-fetch.ts'
import type { OfflineRecord, RecordType } from './offline-store.ts'

const resources: Record<RecordType, { path: string; update: 'PUT' | 'PATCH' }> = {
  journal_entry: { path: '/api/journal-entries', update: 'PUT' },
  account: { path: '/api/accounts', update: 'PATCH' },
  period: { path: '/api/accounting-periods', update: 'PUT' },
}

export const getEndpoint = (type: RecordType, id: unknown): string => `${resources[type].path}/${id}`

/**
 * Sends a queued write, or one that may have to be queued if no answer comes: again and again the very same request
 * under the same key, which the service carries out once.
 */
export async function sendRecord({ id, type, action, data, workspaceId }: OfflineRecord): Promise<unknown> {
  const headers = { 'x-workspace-id': workspaceId, 'idempotency-key': id }
  const { path, update } = resources[type]
  if (action === 'create') {
    const body = JSON.stringify({ ...data, workspace_id: workspaceId })
    return answerOf(await apiFetch(path, { method: 'POST', headers, body, retry: false }))
  }
  const method = action === 'update' ? update : 'DELETE'
  const body = action === 'update' ? JSON.stringify(data) : undefined
  return answerOf(await apiFetch(getEndpoint(type, data.id), { method, headers, body, retry: false }))
}

/** The record as it stands on the service now; undefined when there is no telling. */
export const readFromService = ({ type, data, workspaceId }: OfflineRecord): Promise<unknown> =>
  apiFetch(getEndpoint(type, data.id), { headers: { 'x-workspace-id': workspaceId }, retry: false })
    .then(answerOf)
    .catch(() => undefined)

/** Rejects for a page that some network or proxy sends instead: the service has not taken the write then. */
const answerOf = (response: Response): Promise<unknown> => response.json()

/** No answer of the service itself: the connection, or what stands between, has failed. */
export function isOutOfReach(error: unknown): boolean {
  const { status, name, skipRetry, code } = failureFrom(error)
  if (name === 'AbortError') return false
  if (status === undefined) return !skipRetry || code === 'SESSION_REFRESH_UNAVAILABLE'
  return status === 502 || status === 503 || status === 504
}

export const isMaintenance = (error: unknown): boolean => failureFrom(error).code === MAINTENANCE

/** A refusal stands until somebody changes the record. */
export function isWorthRepeating(error: unknown): boolean {
  const { status = 500 } = failureFrom(error)
  if (isMaintenance(error)) return false
  return status >= 500 || status === 408 || status === 429
}
