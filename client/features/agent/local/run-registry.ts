import { z } from 'zod'
import type { LocalRunAdmission, LocalRunResult } from '#domain/agent/local/desktop.ts'
import { isRecord } from '#domain/records.ts'

export interface LocalRunRecord {
  /** The `requestId` of its request. */
  id: string
  /** Begins with "local:" until the service has admitted the run. */
  sessionId: string
  chatId?: string
  workspaceKey: string
  status: 'queued' | 'running' | 'cancelling' | 'completed' | 'failed' | 'cancelled'
  createdAt: string
  startedAt: string | null
  completedAt: string | null
  result: LocalRunResult | null
  error: string | null
  /** Its id in the service. */
  canonicalRunId?: string
  jurisdiction?: LocalRunAdmission['jurisdiction']
}

type Ending = 'completed' | 'failed' | 'cancelled'
const endings: readonly string[] = ['completed', 'failed', 'cancelled'] satisfies Ending[]
export const isUnderWay = ({ status }: Pick<LocalRunRecord, 'status'>): boolean => !endings.includes(status)

/** Whether the service may still take the outcome; after its time no service stores it any more. */
export const isAwaitingSync = ({ result }: Pick<LocalRunRecord, 'result'>): boolean =>
  result !== null && !result.persisted && !(Date.parse(result.leaseExpiresAt ?? '') <= Date.now())

export interface LocalRunStartOptions {
  id?: string
  sessionId: string
  chatId?: string
  workspaceKey: string
  /** Asks the agent to stop, and tells whether it has. */
  cancel?: () => Promise<boolean>
  execute: (signal: AbortSignal) => Promise<LocalRunResult>
  classifyResult?: (result: LocalRunResult) => Ending
  retainCancelledResult?: boolean
}

interface Run {
  record: LocalRunRecord
  stop: AbortController
  cancel?: () => Promise<boolean>
  cancelling?: Promise<boolean>
}

const Uuid = z.uuid()
const isId = (id: string): boolean => Uuid.safeParse(id).success
const now = (): string => new Date().toISOString()
/** Beside those whose outcome the service has still to take. */
const mostEnded = 200

type Admission = Omit<LocalRunAdmission, 'type'> & { workspaceKey: string }
type Store = Pick<Storage, 'getItem' | 'setItem'>

/** The runs of one person in one company on this machine. They outlast a restart, but nothing is done twice. */
export class LocalRunRegistry {
  readonly #runs = new Map<string, Run>()
  readonly #listeners = new Set<() => void>()

  constructor(
    readonly storageKey?: string,
    readonly storage?: Store,
  ) {
    this.restore()
  }

  subscribe(listener: () => void): () => void {
    this.#listeners.add(listener)
    return () => {
      this.#listeners.delete(listener)
    }
  }

  list(): LocalRunRecord[] {
    return [...this.#runs.values()].map(({ record }) => ({ ...record }))
  }

  get(id: string): LocalRunRecord | null {
    const run = this.#runs.get(id)
    return run ? { ...run.record } : null
  }

  /** After the service has taken an outcome at last. */
  replaceTerminalResult(id: string, result: LocalRunResult, status: Ending): void {
    const run = this.#runs.get(id)
    if (!run || isUnderWay(run.record)) throw new Error('只有已结束的本地请求可以更新终态回执')
    this.#change(run, { result, status })
  }

  /** Binds the run to the one that the service has admitted for it, once and for all. */
  bindAdmission(id: string, { workspaceKey, ...given }: Admission): void {
    const run = this.#runs.get(id)
    if (!run) throw new Error('本地请求不存在')
    const { record } = run
    const isOrBecomes = (present: string | undefined, next: string) => present === undefined || present === next
    const isSame =
      [given.runId, given.sessionId, given.chatId].every(isId) &&
      ['CN', 'HK', 'MO', 'US'].includes(given.jurisdiction) &&
      workspaceKey === record.workspaceKey &&
      (record.sessionId.startsWith('local:') || record.sessionId === given.sessionId) &&
      isOrBecomes(record.chatId, given.chatId) &&
      isOrBecomes(record.canonicalRunId, given.runId) &&
      isOrBecomes(record.jurisdiction, given.jurisdiction)
    if (!isSame) throw new Error('本地请求准入身份不匹配')
    if (record.canonicalRunId) return
    if (!isUnderWay(record)) throw new Error('已结束的本地请求不能重新准入')
    const { runId: canonicalRunId, sessionId, chatId, jurisdiction } = given
    this.#change(run, { canonicalRunId, sessionId, chatId, jurisdiction })
  }

  /** Resolves to the record when the run has ended, however it ended. */
  async start({ id = crypto.randomUUID(), cancel, execute, ...given }: LocalRunStartOptions): Promise<LocalRunRecord> {
    if (this.#runs.has(id)) throw new Error('本地请求 ID 已存在，不能覆盖或重放')
    const { sessionId, chatId, workspaceKey, classifyResult, retainCancelledResult = false } = given
    const none = { startedAt: null, completedAt: null, result: null, error: null }
    const record = { id, sessionId, chatId, workspaceKey, status: 'queued' as const, createdAt: now(), ...none }
    const run: Run = { record, stop: new AbortController(), cancel }
    this.#runs.set(id, run)
    this.notify()
    this.#change(run, { status: 'running', startedAt: now() })
    const { signal } = run.stop
    const ending = await execute(signal).then(
      (result) => ({ status: classifyResult?.(result) ?? ('completed' as const), result, error: null }),
      (error: unknown) => ({
        status: 'failed' as const,
        result: null,
        error: error instanceof Error ? error.message : String(error),
      }),
    )
    // A cancel that is still on its way must not find the run ended.
    await run.cancelling?.catch(() => false)
    const isKept = !signal.aborted || retainCancelledResult
    this.#change(run, {
      ...ending,
      status: signal.aborted ? 'cancelled' : ending.status,
      result: isKept ? ending.result : null,
      completedAt: now(),
    })
    return { ...run.record }
  }

