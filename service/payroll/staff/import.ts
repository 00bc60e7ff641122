/*
 * Takes people from a list on to the staff and passes over those who are there already. findNew
 * makes a whole row of each person and sorts it into rows to insert or failures with a reason,
 * without writing anything. takeOn puts a hold around that check and the insert, and
 * importEmployees runs it for a request and records how many were taken on.
 */
import { sql } from 'drizzle-orm'
import { groupBy } from '#domain/groups.ts'
import { isMasked } from '#domain/id-number.ts'
import type { employeesApi, ImportOutcome } from '#domain/payroll/staff/api.ts'
import { maskedNumber, type NewEmployee } from '#domain/payroll/staff/inputs.ts'
import { isSamePerson } from '#domain/payroll/staff/same-person.ts'
import type { Db } from '../../core/database/database.ts'
import { insertRows } from '../../core/database/insert-rows.ts'
import { hold } from '../../core/hold.ts'
import type { CallOf } from '../../core/http/serve.ts'
import { employees } from '../tables.ts'
import type { EmployeeRow } from '../tax-year/index.ts'
import { newRow } from './changes.ts'

type Known = Pick<EmployeeRow, 'name' | 'idCardNo' | 'hireDate' | 'status'>

/** Whoever has left may come back later, and leave again. */
const isTwin = (known: Known, row: Known): boolean =>
  known.status === row.status &&
  isSamePerson(known, row) &&
  (row.status === 'active' || known.hireDate === row.hireDate)

/**
 * Twins are looked for first, so somebody known whose number comes masked is reported as on file
 * and not asked for the full number.
 */
function refusalOf(row: Known, known: readonly Known[]): string | undefined {
  if (known.some((one) => isTwin(one, row))) return `${row.name}已有员工档案，没有重复导入`
  return isMasked(row.idCardNo ?? '') ? `${row.name}的${maskedNumber}` : undefined
}

interface TakenOn {
  rows: EmployeeRow[]
  failures: ImportOutcome['failures']
}

/** Who of these people isn't on the staff yet. Files come back, so each row that is refused says why. */
export async function findNew(
  db: Db,
  workspaceId: string,
  people: readonly NewEmployee[],
  now: Date,
): Promise<TakenOn> {
  const sent = people.map((employee, place) => newRow(workspaceId, employee, now, place))
  const names = sql`any(${sql.param(sent.map(({ name }) => name))}::text[])`
  // Only namesakes are read, and each row is compared with those of its own name alone.
  const known = groupBy<Known, string>(
    await db.select().from(employees).where(sql`${employees.name} = ${names}`),
    ({ name }) => name,
  )
  const rows: EmployeeRow[] = []
  const failures: ImportOutcome['failures'] = []
  for (const [place, row] of sent.entries()) {
    const namesakes = known.get(row.name) ?? []
    const reason = refusalOf(row, namesakes)
    if (reason) {
      // Places count from 0, so the fourth person of a list is row 3.
      failures.push({ row: place, reason })
      continue
    }
    rows.push(row)
    // Lets a later row of the same list be recognised as a twin of this one.
    known.set(row.name, [...namesakes, row])
  }
  return { rows, failures }
}

export async function takeOn(db: Db, workspaceId: string, people: readonly NewEmployee[], now: Date): Promise<TakenOn> {
  // Has to come before findNew: two imports at once could otherwise both miss the same person and
  // insert them twice.
  await hold(db, 'employees')
  const found = await findNew(db, workspaceId, people, now)
  await insertRows(db, employees, found.rows)
  return found
}

export async function importEmployees({
  db,
  member,
  body,
  now,
  record,
}: CallOf<typeof employeesApi.import>): Promise<ImportOutcome> {
  const { rows, failures } = await takeOn(db, member.workspaceId, body.employees, now)
  record({
    action: 'import',
    entityType: 'employee',
    entityDescription: `${rows.length} 名员工`,
    affectedRows: rows.length,
  })
  return { created: rows.length, failures }
}
