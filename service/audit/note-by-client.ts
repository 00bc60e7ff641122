/*
 * Takes a client's word for something that it did, such as an export. First the record has to be
 * found, in a type that is open to the member. Then the act is filed if a client alone can know of
 * it, marked with the source `client`; otherwise it is dropped, and the answer is a success all
 * the same.
 */
import { eq } from 'drizzle-orm'
import type { auditLogsApi } from '#domain/audit/api.ts'
import { type AuditAction, type AuditEntityType, auditEntityTypesOpenTo } from '#domain/audit/labels.ts'
import { bankAccounts } from '../banking/tables.ts'
import { accounts, vouchers } from '../bookkeeping/tables.ts'
import type { Member } from '../core/access/access.ts'
import { recordAct } from '../core/audit/audit.ts'
import type { Db } from '../core/database/database.ts'
import type { CallOf } from '../core/http/serve.ts'
import { existingId, notFound } from '../core/refusal.ts'
import { exchangeRates } from '../currency/tables.ts'
import { accountingPeriods } from '../period/tables.ts'

/** Where the records stand of which a client may tell something. */
const tables = {
  journal_entry: vouchers,
  account: accounts,
  period: accountingPeriods,
  exchange_rate: exchangeRates,
  bank_account: bankAccounts,
} satisfies Partial<Record<AuditEntityType, unknown>>

/**
 * Types without a table here, such as `workspace`, fail this and end as not found.
 */
const isKept = (type: AuditEntityType): type is keyof typeof tables => Object.hasOwn(tables, type)

/** Looks, and files that the client made. Every other act the service has logged itself, or it never happened. */
const isKnownToClientAlone = (action: AuditAction): boolean => action === 'export' || /(^|_)view$/.test(action)

/**
 * A type closed to the member, a type without a table and an id that matches no row end in the
 * same refusal, so the answer doesn't tell them apart.
 */
async function findRecord(db: Db, member: Member, type: AuditEntityType, id: string): Promise<void> {
  const isOpen = auditEntityTypesOpenTo(member.permissions).includes(type)
  // A report is worked out of the books and has no record of its own.
  if (type === 'report' && isOpen) return
  // Without a table no query is made, so for a closed type the id isn't even looked at.
  const table = isKept(type) && isOpen ? tables[type] : undefined
  const [record] = table
    ? await db
        .select({ id: table.id })
        .from(table)
        .where(eq(table.id, existingId(id, '记录')))
    : []
  if (!record) throw notFound('记录')
}

export async function noteByClient({ db, member, user, origin, body, now }: CallOf<typeof auditLogsApi.note>) {
  const { p_action: action, p_entity_type: entityType, p_entity_id: entityId } = body
  // Comes before the question of who knows of the act, so a note on a record that isn't there is
  // refused whatever its action.
  await findRecord(db, member, entityType, entityId ?? '')
  if (isKnownToClientAlone(action)) {
    // `origin` is spread first, so the user, workspace and source set here win over its own.
    // Values that the client sends aren't read at all.
    const actor = { ...origin, userId: user.id, workspaceId: member.workspaceId, source: 'client' } as const
    const description = body.p_entity_description ?? undefined
    const outcome = { status: body.p_status, errorMessage: body.p_error_message ?? undefined }
    await recordAct(
      db,
      actor,
      { action, entityType, entityId: entityId ?? '', entityDescription: description },
      now,
      outcome,
    )
  }
  return { success: true as const }
}
