import { describeFailure, failureFrom } from '#domain/failures.ts'
import { recordOf } from '#domain/records.ts'
import { invalidateBooks } from '../books.ts'
import { appLogger } from '../logger.ts'
import { getTokens, userOfToken } from '../request/tokens.ts'
import {
  appOfflineStore,
  copyKey,
  type OfflineRecord,
  type OfflineStore,
  type Payload,
  type RecordType,
} from './offline-store.ts'
import { isMaintenance, isWorthRepeating, readFromService, sendRecord } from './send.ts'
import { noteConflict, noteFailure, noteSuccess } from './sync-history.ts'

export type SyncStatus = 'idle' | 'syncing' | 'error'

export interface SyncProgress {
  total: number
  completed: number
  failed: number
  current: string
}

type StatusListener = (status: SyncStatus, progress?: SyncProgress) => void

const retriesAtMost = 3
const retryDelay = 2000
const anHour = 60

/** Also known while the service is out of reach. */
export const signedInUserId = (): string | null => userOfToken(getTokens().access)

const pause = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds))

/** What a write is about. Until the service has named it, a created record goes by its place in the queue. */
const subjectOf = ({ id, type, action, data }: OfflineRecord): string =>
  copyKey(type, action === 'create' ? id : data.id)

const typeNames: Record<RecordType, string> = { journal_entry: '凭证', account: '科目', period: '会计期间' }

/** The service itself says that the record has moved on since it was read here. */
const isOvertaken = (error: unknown): boolean =>
  ['NOT_FOUND', 'CHANGED_MEANWHILE'].includes(failureFrom(error).code ?? '')

const fieldOf = (value: unknown, name: string): string | undefined => {
  const field = recordOf(value)[name]
  return typeof field === 'string' ? field : undefined
}

/** Sends queued writes to the service, one after the other and in the order in which they were made. */
export class SyncManager {
  private status: SyncStatus = 'idle'
  private isOnline = globalThis.navigator?.onLine ?? true
  private readonly listeners = new Set<StatusListener>()

  constructor(private readonly store: OfflineStore) {}

  getStatus = (): SyncStatus => this.status
  isNetworkOnline = (): boolean => this.isOnline

  onStatusChange(listener: StatusListener): () => void {
    this.listeners.add(listener)
    return () => this.listeners.delete(listener)
  }

  private tell(status: SyncStatus, progress?: SyncProgress): void {
    this.status = status
    for (const listener of this.listeners) listener(status, progress)
  }

  setNetworkOnline(isOnline: boolean): void {
    if (isOnline === this.isOnline) return
    this.isOnline = isOnline
    this.tell(this.status)
    if (isOnline) void this.syncAll()
  }

  /** Never for a visitor: a refusal would throw them out of the page they read. */
  async syncAll(workspaceId?: string): Promise<void> {
    const userId = signedInUserId()
    if (!userId) return
    if (!this.isOnline) return appLogger.info('[SyncManager] Cannot sync: offline')
    if (this.status === 'syncing') return appLogger.info('[SyncManager] Sync already in progress')
    this.tell('syncing')
    try {
      const progress = await inOneTab(() => this.replay(userId, workspaceId))
      this.tell('idle', progress)
      if (progress && progress.completed > 0) await invalidateBooks()
    } catch (error) {
      appLogger.error('[SyncManager] Sync error:', error)
      this.tell('error')
    }
  }

  private async replay(userId: string, workspaceId?: string): Promise<SyncProgress> {
    const tried = new Set<string>()
    const heldBack = new Set<string>()
    const progress: SyncProgress = { total: 0, completed: 0, failed: 0, current: '' }
    // Looked up anew each time: a write may have been changed, or queued, since the last one was sent.
    for (;;) {
      const waiting = await this.store.getUnsyncedRecords(userId, workspaceId)
      const untried = waiting.filter(({ id }) => !tried.has(id))
      const [record] = untried
      if (!record || !this.isOnline || signedInUserId() !== userId) return progress
      progress.total = tried.size + untried.length
      progress.current = `${record.type} ${record.action}`
      tried.add(record.id)
      if (heldBack.has(subjectOf(record))) continue
      this.tell('syncing', { ...progress })
      try {
        await this.syncRecordWithRetry(record)
        progress.completed += 1
      } catch (error) {
        if (failureFrom(error).status === 401 || isMaintenance(error)) return progress
        // Sent now, a later change would be overwritten by this one in the next run.
        heldBack.add(subjectOf(record))
        progress.failed += 1
        noteFailure(record, describeFailure(error, { action: '同步' }).text)
        appLogger.error(`[SyncManager] Failed to sync record ${record.id}:`, error)
      }
    }
  }

