import { type DBSchema, type IDBPDatabase, openDB } from 'idb'

export type RecordType = 'journal_entry' | 'account' | 'period'
export type WriteAction = 'create' | 'update' | 'delete'
/** What is sent. Of an update or a deletion, `id` names the record on the service. */
export type Payload = Record<string, unknown>

/** One queued write. */
export interface OfflineRecord {
  id: string
  type: RecordType
  action: WriteAction
  data: Payload
  workspaceId: string
  userId: string
  /** Time of queueing; the order in which the writes are sent. */
  timestamp: number
  /** A number, since an index can't hold booleans. */
  synced: 0 | 1
  /** The service may know of it, even if no answer came. */
  wasSent?: boolean
  /** What the service calls a record that was created here. */
  serverId?: string
}

interface CachedCopy {
  key: string
  data: unknown
  expiry: number
}

interface OfflineSchema extends DBSchema {
  offline_records: {
    key: string
    value: OfflineRecord
    indexes: { synced: number; workspaceId: string; timestamp: number }
  }
  cached_data: { key: string; value: CachedCopy; indexes: { expiry: number } }
}

export type NewRecord = Pick<OfflineRecord, 'type' | 'action' | 'data' | 'workspaceId' | 'userId'>

const randomLetters = (): string => Math.random().toString(36).slice(2, 11)

let last = 0

export function newRecord(write: NewRecord): OfflineRecord {
  // Two writes of the same millisecond keep their order.
  const timestamp = Math.max(Date.now(), last + 1)
  last = timestamp
  return { ...write, id: `${write.type}_${timestamp}_${randomLetters()}`, timestamp, synced: 0 }
}

/** Family of the queries that show what waits. */
export const QUEUED_WRITES = 'queued-writes'

export const copyKey = (type: RecordType, id: unknown): string => `${type}_${id}`

/** Writes that wait for a connection, and the records that they were made on, in the browser's own database. */
export class OfflineStore {
  private opened: Promise<IDBPDatabase<OfflineSchema>> | undefined

  init(): Promise<IDBPDatabase<OfflineSchema>> {
    const forget = () => {
      this.opened = undefined
    }
    this.opened ??= openDB<OfflineSchema>('zelm-offline', 1, {
      upgrade(database) {
        const records = database.createObjectStore('offline_records', { keyPath: 'id' })
        for (const name of ['synced', 'workspaceId', 'timestamp'] as const) records.createIndex(name, name)
        database.createObjectStore('cached_data', { keyPath: 'key' }).createIndex('expiry', 'expiry')
      },
      // Another tab brings a newer version, or deletes the site's data.
      blocking: (_, __, event) => {
        ;(event.target as IDBDatabase).close()
        forget()
      },
      terminated: forget,
    })
    this.opened.catch(forget)
    return this.opened
  }

  async saveOfflineRecord(write: NewRecord): Promise<string> {
    const record = newRecord(write)
    await this.put(record)
    return record.id
  }

  async put(record: OfflineRecord): Promise<void> {
    await (await this.init()).put('offline_records', record)
  }

  async get(id: string): Promise<OfflineRecord | undefined> {
    return (await this.init()).get('offline_records', id)
  }

  /** Changes a record as it stands at this moment, whatever another tab has done to it. */
  async change(id: string, change: (record: OfflineRecord) => OfflineRecord): Promise<OfflineRecord | undefined> {
    const transaction = (await this.init()).transaction('offline_records', 'readwrite')
    const record = await transaction.store.get(id)
    const changed = record && change(record)
    if (changed) await transaction.store.put(changed)
    await transaction.done
    return changed
  }

  async getUnsyncedRecords(userId: string, workspaceId?: string): Promise<OfflineRecord[]> {
    const waiting = await (await this.init()).getAllFromIndex('offline_records', 'synced', 0)
    return waiting
      .filter((record) => record.userId === userId && (!workspaceId || record.workspaceId === workspaceId))
      .sort((one, other) => one.timestamp - other.timestamp)
  }

  async markAsSynced(id: string, serverId?: string): Promise<void> {
    await this.change(id, (record) => ({ ...record, synced: 1, serverId }))
  }

  async deleteRecord(id: string): Promise<void> {
    await (await this.init()).delete('offline_records', id)
  }

  async cacheData(key: string, data: unknown, minutes = 60): Promise<void> {
    await (await this.init()).put('cached_data', { key, data, expiry: Date.now() + minutes * 60_000 })
  }

  async getCachedData(key: string): Promise<unknown> {
    const copy = await (await this.init()).get('cached_data', key)
    if (!copy) return null
    if (copy.expiry >= Date.now()) return copy.data
    await this.deleteCachedData(key)
    return null
  }

  async deleteCachedData(key: string): Promise<void> {
    await (await this.init()).delete('cached_data', key)
  }

  async clearExpiredCache(): Promise<void> {
    const transaction = (await this.init()).transaction('cached_data', 'readwrite')
    const expired = await transaction.store.index('expiry').getAllKeys(IDBKeyRange.upperBound(Date.now()))
    await Promise.all(expired.map((key) => transaction.store.delete(key)))
    await transaction.done
  }

  async clear(): Promise<void> {
    const transaction = (await this.init()).transaction(['offline_records', 'cached_data'], 'readwrite')
    await Promise.all([
      transaction.objectStore('offline_records').clear(),
      transaction.objectStore('cached_data').clear(),
      transaction.done,
    ])
  }
}

export const appOfflineStore = new OfflineStore()
