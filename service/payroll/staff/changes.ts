import { eq } from 'drizzle-orm'
import { accountingDay, type Day, yearOf } from '#domain/dates.ts'
import { toCents } from '#domain/money.ts'
import type { Employee, employeesApi } from '#domain/payroll/staff/api.ts'
import { type EmployeePatch, leftTooEarly, type NewEmployee } from '#domain/payroll/staff/inputs.ts'
import { can, denied, type Member, membersWho } from '../../core/access/access.ts'
import { changedValues, logAct } from '../../core/audit/audit.ts'
import { clashesWith, type Db } from '../../core/database/database.ts'
import { fields } from '../../core/fields.ts'
import type { CallOf } from '../../core/http/serve.ts'
import { newId } from '../../core/ids.ts'
import { existingId, notFound, refuse } from '../../core/refusal.ts'
import { checkSeen } from '../../core/seen.ts'
import { users } from '../../core/tables.ts'
import { seesPayroll } from '../access.ts'
import { employees } from '../tables.ts'
import { type EmployeeRow, lockEmployees, recalculateYear } from '../tax-year/index.ts'
import { toEmployee } from './staff.ts'

const amount = (typed: string | undefined) => (typed === undefined ? undefined : toCents(typed || '0'))

const plainFields = fields(
  'name id_card_type id_card_no mobile_phone department position employment_type hire_date nationality is_resident',
  'is_cumulative remark',
)

/** The columns that a form or a file names; the others keep what they hold. */
const columnsOf = (sent: EmployeePatch) => ({
  ...plainFields.toRow(sent),
  monthlySpecialDeduction: amount(sent.monthly_special_deduction),
  openingCumulativeTaxable: amount(sent.opening_cumulative_taxable),
  openingCumulativeTax: amount(sent.opening_cumulative_tax),
})

/** Who has left has a day on which they did, and who has none is still here. */
function employmentOf(
  { status, leave_date: day = null }: Pick<EmployeePatch, 'status' | 'leave_date'>,
  today: Day,
): Pick<EmployeeRow, 'status' | 'leaveDate'> {
  if (status === 'terminated') return { status, leaveDate: day ?? today }
  return { status: day && day <= today ? 'terminated' : 'active', leaveDate: day }
}

const unsaid = {
  idCardType: '居民身份证',
  idCardNo: null,
  mobilePhone: null,
  department: null,
  position: null,
  employmentType: 'employee',
  nationality: 'CHN',
  isResident: true,
  monthlySpecialDeduction: 0n,
  isCumulative: true,
  openingCumulativeTaxable: 0n,
  openingCumulativeTax: 0n,
  remark: null,
  linkedUserId: null,
} satisfies Partial<EmployeeRow>

const said = <Columns extends object>(columns: Columns) =>
  Object.fromEntries(Object.entries(columns).filter(([, value]) => value !== undefined)) as {
    [Name in keyof Columns]?: Exclude<Columns[Name], undefined>
  }

/** Whole, since rows of an import have to name the same columns. */
export const newRow = (workspaceId: string, sent: NewEmployee, now: Date, place = 0): EmployeeRow => ({
  ...unsaid,
  ...said(columnsOf(sent)),
  ...employmentOf({ status: sent.status, leave_date: sent.leave_date ?? null }, accountingDay(now)),
  workspaceId,
  // Begins with the time, so that people stay in the order in which a file names them.
  id: newId(now.getTime() + place),
  name: sent.name,
  hireDate: sent.hire_date,
  createdAt: now,
  updatedAt: now,
})

const clashes = {
  employees_number: '已有姓名和证件号码相同的在职员工，请直接编辑原档案',
  employees_hire_date: '已有姓名和入职日期相同的在职员工；如果不是同一人，请填写证件号码',
  employees_user: '该账号已绑定其他员工，请先核对邮箱',
}

async function refusingTwins<T>(write: () => Promise<T>): Promise<T> {
  try {
    return await write()
  } catch (error) {
    for (const [index, message] of Object.entries(clashes))
      if (clashesWith(error, index)) throw refuse(409, 'EMPLOYEE_EXISTS', message)
    throw error
  }
}

