import { sql } from 'drizzle-orm'
import type { AuditAction, AuditEntityType, AuditSource } from '#domain/audit/labels.ts'
import { isRecord } from '#domain/records.ts'
import { beginningOf } from '#domain/text.ts'
import { changeStanding, type Db, standingOf, within } from '../database/database.ts'
import { newId } from '../ids.ts'
import { noWorkspace } from '../tables.ts'
import { auditLogs } from './tables.ts'

/** What a write tells of itself; its transaction knows who, from where and by which way. */
export interface Act {
  action: AuditAction
  entityType: AuditEntityType
  entityId?: string | undefined
  entityDescription?: string | undefined
  oldValues?: Record<string, unknown>
  newValues?: Record<string, unknown>
  /** What else belongs to it, for everybody who may read the log: never values of the record. */
  metadata?: Record<string, unknown>
  affectedRows?: number
  /** Where the log is to stand, when the request named no workspace: one that was just founded or joined. */
  workspaceId?: string
}

export interface Actor {
  userId: string | undefined
  workspaceId: string | undefined
  address: string
  requestId: string
  /** By which way it came; most is asked for by a person. */
  source?: AuditSource
}

interface Outcome {
  status: 'success' | 'failed' | 'partial'
  errorMessage?: string | undefined
}

/** The open pages of colleagues hear of it after the commit. For what the log leaves out; `logAct` says it by itself. */
export function noteChange(db: Db, kind: AuditEntityType, workspaceId = standingOf(db).workspaceId): void {
  const { changed = [], cause = '' } = standingOf(db)
  const isKnown = changed.some((one) => one.kind === kind && one.workspaceId === workspaceId)
  // What is only made for a reader others make by reading it.
  if (isKnown || !workspaceId || cause.startsWith('GET ')) return
  changeStanding(db, { changed: [...changed, { workspaceId, kind }] })
}

const isLook = ({ action }: Act): boolean => /(?:^|_)view$/.test(action)

/** Names an act where it is done, whether a screen, the assistant or a job has asked for it. */
export async function logAct(db: Db, act: Act, outcome?: Outcome): Promise<void> {
  const { now = new Date(), userId, workspaceId, address = '', requestId = '', source, logged = [] } = standingOf(db)
  if (!logged.includes(act.entityType)) changeStanding(db, { logged: [...logged, act.entityType] })
  if (outcome?.status !== 'failed' && !isLook(act)) noteChange(db, act.entityType, act.workspaceId)
  const way = source ?? (requestId ? 'request' : 'job')
  await recordAct(db, { userId, workspaceId, address, requestId, source: way }, act, now, outcome)
}

export const hasLogged = (db: Db, type: AuditEntityType): boolean => standingOf(db).logged?.includes(type) ?? false

/** For acts of somebody else than the transaction's own. */
export async function recordAct(
  db: Db,
  actor: Actor,
  { workspaceId = actor.workspaceId ?? noWorkspace, oldValues, newValues, metadata, entityDescription, ...act }: Act,
  now: Date,
  outcome: Outcome = { status: 'success' },
): Promise<void> {
  const row = {
    ...act,
    ...outcome,
    id: newId(now.getTime()),
    workspaceId,
    userId: actor.userId,
    entityDescription: entityDescription && shortened(entityDescription),
    oldValues: oldValues && toldOf(masked(oldValues)),
    newValues: newValues && toldOf(masked(newValues)),
    metadata: metadata && toldOf(metadata),
    address: actor.address,
    requestId: actor.requestId,
    source: actor.source ?? 'request',
    createdAt: now,
  }
  const write = () => db.insert(auditLogs).values(row)
  await (workspaceId === (actor.workspaceId ?? noWorkspace) ? write() : within(db, workspaceId, write))
}

const longestText = 500
/** Long enough for all permissions of a role. */
const longestList = 5000

const shortened = (text: string): string =>
  text.length > longestText ? `${beginningOf(text, longestText)}…（共${text.length}字）` : text

/** The log never shrinks: of what is long it keeps the beginning, and how long it was. */
export const toldOf = (values: Record<string, unknown>): Record<string, unknown> =>
  Object.fromEntries(
    Object.entries(values).map(([name, value]) => {
      if (typeof value === 'string') return [name, shortened(value)]
      const text = JSON.stringify(value) ?? ''
      return [name, text.length > longestList ? shortened(text) : value]
    }),
  )

/** Numbers that identify a person, a company or an account: their last four characters are enough to tell them apart. */
const identifying =
  /(?:^|_)(?:credit_code|tax_number|tax_registration_number|legal_identifier|tax_identifier|id_number|id_card|passport|bank_account|account_number|card_number|phone|mobile)(?:$|_)/
/** What opens a door is nobody's to read. */
const secret = /(?:^|_)(?:password|secret|token|credential|private_key|api_key|key_hash)(?:$|_)/

const hide = (text: string): string => (text.length > 4 ? `${'*'.repeat(text.length - 4)}${text.slice(-4)}` : '****')

/** The log is read by more people than the records it speaks of. */
export const masked = (values: Record<string, unknown>): Record<string, unknown> =>
  Object.fromEntries(Object.entries(values).map(([key, value]) => [key, maskedValue(snakeCase(key), value)]))

function maskedValue(key: string, value: unknown): unknown {
  if (Array.isArray(value)) return value.map((one) => maskedValue(key, one))
  if (isRecord(value)) return masked(value)
  if ((typeof value !== 'string' && typeof value !== 'number') || value === '') return value
  if (secret.test(key)) return '****'
  return identifying.test(key) ? hide(String(value)) : value
}

const snakeCase = (key: string): string => key.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`)

/**
 * The log only grows; the database refuses everything else. Two may still touch what stands in it, until their
 * transaction ends: a company that is erased takes its log along, and one who closes their account their name.
 */
export const openLogFor = (db: Db, reason: 'company' | 'person') =>
  db.execute(sql`select set_config('app.log_open_for', ${reason}, true)`)

/** For steps such as approving and posting, which change nothing else that people enter. */
export const statusChange = (before: string, after: string) => ({
  oldValues: { status: before },
  newValues: { status: after },
})

/** Of two states of a record, what differs between them. */
export function changedValues(
  before: object,
  after: object,
): { oldValues: Record<string, unknown>; newValues: Record<string, unknown> } {
  const old = new Map<string, unknown>(Object.entries(before))
  const changed = Object.entries(after).filter(([key, value]) => JSON.stringify(value) !== JSON.stringify(old.get(key)))
  return {
    oldValues: Object.fromEntries(changed.map(([key]) => [key, old.get(key)])),
    newValues: Object.fromEntries(changed),
  }
}
