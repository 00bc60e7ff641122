import type { LaborPerson } from '#domain/payroll/labor-persons/api.ts'
import type { NewLaborPerson } from '#domain/payroll/labor-persons/inputs.ts'
import { logAct } from '../../core/audit/audit.ts'
import type { Db } from '../../core/database/database.ts'
import { newId } from '../../core/ids.ts'
import { laborPersons } from '../tables.ts'

export const toPerson = (row: typeof laborPersons.$inferSelect): LaborPerson => ({
  id: row.id,
  name: row.name,
  id_card_no: row.idCardNo,
  bank_name: row.bankName,
  bank_account: row.bankAccount,
  bank_institution_code: row.bankInstitutionCode,
  bank_branch_code: row.bankBranchCode,
  bank_branch_name: row.bankBranchName,
  status: row.status,
})

export const columnsOf = (person: NewLaborPerson) => ({
  name: person.name,
  idCardNo: person.id_card_no,
  bankName: person.bank_name,
  bankAccount: person.bank_account,
  bankInstitutionCode: person.bank_institution_code,
  bankBranchCode: person.bank_branch_code,
  bankBranchName: person.bank_branch_name,
})

export async function addPerson(db: Db, workspaceId: string, person: NewLaborPerson, now: Date): Promise<LaborPerson> {
  const row = {
    ...columnsOf(person),
    workspaceId,
    id: newId(now.getTime()),
    status: 'active' as const,
    createdAt: now,
    updatedAt: now,
  }
  await db.insert(laborPersons).values(row)
  const added = toPerson(row)
  await logAct(db, {
    action: 'create',
    entityType: 'labor_person',
    entityId: added.id,
    entityDescription: added.name,
    newValues: { ...added },
  })
  return added
}