/** Names in the audit log who was taken on or changed. */
export const logEmployee = (db: Db, row: EmployeeRow, before?: EmployeeRow): Promise<void> =>
  logAct(db, {
    action: before ? 'update' : 'create',
    entityType: 'employee',
    entityId: row.id,
    entityDescription: row.name,
    ...(before
      ? changedValues(toEmployee(before, true), toEmployee(row, true))
      : { newValues: { ...toEmployee(row, true) } }),
  })

export async function createEmployee({ db, member, body, now }: CallOf<typeof employeesApi.create>) {
  const [row] = await refusingTwins(() =>
    db
      .insert(employees)
      .values(newRow(member.workspaceId, body, now))
      .returning(),
  )
  if (!row) throw notFound('员工档案')
  await logEmployee(db, row)
  return toEmployee(row, seesPayroll(member))
}

/** The account that is to show somebody's payslips; it belongs to the company already. */
async function accountOf(db: Db, email: string, now: Date): Promise<string> {
  const [account] = await db.select({ id: users.id }).from(users).where(eq(users.email, email))
  const members = await membersWho(db, 'payroll:payslip_view', now)
  if (!account || !members.includes(account.id))
    throw refuse(422, 'VALIDATION_ERROR', '该邮箱不是本工作区的有效成员，请先在团队成员中邀请')
  return account.id
}

interface Editing {
  db: Db
  member: Member
  now: Date
}

/** Whether somebody leaves or comes back, which takes a right of its own. */
function stayAfter(
  { member, now }: Editing,
  before: EmployeeRow,
  body: EmployeePatch,
): Partial<Pick<EmployeeRow, 'status' | 'leaveDate'>> {
  if (body.status === undefined && body.leave_date === undefined) return {}
  // A screen that was open for long would move the day on which they left.
  if (body.status === 'terminated' && before.status === 'terminated')
    throw refuse(409, 'CONFLICT', `${before.name}已于 ${before.leaveDate} 离职，无需再次办理`)
  const employment = employmentOf(body, accountingDay(now))
  if (employment.status !== before.status && !can(member, 'employees:terminate')) throw denied('PERMISSION_NOT_GRANTED')
  return employment
}

/** Whoever edits the register without seeing pay could otherwise bind themselves to a colleague, and read the payslips. */
async function accountAfter({ db, member, now }: Editing, { linked_user_email: email }: EmployeePatch) {
  if (email === undefined) return {}
  if (!seesPayroll(member)) throw denied('PERMISSION_NOT_GRANTED')
  return { linkedUserId: email && (await accountOf(db, email, now)) }
}

export async function changeEmployee(
  editing: Editing,
  id: string,
  { seen, ...body }: EmployeePatch & { seen?: object | undefined },
): Promise<EmployeeRow> {
  const { db, member, now } = editing
  const before = (await lockEmployees(db, [id])).get(id)
  if (!before) throw notFound('员工档案')
  const next = { ...columnsOf(body), ...stayAfter(editing, before, body), ...(await accountAfter(editing, body)) }
  const { hireDate = before.hireDate, leaveDate = before.leaveDate } = next
  if (leaveDate && leaveDate < hireDate) throw refuse(422, 'VALIDATION_ERROR', leftTooEarly)
  const [after] = await refusingTwins(() =>
    db
      .update(employees)
      .set({ ...next, updatedAt: now })
      .where(eq(employees.id, id))
      .returning(),
  )
  if (!after) throw notFound('员工档案')
  const seesPay = seesPayroll(member)
  checkSeen(`${before.name}的档案`, seen, toEmployee(before, seesPay), toEmployee(after, seesPay))
  // Days of joining and leaving, opening amounts and the rest decide the tax of wages that aren't posted yet.
  await recalculateYear(db, [id], Math.min(yearOf(before.hireDate), yearOf(hireDate)), now)
  await logEmployee(db, after, before)
  return after
}

export async function updateEmployee(call: CallOf<typeof employeesApi.update>): Promise<Employee> {
  const after = await changeEmployee(call, existingId(call.params.id, '员工档案'), call.body)
  return toEmployee(after, seesPayroll(call.member))
}
