/*
 * Adds and changes entries of withheld income, whatever their register. Both ways hold the tax
 * years concerned first, then write the draft, then let workOut settle the tax, and read the row
 * again for the answer. The order matters: tax is worked out from stored entries, so the holds
 * must be in place before anything is written. Only drafts can be changed, and the status is part
 * of the update's own condition.
 */
import { and, asc, eq, inArray } from 'drizzle-orm'
import { accountingDay, monthOf } from '#domain/dates.ts'
import { entityOf, type IncomeContract } from '#domain/payroll/registers/api.ts'
import { incomeEntry, type TypedIncome } from '#domain/payroll/registers/inputs.ts'
import type { IncomeRegister, IncomeValues } from '#domain/payroll/registers/register.ts'
import { changedValues, logAct } from '../../core/audit/audit.ts'
import { clashesWith, type Db } from '../../core/database/database.ts'
import { insertRows } from '../../core/database/insert-rows.ts'
import { hold } from '../../core/hold.ts'
import { check } from '../../core/http/input.ts'
import type { CallOf } from '../../core/http/serve.ts'
import { newId } from '../../core/ids.ts'
import { existingId, notFound, refuse } from '../../core/refusal.ts'
import { checkSeen } from '../../core/seen.ts'
import { laborPersons, withheldIncome } from '../tables.ts'
import { type EmployeeRow, lockEmployees } from '../tax-year/index.ts'
import { columnsOf, type IncomeRow, toEntry, valuesOf } from './entries.ts'
import { workOut } from './work-out.ts'

/** An entry as the audit log names it. */
export const subjectOf = (register: IncomeRegister, { id }: Pick<IncomeRow, 'id'>) => ({
  entityType: entityOf(register),
  entityId: id,
  entityDescription: `${register.texts.entry}记录`,
})

/** Holds the tax years that a change touches. Payees who aren't on the staff have no row to lock, so they share one. */
export async function holdYears(
  db: Db,
  { kind, isByYear }: IncomeRegister,
  employeeIds: readonly (string | null)[],
): Promise<ReadonlyMap<string, EmployeeRow>> {
  const ids = employeeIds.flatMap((id) => id ?? [])
  // Needed only if nobody in the change is on the staff and the register counts by year; otherwise
  // the locked employee rows do the work.
  if (ids.length === 0 && isByYear) await hold(db, `income ${kind}`)
  return lockEmployees(db, ids)
}

export async function readRow(db: Db, { kind, texts }: IncomeRegister, id: string): Promise<IncomeRow> {
  // The kind is part of the condition, so an entry of another register counts as not found.
  const [row] = await db
    .select()
    .from(withheldIncome)
    .where(and(eq(withheldIncome.id, existingId(id, `${texts.entry}记录`)), eq(withheldIncome.kind, kind)))
  if (!row) throw notFound(`${texts.entry}记录`)
  return row
}

/**
 * Used for locking as well as for updating, so an entry posted in the meantime matches nothing and
 * the update returns no row.
 */
export const isDraft = (id: string) => and(eq(withheldIncome.id, id), eq(withheldIncome.status, 'draft'))

/** Changes that came in between are refused, and never undone. */
export const noDraft = () => refuse(409, 'INCOME_NOT_DRAFT', '只有草稿可以修改、删除或过账；已过账的记录请冲销其凭证')

async function refusingTwins<Result>(write: () => Promise<Result>): Promise<Result> {
  try {
    return await write()
  } catch (error) {
    // Only a clash with this one constraint gets the friendly refusal; other errors pass through
    // unchanged.
    if (!clashesWith(error, 'withheld_income_pension_deduction')) throw error
    throw refuse(409, 'INCOME_EXISTS', '该员工本期已有个人养老金扣除记录，请直接编辑原记录')
  }
}

/** Adds entries as drafts, all of them or none, and tells how they stand once their tax is known. */
export async function addEntries(
  db: Db,
  register: IncomeRegister,
  workspaceId: string,
  entries: readonly IncomeValues[],
  now: Date,
): Promise<IncomeRow[]> {
  // An empty employee_id, as a form sends it, counts as no employee.
  await holdYears(
    db,
    register,
    entries.map(({ employee_id }) => (typeof employee_id === 'string' && employee_id ? employee_id : null)),
  )
  // Used for entries that give neither a period nor a day.
  const month = monthOf(accountingDay(now))
  const rows = entries.map((entry, place) => ({
    ...columnsOf(register, entry, month),
    ...unknownFigures,
    workspaceId,
    // Begins with the time, so that entries stay in the order of their file.
    id: newId(now.getTime() + place),
    kind: register.kind,
    status: 'draft' as const,
    postingId: null,
    createdAt: now,
    updatedAt: now,
  }))
  // Comes before the insert, so that an unknown person is refused as not found and no entry is
  // written.
  await checkPersons(db, rows)
  await refusingTwins(() => insertRows(db, withheldIncome, rows))
  await workOut(db, register, rows, now)
  // Read again because `rows` still holds zeros for the tax figures. Sorting by id restores the
  // order of `entries`, since the third one, for instance, has an id made from a time 2 ms after
  // the first.
  return db
    .select()
    .from(withheldIncome)
    .where(
      inArray(
        withheldIncome.id,
        rows.map(({ id }) => id),
      ),
    )
    .orderBy(asc(withheldIncome.id))
}

