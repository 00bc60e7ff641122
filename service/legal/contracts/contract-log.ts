import type { AuditAction } from '#domain/audit/labels.ts'
import { toDecimal } from '#domain/money.ts'
import { changedValues, logAct } from '../../core/audit/audit.ts'
import type { Db } from '../../core/database/database.ts'
import type { StoredContract } from './happenings.ts'

const factsOf = (row: StoredContract) => ({
  title: row.title,
  contract_number: row.contractNumber,
  contract_type: row.contractType,
  party_a: row.partyA,
  party_b: row.partyB,
  amount: row.amount === null ? null : toDecimal(row.amount),
  currency: row.currency,
  signed_date: row.signedDate,
  effective_date: row.effectiveDate,
  expiry_date: row.expiryDate,
  status: row.status,
  remark: row.remark,
  file_name: row.fileName,
})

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
