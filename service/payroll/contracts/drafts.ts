/*
 * Turns a wizard's draft into a contract in the register. Text and terms are worked out first; a
 * single statement then inserts them or updates the contract with the same workspace and draft id,
 * and the audit log is told which of the two happened.
 */
import { and, eq, sql } from 'drizzle-orm'
import { monthlyPay } from '#domain/payroll/contracts/check.ts'
import type { LaborContractDraft } from '#domain/payroll/contracts/draft.ts'
import { laborContractText } from '#domain/payroll/contracts/text.ts'
import { logAct } from '../../core/audit/audit.ts'
import type { Db } from '../../core/database/database.ts'
import { newId } from '../../core/ids.ts'
import { employees, laborContracts } from '../tables.ts'

async function employeeOf(db: Db, draft: LaborContractDraft): Promise<string | null> {
  // A name alone could fit several people, so without an ID number no employee is linked. If no
  // employee has both, the contract is stored unlinked as well.
  if (!draft.employee_id_card) return null
  const [employee] = await db
    .select({ id: employees.id })
    .from(employees)
    .where(and(eq(employees.name, draft.employee_name), eq(employees.idCardNo, draft.employee_id_card)))
  return employee?.id ?? null
}

/** Puts a contract into the register. The wizard that it comes from changes this one when it composes it anew. */
export async function storeDraft(
  db: Db,
  workspaceId: string,
  draft: LaborContractDraft,
  now: Date,
): Promise<{ id: string; content: string }> {
  const content = laborContractText(draft)
  // Insert and update both set these. The id, `draftId` and `createdAt` are kept out, so composing
  // anew preserves them.
  const terms = {
    employeeId: await employeeOf(db, draft),
    employeeName: draft.employee_name,
    idCardNo: draft.employee_id_card || null,
    contractType: draft.contract_type,
    position: draft.position,
    monthlySalary: monthlyPay(draft),
    startDate: draft.start_date,
    endDate: draft.contract_type === 'fixed_term' ? draft.end_date : null,
    content,
    updatedAt: now,
  }
  // Null falls outside the `targetWhere` condition, so a draft without an id adds a new contract
  // each time.
  const draftId = draft.draft_id ?? null
  // Being one statement, it leaves no gap in which two requests could both insert. In Postgres a
  // newly inserted row has an `xmax` of 0, while one updated on conflict doesn't; `isNew` rests on
  // that.
  const [stored] = await db
    .insert(laborContracts)
    .values({ ...terms, workspaceId, id: newId(), draftId, createdAt: now })
    .onConflictDoUpdate({
      target: [laborContracts.workspaceId, laborContracts.draftId],
      targetWhere: sql`draft_id is not null`,
      set: terms,
    })
    .returning({ id: laborContracts.id, isNew: sql<boolean>`xmax = 0` })
  if (!stored) throw new Error('the contract was not stored')
  await logAct(db, {
    action: stored.isNew ? 'create' : 'update',
    entityType: 'labor_contract',
    entityId: stored.id,
    entityDescription: draft.employee_name,
    newValues: { contract_type: terms.contractType, start_date: terms.startDate, end_date: terms.endDate },
  })
  return { id: stored.id, content }
}
