import type { JournalEntry } from '#domain/bookkeeping/api.ts'
import { queryClient } from '../cache/client.ts'
import { currentWorkspaceId } from '../company/current-id.ts'
import { workspaceMissing } from '../request/api-error.ts'
import { probeConnection } from './connection.ts'
import {
  copyKey,
  newRecord,
  type OfflineRecord,
  type Payload,
  QUEUED_WRITES,
  appOfflineStore as store,
} from './offline-store.ts'
import { isOutOfReach, sendRecord } from './send.ts'
import { noteSuccess } from './sync-history.ts'
import { appSyncManager, signedInUserId } from './sync-manager.ts'

interface Versioned {
  id: string
  updated_at: string
  /** Tells the user which voucher it was, should the change have to give way. */
  entry_number?: string
}

export type SavedDraft = { isQueued: false; voucher: JournalEntry } | { isQueued: true; id: string }

/**
 * Saves a new voucher, or one that is being edited, and keeps it for later when the service is out of reach. `edited`
 * is the voucher as the form loaded it: on the service, or by its id one that still waits here. A new one may bring the
 * `key` under which an earlier page has sent it.
 */
export async function saveDraftVoucher(
  draft: Payload,
  edited?: Versioned | { id: string },
  key?: string,
): Promise<SavedDraft> {
  const workspaceId = currentWorkspaceId()
  const userId = signedInUserId()
  if (!workspaceId || !userId) throw workspaceMissing()
  const write = { type: 'journal_entry', workspaceId, userId } as const
  if (!edited) return create(newRecord({ ...write, action: 'create', data: draft }), key)

  const queued = await changeQueued(edited.id, draft)
  if (queued && !queued.synced && !queued.wasSent) return sendWaiting(queued)
  const id = queued?.serverId ?? queued?.data.id ?? edited.id
  return sendOrQueue(newRecord({ ...write, action: 'update', data: { ...draft, id } }), edited)
}

/** Of a new voucher that got no answer, in a browser that couldn't keep it either: the form still has it. */
let unansweredId: string | undefined

/** Saved again, such a voucher goes out under the same key, or it might exist twice. */
async function create(record: OfflineRecord, key?: string): Promise<SavedDraft> {
  const id = key ?? unansweredId ?? record.id
  unansweredId = undefined
  try {
    return await sendOrQueue({ ...record, id })
  } catch (error) {
    if (isOutOfReach(error)) unansweredId = id
    throw error
  }
}

/** What the service refused before may now be right, and the form wants to know. */
async function sendWaiting(record: OfflineRecord): Promise<SavedDraft> {
  const saved = await sendOrQueue(record)
  if (!saved.isQueued) {
    await appSyncManager.settle(record, saved.voucher)
    noteSuccess(record)
    void queryClient.invalidateQueries({ queryKey: [QUEUED_WRITES] })
  }
  return saved
}

/** Gives up what still waits here. */
export async function discardWaiting(recordId: string): Promise<void> {
  await store.deleteRecord(recordId)
  await queryClient.invalidateQueries({ queryKey: [QUEUED_WRITES] })
}

/** Makes a voucher of its own of an edit that had to give way to somebody else's. */
export async function keepAsNewVoucher(recordId: string): Promise<void> {
  const edit = await store.get(recordId)
  // Every tab offers it; one of them may have done it.
  if (!edit) return
  const { type, workspaceId, userId } = edit
  const data = { ...edit.data, id: undefined, updated_at: undefined }
  await queue(newRecord({ type, action: 'create', data, workspaceId, userId }))
  await store.deleteRecord(recordId)
  void appSyncManager.syncAll()
}

/** A draft that no service has seen yet is simply another draft now. */
const changeQueued = (id: string, draft: Payload): Promise<OfflineRecord | undefined> =>
  store
    .change(id, (record) => (record.synced || record.wasSent ? record : { ...record, data: draft }))
    // Without a database in the browser nothing can be queued.
    .catch(() => undefined)

async function sendOrQueue(record: OfflineRecord, edited?: { id: string }): Promise<SavedDraft> {
  const mustWait = !appSyncManager.isNetworkOnline() || (await hasEarlierWrites(record))
  if (!mustWait) {
    try {
      return { isQueued: false, voucher: (await sendRecord(record)) as JournalEntry }
    } catch (error) {
      if (!isOutOfReach(error)) throw error
      // The same key goes out again, so a write whose answer was lost is not done twice.
      await queue({ ...record, wasSent: true }, edited).catch(() => {
        throw error
      })
      void probeConnection().then(() => appSyncManager.syncAll())
      return { isQueued: true, id: record.id }
    }
  }
  await queue(record, edited)
  void appSyncManager.syncAll()
  return { isQueued: true, id: record.id }
}

async function queue(record: OfflineRecord, edited?: { id: string }): Promise<void> {
  await store.put(record)
  // Tells later whether somebody else has changed the voucher meanwhile.
  if (edited && 'updated_at' in edited) {
    await store.cacheData(copyKey(record.type, edited.id), edited, Number.POSITIVE_INFINITY)
  }
  void queryClient.invalidateQueries({ queryKey: [QUEUED_WRITES] })
}

async function hasEarlierWrites({ id, action, data, userId, workspaceId }: OfflineRecord): Promise<boolean> {
  if (action === 'create') return false
  const waiting = await store.getUnsyncedRecords(userId, workspaceId).catch(() => [])
  return waiting.some((record) => record.id !== id && (record.data.id === data.id || record.id === data.id))
}
