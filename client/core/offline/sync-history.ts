/*
 * Keeps two lists in the browser's storage: a capped log of attempts to send queued writes, and
 * the latest failure of each record. Noting an outcome appends to the log, tells the listeners and
 * then brings the failures up to date. Both lists hold the entries of all users of this browser,
 * so readers filter by user, while writers put back the whole list. Only the listeners live in
 * memory; storage events carry the news to the other tabs.
 */
import { appLogger } from '../logger.ts'
import { readStored, writeStored } from '../storage.ts'
import type { OfflineRecord, RecordType, WriteAction } from './offline-store.ts'

interface Entry {
  userId: string
  recordId: string
  type: RecordType
  action: WriteAction
  timestamp: string
}

/**
 * An error comes with a failed attempt, a resolution and a subject with a conflict.
 */
export interface SyncLogEntry extends Entry {
  id: string
  status: 'success' | 'failed' | 'conflict'
  error?: string
  resolution?: 'server'
  /** Of a change that had to give way: the record, as people call it. */
  subject?: string
}

/** The last failure of a record that still waits. */
export interface SyncErrorEntry extends Entry {
  error: string
  retryCount: number
}

const LOGS = 'sync_logs'
const ERRORS = 'sync_errors'
/**
 * The cap counts the entries of all users together, so one user may find fewer than this.
 */
const keptLogs = 100

/**
 * Unreadable JSON or anything but an array counts as an empty list, and the next write replaces
 * it. The shape of the entries is not checked.
 */
function read<T>(key: string): T[] {
  try {
    const list: unknown = JSON.parse(readStored(key) ?? '[]')
    return Array.isArray(list) ? list : []
  } catch (error) {
    appLogger.error('[SyncManager] Failed to load sync state:', error)
    return []
  }
}

/**
 * The timestamp is the time of the attempt, not that of queueing, which the record itself holds.
 */
const entryOf = ({ id, userId, type, action }: OfflineRecord): Entry => ({
  userId,
  recordId: id,
  type,
  action,
  timestamp: new Date().toISOString(),
})

/** Read anew each time: the tabs of one browser share it. */
export const syncLogs = (userId: string, count = 50): SyncLogEntry[] =>
  read<SyncLogEntry>(LOGS)
    .filter((entry) => entry.userId === userId)
    .slice(-count)

export const syncErrors = (userId: string): SyncErrorEntry[] =>
  read<SyncErrorEntry>(ERRORS).filter((entry) => entry.userId === userId)

const writeErrors = (errors: SyncErrorEntry[]) => writeStored(ERRORS, JSON.stringify(errors))

/**
 * Entries of other users are written back, and the log keeps its failed attempts.
 */
export const clearSyncErrors = (userId: string): void => {
  writeErrors(read<SyncErrorEntry>(ERRORS).filter((entry) => entry.userId !== userId))
}

/** Whether any tab has sent something since then, in milliseconds. */
export const wasSentSince = (moment: number): boolean =>
  read<SyncLogEntry>(LOGS).some(({ timestamp }) => Date.parse(timestamp) >= moment)

type Listener = (entry: SyncLogEntry, isElsewhere: boolean) => void

const listeners = new Set<Listener>()

/**
 * One record may be tried several times, so the time is part of the entry's id. A 101st entry
 * pushes out the oldest.
 */
function log(record: OfflineRecord, outcome: Omit<SyncLogEntry, keyof Entry | 'id'>): void {
  const entry = { ...entryOf(record), id: `${record.id}_${Date.now()}`, ...outcome }
  writeStored(LOGS, JSON.stringify([...read(LOGS), entry].slice(-keptLogs)))
  // The entry is stored by now, so a listener that reads the log finds it; the list of failures is
  // changed only afterwards.
  for (const heard of listeners) heard(entry, false)
}

/** Hears of each attempt to send something, in whichever tab. */
export function onSyncLogged(heard: Listener): () => void {
  // Browsers fire this event only in the other tabs, so a tab doesn't hear its own entry twice.
  const listen = ({ key }: StorageEvent) => {
    const latest = key === LOGS && read<SyncLogEntry>(LOGS).at(-1)
    if (latest) heard(latest, true)
  }
  listeners.add(heard)
  window.addEventListener('storage', listen)
  return () => {
    listeners.delete(heard)
    window.removeEventListener('storage', listen)
  }
}

const errorsOfOthers = ({ id }: OfflineRecord) => read<SyncErrorEntry>(ERRORS).filter(({ recordId }) => recordId !== id)

export function noteSuccess(record: OfflineRecord): void {
  log(record, { status: 'success' })
  writeErrors(errorsOfOthers(record))
}

export function noteConflict(record: OfflineRecord, subject: string): void {
  log(record, { status: 'conflict', resolution: 'server', subject })
  writeErrors(errorsOfOthers(record))
}

export function noteFailure(record: OfflineRecord, error: string): void {
  log(record, { status: 'failed', error })
  // Has to be read before the list is rewritten below, which replaces the old entry. A first
  // failure gives 0 + 1 = 1, the next one 2.
  const before = read<SyncErrorEntry>(ERRORS).find(({ recordId }) => recordId === record.id)
  const entry = { ...entryOf(record), error, retryCount: (before?.retryCount ?? 0) + 1 }
  writeErrors([...errorsOfOthers(record), entry])
}
