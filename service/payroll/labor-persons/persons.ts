/*
 * Translates labour persons between table rows and what the API speaks, with one field mapping for
 * both directions, and adds new persons. Routes and assistant tools both add through here, so a
 * new person is stored and logged alike.
 */
import type { LaborPerson } from '#domain/payroll/labor-persons/api.ts'
import { NewLaborPerson } from '#domain/payroll/labor-persons/inputs.ts'
import { logAct } from '../../core/audit/audit.ts'
import type { Db } from '../../core/database/database.ts'
import { fieldsOf } from '../../core/fields.ts'
import { newId } from '../../core/ids.ts'
import { laborPersons } from '../tables.ts'

const typedFields = fieldsOf(NewLaborPerson)

export const toPerson = (row: typeof laborPersons.$inferSelect): LaborPerson => ({
  id: row.id,
  ...typedFields.toPayload(row),
  status: row.status,
})

export const columnsOf = (person: NewLaborPerson) => typedFields.toRow(person)

export async function addPerson(db: Db, workspaceId: string, person: NewLaborPerson, now: Date): Promise<LaborPerson> {
  const row = {
    ...columnsOf(person),
    workspaceId,
    id: newId(now.getTime()),
    status: 'active' as const,
    createdAt: now,
    updatedAt: now,
  }
  // The row is complete before it is inserted, so the answer and the audit entry are made from it
  // without reading back.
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
