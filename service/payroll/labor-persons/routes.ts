/*
 * Serves the directory of labour persons: listing, adding, changing and deactivating. Rows pass
 * through the mapping of persons.ts on their way in and out, and changes are recorded for the
 * audit log with the values before and after. Nothing is deleted here; deactivating only sets the
 * status.
 */
import { and, asc, eq } from 'drizzle-orm'
import { endOfNumber } from '#domain/id-number.ts'
import { laborPersonsApi } from '#domain/payroll/labor-persons/api.ts'
import { can } from '../../core/access/access.ts'
import { changedValues } from '../../core/audit/audit.ts'
import type { CallOf } from '../../core/http/serve.ts'
import { existingId, notFound } from '../../core/refusal.ts'
import { checkSeen } from '../../core/seen.ts'
import { servePayroll } from '../access.ts'
import { laborPersons } from '../tables.ts'
import { addPerson, columnsOf, toPerson } from './persons.ts'

async function listPersons({ db, member, query }: CallOf<typeof laborPersonsApi.list>) {
  // Without a status in the query the condition is undefined, and persons of every status are
  // listed. The id settles the order of people with the same name.
  const rows = await db
    .select()
    .from(laborPersons)
    .where(query.status && eq(laborPersons.status, query.status))
    .orderBy(asc(laborPersons.name), asc(laborPersons.id))
    .limit(query.page_size)
  const persons = rows.map(toPerson)
  // Who can't manage this income gets only the ends of both numbers. A missing number stays as it
  // is, since && passes it through.
  if (can(member, 'classified_income:manage')) return { records: persons }
  return {
    records: persons.map((person) => ({
      ...person,
      id_card_no: person.id_card_no && endOfNumber(person.id_card_no),
      bank_account: person.bank_account && endOfNumber(person.bank_account),
    })),
  }
}

async function updatePerson({ db, params, body, now, record }: CallOf<typeof laborPersonsApi.update>) {
  const id = existingId(params.id, '劳务人员')
  // The lock keeps the row as read until the transaction ends, so `before` is truly what the
  // update replaces.
  const [before] = await db.select().from(laborPersons).where(eq(laborPersons.id, id)).for('update')
  if (!before) throw notFound('劳务人员')
  const after = { ...before, ...columnsOf(body), updatedAt: now }
  // Stands before the write, so that a refusal leaves the row untouched.
  checkSeen('该劳务人员', body.seen, toPerson(before), toPerson(after))
  await db.update(laborPersons).set(after).where(eq(laborPersons.id, id))
  record({
    action: 'update',
    entityType: 'labor_person',
    entityId: id,
    entityDescription: after.name,
    ...changedValues(toPerson(before), toPerson(after)),
  })
  return toPerson(after)
}

async function deactivatePerson({ db, params, now, record }: CallOf<typeof laborPersonsApi.deactivate>) {
  const [row] = await db
    .update(laborPersons)
    .set({ status: 'inactive', updatedAt: now })
    .where(and(eq(laborPersons.id, existingId(params.id, '劳务人员')), eq(laborPersons.status, 'active')))
    .returning()
  // Somebody already inactive matches no row either, and is answered like an unknown id.
  if (!row) throw notFound('劳务人员')
  record({ action: 'cancel', entityType: 'labor_person', entityId: row.id, entityDescription: row.name })
  return toPerson(row)
}

export const laborPersonRoutes = servePayroll(laborPersonsApi, {
  list: listPersons,
  create: ({ db, member, body, now }) => addPerson(db, member.workspaceId, body, now),
  update: updatePerson,
  deactivate: deactivatePerson,
})
