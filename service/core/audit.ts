import { isRecord } from '#domain/records.ts'
import { type Db, within } from './database.ts'
import { newId } from './ids.ts'
import { auditLogs, noWorkspace } from './tables.ts'

/** What a handler tells about its write; the pipeline adds who, when and from where. */
export interface Act {
  action: string
  entityType: string
  entityId?: string
  entityDescription?: string
  oldValues?: Record<string, unknown>
  newValues?: Record<string, unknown>
  affectedRows?: number
  /** Where the log is to stand, when the request named no workspace: one that was just founded or joined. */
  workspaceId?: string
}

export interface Actor {
  userId: string | undefined
  workspaceId: string | undefined
  address: string
  requestId: string
}

export async function recordAct(
  db: Db,
  actor: Actor,
  { workspaceId = actor.workspaceId ?? noWorkspace, oldValues, newValues, ...act }: Act,
  now: Date,
  outcome: { status: 'success' } | { status: 'failed'; errorMessage: string } = { status: 'success' },
): Promise<void> {
  const row = {
    ...act,
    ...outcome,
    id: newId(now.getTime()),
    workspaceId,
    userId: actor.userId,
    oldValues: oldValues && masked(oldValues),
    newValues: newValues && masked(newValues),
    address: actor.address,
    requestId: actor.requestId,
    createdAt: now,
  }
  const write = () => db.insert(auditLogs).values(row)
  await (workspaceId === (actor.workspaceId ?? noWorkspace) ? write() : within(db, workspaceId, write))
}

/** Numbers that identify a person, a company or an account: their last four characters are enough to tell them apart. */
const identifying =
  /(?:^|_)(?:credit_code|tax_number|tax_registration_number|legal_identifier|tax_identifier|id_number|id_card|passport|bank_account|account_number|card_number|phone|mobile)(?:$|_)/

const hide = (text: string): string => (text.length > 4 ? `${'*'.repeat(text.length - 4)}${text.slice(-4)}` : '****')

/** The log is read by more people than the records it speaks of. */
export function masked(values: Record<string, unknown>): Record<string, unknown> {
  return Object.fromEntries(
    Object.entries(values).map(([key, value]) => {
      if (typeof value === 'string') return [key, value && identifying.test(key) ? hide(value) : value]
      return [key, isRecord(value) ? masked(value) : value]
    }),
  )
}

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