async function checkPersons(db: Db, rows: readonly Pick<IncomeRow, 'laborPersonId'>[]): Promise<void> {
  const ids = [...new Set(rows.flatMap(({ laborPersonId }) => laborPersonId ?? []))]
  // Ids are made distinct first, so a person paid twice counts once. Two ids of which one is
  // unknown give 2 > 1 and are refused; no ids at all give 0 > 0 and pass.
  if (ids.length > (await db.$count(laborPersons, inArray(laborPersons.id, ids)))) throw notFound('劳务人员')
}

const unknownFigures = { taxableIncome: 0n, incomeTax: 0n, netPayment: 0n }

/**
 * Adds a single entry and logs it. The log is written here and not in addEntries, so whoever calls
 * addEntries directly has to record the act.
 */
export async function addEntry(db: Db, register: IncomeRegister, workspaceId: string, sent: IncomeValues, now: Date) {
  const [row] = await addEntries(db, register, workspaceId, [sent], now)
  if (!row) throw notFound(`${register.texts.entry}记录`)
  const entry = await toEntry(db, register, row)
  await logAct(db, { action: 'create', ...subjectOf(register, row), newValues: { ...entry } })
  return entry
}

export const createEntry =
  (register: IncomeRegister) =>
  ({ db, member, body, now }: CallOf<IncomeContract['create']>) =>
    addEntry(db, register, member.workspaceId, body, now)

/** An entry with what is sent of it; some of it is said only once. */
function changedEntry(register: IncomeRegister, row: IncomeRow, sent: TypedIncome): IncomeValues {
  const known = valuesOf(register, row)
  const fixed = register.fields.filter(({ isFixed }) => isFixed).map(({ name }) => [name, known[name]])
  // The order of spreading decides: what is sent replaces what is known, and fixed fields come
  // last, so a new value for one of them is ignored. The whole entry is then checked, not just the
  // part that was sent.
  return check(incomeEntry(register), { ...known, ...sent, ...Object.fromEntries(fixed) })
}

export const updateEntry =
  (register: IncomeRegister) =>
  async ({ db, params, body, now, record }: CallOf<IncomeContract['update']>) => {
    // A first look without a lock, only to learn which employees are concerned: the present one
    // and the one the entry may move to. Nothing else from this read is used for the change but
    // the id.
    const found = await readRow(db, register, params.id)
    const { employee_id } = changedEntry(register, found, body)
    await holdYears(db, register, [found.employeeId, typeof employee_id === 'string' ? employee_id : null])
    // Somebody else may have been faster.
    await db.select({ id: withheldIncome.id }).from(withheldIncome).where(isDraft(found.id)).for('update')
    // Read afresh now that the locks are held; the change is built on this row and not on `found`.
    const before = await readRow(db, register, found.id)
    const old = await toEntry(db, register, before)
    // An entry left without period and day keeps the month it had, where a new one would get the
    // current month.
    const columns = columnsOf(register, changedEntry(register, before, body), before.period)
    await checkPersons(db, [columns])
    const [row] = await refusingTwins(() =>
      db
        .update(withheldIncome)
        .set({ ...columns, updatedAt: now })
        .where(isDraft(before.id))
        .returning(),
    )
    if (!row) throw noDraft()
    // Compares only what the form holds. Tax figures that moved because of another entry therefore
    // don't count as a change.
    checkSeen(`该${register.texts.entry}记录`, body.seen, valuesOf(register, before), valuesOf(register, row))
    // Whoever it was about before has one payment less.
    await workOut(db, register, [before, row], now)
    // The row returned by the update is older than workOut, so it is read once more for the new
    // figures to reach the answer and the log.
    const entry = await toEntry(db, register, await readRow(db, register, row.id))
    record({
      action: 'update',
      ...subjectOf(register, row),
      ...changedValues(old, entry),
    })
    return entry
  }
