import type { AuditAction } from '#domain/audit/labels.ts'
import { changedValues, logAct } from '../../core/audit/audit.ts'
import type { Db } from '../../core/database/database.ts'
import { fields } from '../../core/fields.ts'
import type { StoredContract } from './happenings.ts'

const factsOf = fields(
  'title contract_number contract_type party_a party_b amount currency signed_date effective_date expiry_date',
  'status remark file_name',
).toPayload

/** More people read the log than may know a wage, so of labour contracts it keeps what happened and no values. */
export function logContract(db: Db, action: AuditAction, after: StoredContract, before?: StoredContract) {
  const isOpen = after.contractType !== 'labor' && before?.contractType !== 'labor'
  const values = before
    ? changedValues(factsOf(before), factsOf(after))
    : { [action === 'delete' ? 'oldValues' : 'newValues']: factsOf(after) }
  return logAct(db, {
    action,
    entityType: 'contract',
    entityId: after.id,
    entityDescription: [after.contractNumber, after.title].filter(Boolean).join(' '),
    ...(isOpen && values),
  })
}