  /** Whoever asks meanwhile gets the answer to the first request. */
  async cancel(id: string): Promise<boolean> {
    const run = this.#runs.get(id)
    if (!run?.cancel || !isUnderWay(run.record)) return false
    run.cancelling ??= this.#stop(run, run.cancel)
    return run.cancelling
  }

  async #stop(run: Run, cancel: () => Promise<boolean>): Promise<boolean> {
    this.#change(run, { status: 'cancelling' })
    try {
      await Promise.resolve()
      const isStopped = await cancel()
      if (isStopped) {
        run.stop.abort()
        this.#change(run, { status: 'cancelled', result: null, completedAt: now() })
      }
      return isStopped
    } finally {
      run.cancelling = undefined
      if (run.record.status === 'cancelling') run.record.status = 'running'
      this.notify()
    }
  }

  #change(run: Run, change: Partial<LocalRunRecord>): void {
    Object.assign(run.record, change)
    this.notify()
  }

  notify(): void {
    const ended = [...this.#runs.values()].filter(({ record }) => !isUnderWay(record) && !isAwaitingSync(record))
    for (const { record } of ended.slice(0, -mostEnded)) this.#runs.delete(record.id)
    this.persist()
    for (const listener of this.#listeners) listener()
  }

  persist(): void {
    if (!this.storageKey) return
    try {
      this.storage?.setItem(this.storageKey, JSON.stringify(this.list()))
    } catch (error) {
      console.warn('[Agent Chat] Local runs could not be stored:', error)
    }
  }

  /** What was under way when the application ended is told as failed, never begun again. */
  restore(): void {
    for (const item of this.#stored()) {
      if (!isRecord(item) || !item.id || !item.sessionId || !item.workspaceKey) continue
      const stored = item as unknown as LocalRunRecord
      const record = isUnderWay(stored)
        ? {
            ...stored,
            status: 'failed' as const,
            error: 'Desktop 重启后该运行未自动重放，请手动重试',
            completedAt: stored.completedAt ?? now(),
          }
        : stored
      this.#runs.set(record.id, { record, stop: new AbortController() })
    }
  }

  #stored(): unknown[] {
    try {
      const stored: unknown = JSON.parse((this.storageKey && this.storage?.getItem(this.storageKey)) || '[]')
      return Array.isArray(stored) ? stored : []
    } catch {
      return []
    }
  }
}

/** The registries of the scopes used last, and of those that still have something to do. */
export class LocalRunRegistryCache {
  readonly #registries = new Map<string, LocalRunRegistry>()
  readonly #holders = new Map<LocalRunRegistry, number>()
  readonly #unscoped = new LocalRunRegistry()
  #active = this.#unscoped

  constructor(
    readonly storage: Store | undefined,
    readonly capacity = 4,
  ) {
    if (!Number.isInteger(capacity) || capacity < 1) throw new Error('Registry capacity must be positive')
  }

  get active(): LocalRunRegistry {
    return this.#active
  }

  activate(key?: string | null): LocalRunRegistry {
    this.#active = key ? (this.#registries.get(key) ?? new LocalRunRegistry(key, this.storage)) : this.#unscoped
    if (key) {
      this.#registries.delete(key)
      this.#registries.set(key, this.#active)
    }
    this.trim()
    return this.#active
  }

  /** Keeps the registry until the returned function is called. */
  retain(registry: LocalRunRegistry): () => void {
    this.#holders.set(registry, (this.#holders.get(registry) ?? 0) + 1)
    let isHeld = true
    return () => {
      if (!isHeld) return
      isHeld = false
      const left = (this.#holders.get(registry) ?? 1) - 1
      if (left > 0) this.#holders.set(registry, left)
      else this.#holders.delete(registry)
      this.trim()
    }
  }

  trim(): void {
    for (const [key, registry] of this.#registries) {
      if (this.#registries.size <= this.capacity) return
      const isInUse = registry === this.#active || this.#holders.has(registry) || registry.list().some(isUnderWay)
      if (!isInUse) this.#registries.delete(key)
    }
  }
}