  private async syncRecordWithRetry(record: OfflineRecord): Promise<void> {
    // After a lost answer the newer version may be this very change; the service knows it by its key.
    const mayBeNewer = record.action !== 'create' && !record.wasSent
    if (mayBeNewer && (await this.checkConflict(record))) return this.giveWay(record)
    for (let retry = 1; ; retry += 1) {
      try {
        return await this.syncRecord(record)
      } catch (error) {
        if (record.action === 'update' && isOvertaken(error)) return this.giveWay(record)
        if (retry > retriesAtMost || !this.isOnline || !isWorthRepeating(error)) throw error
        appLogger.info(`[SyncManager] Retry ${retry}/${retriesAtMost} for record ${record.id}`)
        await pause(retryDelay * retry)
      }
    }
  }

  private async syncRecord(queued: OfflineRecord): Promise<void> {
    // From here on an edit must not change what the service may already have carried out.
    const record = await this.store.change(queued.id, (latest) => ({ ...latest, wasSent: true }))
    if (!record || record.synced) return
    const answer = await sendRecord(record).catch(async (error: unknown) => {
      const { status } = failureFrom(error)
      if (record.action === 'delete' && status === 404) return undefined
      // What was refused was not carried out, so it may be put right here.
      const isRefused = !isWorthRepeating(error) && status !== 401
      if (isRefused) await this.store.change(record.id, (latest) => ({ ...latest, wasSent: false }))
      throw error
    })
    await this.settle(record, answer)
    noteSuccess(record)
  }

  /** Takes over what the service has made of a write, so that the next one builds on it. */
  async settle(record: OfflineRecord, answer: unknown): Promise<void> {
    const { id, type, action, data } = record
    const serverId = action === 'create' ? fieldOf(answer, 'id') : undefined
    await this.store.markAsSynced(id, serverId)
    const waiting = await this.store.getUnsyncedRecords(record.userId, record.workspaceId)
    const ofSame = waiting.filter((later) => later.type === type && later.data.id === (serverId ? id : data.id))
    const version = fieldOf(answer, 'updated_at')
    const follow = (later: Payload): Payload => ({
      ...later,
      ...(serverId && { id: serverId }),
      ...(version && later.updated_at !== undefined && { updated_at: version }),
    })
    for (const { id: later } of ofSame) await this.store.change(later, (one) => ({ ...one, data: follow(one.data) }))
    const key = copyKey(type, serverId ?? data.id)
    if (action === 'delete') await this.store.deleteCachedData(key)
    else if (version) {
      await this.store.cacheData(key, answer, ofSame.length > 0 ? Number.POSITIVE_INFINITY : anHour)
    }
  }

  /** The version on the service stands. What was typed stays in the store, and the user is told. */
  private async giveWay(record: OfflineRecord): Promise<void> {
    const { id, type, data } = record
    appLogger.warn(`[SyncManager] Conflict detected for ${type} ${data.id}`)
    const copy = await this.store.getCachedData(copyKey(type, data.id))
    const name = fieldOf(copy, 'entry_number') ?? fieldOf(copy, 'name') ?? fieldOf(data, 'description') ?? ''
    await this.store.markAsSynced(id)
    noteConflict(record, `${typeNames[type]} ${name}`.trim())
  }

  /** Somebody has changed the record on the service since it was last read here: theirs stands. */
  private async checkConflict(record: OfflineRecord): Promise<boolean> {
    const known = fieldOf(await this.store.getCachedData(copyKey(record.type, record.data.id)), 'updated_at')
    if (!known) return false
    const present = fieldOf(await readFromService(record), 'updated_at')
    return present !== undefined && Date.parse(present) > Date.parse(known)
  }
}

/** All tabs share the queue; while one empties it, the others have nothing to do. */
async function inOneTab<T>(work: () => Promise<T>): Promise<T | undefined> {
  if (!navigator.locks) return work()
  return navigator.locks.request('zelm-offline-sync', { ifAvailable: true }, (lock) => (lock ? work() : undefined))
}

export const appSyncManager = new SyncManager(appOfflineStore)
