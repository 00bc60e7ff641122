import { and, asc, eq } from 'drizzle-orm'
import { lastFour } from '#domain/id-number.ts'
import { laborPersons as contract, type LaborPerson } from '#domain/payroll/labor-persons/api.ts'
import { can } from '../../core/access.ts'
import { newId } from '../../core/ids.ts'
import { existingId, notFound } from '../../core/refusal.ts'
import type { CallOf } from '../../core/serve.ts'
import { servePayroll } from '../access.ts'
import { laborPersons } from '../tables.ts'

const toPerson = (row: typeof laborPersons.$inferSelect): LaborPerson => ({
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

const endOf = (number: string | null): string | null => number && `****${lastFour(number)}`

async function listPersons({ db, member, query }: CallOf<typeof contract.list>) {
  const rows = await db
    .select()
    .from(laborPersons)
    .where(query.status && eq(laborPersons.status, query.status))
    .orderBy(asc(laborPersons.name), asc(laborPersons.id))
    .limit(query.page_size)
  const persons = rows.map(toPerson)
  if (can(member, 'classified_income:manage')) return { records: persons }
  return {
    records: persons.map((person) => ({
      ...person,
      id_card_no: endOf(person.id_card_no),
      bank_account: endOf(person.bank_account),
    })),
  }
}

async function createPerson({ db, member, body, now, record }: CallOf<typeof contract.create>) {
  const row = {
    workspaceId: member.workspaceId,
    id: newId(now.getTime()),
    name: body.name,
    idCardNo: body.id_card_no,
    bankName: body.bank_name,
    bankAccount: body.bank_account,
    bankInstitutionCode: body.bank_institution_code,
    bankBranchCode: body.bank_branch_code,
    bankBranchName: body.bank_branch_name,
    status: 'active' as const,
    createdAt: now,
    updatedAt: now,
  }
  await db.insert(laborPersons).values(row)
  const person = toPerson(row)
  record({
    action: 'create',
    entityType: 'labor_person',
    entityId: row.id,
    entityDescription: row.name,
    newValues: { ...person },
  })
  return person
}

async function deactivatePerson({ db, params, now, record }: CallOf<typeof contract.deactivate>) {
  const [row] = await db
    .update(laborPersons)
    .set({ status: 'inactive', updatedAt: now })
    .where(and(eq(laborPersons.id, existingId(params.id, '劳务人员')), eq(laborPersons.status, 'active')))
    .returning()
  if (!row) throw notFound('劳务人员')
  record({ action: 'cancel', entityType: 'labor_person', entityId: row.id, entityDescription: row.name })
  return toPerson(row)
}

export const laborPersonRoutes = servePayroll(contract, {
  list: listPersons,
  create: createPerson,
  deactivate: deactivatePerson,
})
