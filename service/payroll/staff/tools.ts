/*
 * Lets the assistant query the staff register and propose three kinds of change to it: taking
 * people on, changing them and letting them go. A proposal runs through `preview`, which checks or
 * completes the input, and `card`, which lays it out for whoever confirms; only `apply` writes.
 * The register may change while a plan waits, so `apply` goes back to the rows instead of relying
 * on what the preview saw. Cards and changes get their rows through the same lock, which refuses
 * unknown ids.
 */
import { and, asc, count, eq, or } from 'drizzle-orm'
import { z } from 'zod'
import { accountingDay } from '#domain/dates.ts'
import { lastFour } from '#domain/id-number.ts'
import { Day } from '#domain/inputs.ts'
import { employeesApi } from '#domain/payroll/staff/api.ts'
import { EmployeeBasics, EmployeeStatuses } from '#domain/payroll/staff/inputs.ts'
import { type AgentTool, changesOf, fieldsOf, tool, unsaid, type Words } from '../../agent/index.ts'
import type { Db } from '../../core/database/database.ts'
import { contains } from '../../core/database/matching.ts'
import { refuse } from '../../core/refusal.ts'
import { mainlandCompany } from '../../tax/index.ts'
import { employees } from '../tables.ts'
import { type EmployeeRow, lockEmployees } from '../tax-year/index.ts'
import { changeEmployee, logEmployee } from './changes.ts'
import { findNew, takeOn } from './import.ts'

/* Models read along what a plan says: numbers of identity, phones and amounts are left to the register itself. */

const shown = 50
/**
 * Bounds one plan. It equals `shown`, so everybody listed by one query fits into a single batch.
 */
const most = 50

/**
 * Empty parts drop out with their separators: a department without a position gives "财务部", and
 * with neither the name is followed directly by the hire date.
 */
const inWords = ({ name, department, position, hireDate, leaveDate }: EmployeeRow): string =>
  [name, [department, position].filter(Boolean).join(' '), `${hireDate} 入职`, leaveDate && `${leaveDate} 离职`]
    .filter(Boolean)
    .join('，')

/** For cards: of two people with one name, the end of their number tells who is meant. */
const identified = (row: EmployeeRow): EmployeeRow =>
  row.idCardNo ? { ...row, name: `${row.name}（${lastFour(row.idCardNo)}）` } : row

const query = tool({
  name: 'employees.query',
  title: '查询员工档案',
  description: '按状态和文字查询员工，告诉姓名、部门、职位和入职日期',
  permission: employeesApi.list.access,
  risk: 'read',
  input: z.object({
    status: z.enum(EmployeeStatuses).optional().describe('active 在职，terminated 已离职'),
    search: z.string().trim().max(100).optional().describe('姓名、部门或职位中的文字'),
  }),
  // Leaving is looked for first and wins, because "离职员工" also matches the pattern for staff: it
  // asks for the terminated, while "员工" alone asks for the active. Pay gets a fixed sentence
  // instead of a query.
  asked: ({ sentence }) => {
    const hasLeft = sentence.has(/离职/)
    if (sentence.has(/员工档?案?|在职/) || hasLeft) return { input: { status: hasLeft ? 'terminated' : 'active' } }
    const isAboutPay = sentence.has(/工资单?|薪酬|个税|个人所得税/)
    sentence.has(/发放?/)
    sentence.days()
    return isAboutPay && '工资单、代扣个税和它们的申报情况请在“薪酬个税”中查看；工资金额不会提供给助手。'
  },
  read: async ({ db, input: { status, search } }) => {
    await mainlandCompany(db)
    // Drizzle's `and` skips undefined parts, so a status, a search, both or neither all work; with
    // neither, the whole register matches. The text need only occur in one of the three columns.
    const wanted = and(
      status && eq(employees.status, status),
      search
        ? or(
            contains(employees.name, search),
            contains(employees.department, search),
            contains(employees.position, search),
          )
        : undefined,
    )
    // Counted apart, since the rows below stop at `shown` and could not tell how many match.
    const [all] = await db.select({ total: count() }).from(employees).where(wanted)
    const rows = await db.select().from(employees).where(wanted).orderBy(asc(employees.id)).limit(shown)
    const total = all?.total ?? 0
    // With 73 matches this says that the first 50 of 73 are listed; up to 50 it stays empty. In
    // `text` below, `+` binds before `||`, so the fallback appears only when nobody matches.
    const more = total > rows.length ? `\n共 ${total} 人，以上是前 ${rows.length} 人。` : ''
    return {
      data: {
        total,
        employees: rows.map((row) => ({
          id: row.id,
          employee: inWords(row),
          id_card_ending: row.idCardNo && lastFour(row.idCardNo),
          status: row.status,
        })),
      },
      text: rows.map((row) => `- ${inWords(row)}`).join('\n') + more || '没有符合条件的员工。',
    }
  },
})

/**
 * Partial, because a change carries only the fields that it touches.
 */
type Basics = Partial<z.output<typeof EmployeeBasics>>

const words: Words<Basics> = {
  name: '姓名',
  department: '部门',
  position: '职位',
  hire_date: '入职日期',
  remark: '备注',
}

/**
 * The name already heads each entry, so it is marked as unsaid among the fields.
 */
const people = { label: '员工', words: { ...words, name: unsaid }, title: ({ name = '' }: Basics) => name }

/**
 * Brings a row into the field names of the input, so that one set of words serves new values and
 * stored ones.
 */
const basicsOf = ({ name, department, position, hireDate, remark }: EmployeeRow): Basics => ({
  name,
  department,
  position,
  hire_date: hireDate,
  remark,
})

const Joining = z.object({ employees: z.array(EmployeeBasics).min(1).max(most) })

const joinAll = tool({
  name: 'employees.create_batch',
  title: '新增员工',
  description: '新增一名或多名员工，填写姓名、入职日期、部门和职位。用户确认后才新增。',
  permission: employeesApi.create.access,
  risk: 'write',
  plan: 'create_employees',
  input: Joining,
  payload: Joining,
  preview: async ({ db, member, now, input }) => {
    await mainlandCompany(db)
    // Clashes refuse the plan here, before anybody is asked to confirm it.
    const { failures } = await findNew(db, member.workspaceId, input.employees, now)
    checkAll(failures)
    return {
      input,
      warnings: ['证件号码、手机号码和专项附加扣除请随后在“员工档案”中填写'],
    }
  },
  card: async ({ input: { employees } }) => ({
    title: `新增 ${employees.length} 名员工`,
    fields: fieldsOf({ employees: people }, { employees }),
  }),
  apply: async ({ db, member, clock, input }) => {
    await mainlandCompany(db)
    // Checked again: somebody may have entered the same person since the plan was made. The
    // refusal comes before anything is logged.
    const { rows, failures } = await takeOn(db, member.workspaceId, input.employees, clock())
    checkAll(failures)
    for (const row of rows) await logEmployee(db, row)
    return { ids: rows.map(({ id }) => id) }
  },
})

/**
 * One failure refuses the whole batch, and only the first reason is told. An empty list leaves
 * `first` undefined and passes.
 */
function checkAll([first]: readonly { reason: string }[]): void {
  if (first) throw refuse(409, 'EMPLOYEE_EXISTS', first.reason)
}

const EmployeeId = z.uuid('请先查询员工档案并选择员工')
/**
 * `partial` has to come before `extend`: the other way round the id would become optional too.
 */
const Changing = z.object({
  employees: z
    .array(EmployeeBasics.partial().extend({ id: EmployeeId }))
    .min(1)
    .max(most),
})

const changeAll = tool({
  name: 'employees.update_batch',
  title: '更新员工信息',
  description: '修改一名或多名员工的姓名、部门、职位、入职日期或备注。用户确认后才修改。',
  permission: employeesApi.update.access,
  risk: 'write',
  plan: 'update_employees',
  input: Changing,
  payload: Changing,
  // Nothing is looked up here; an unknown id is refused when the card fetches its rows.
  preview: async ({ input }) => ({ input, subjects: input.employees.map(({ id }) => `employee ${id}`) }),
  card: async ({ db, input: { employees } }) => {
    const staff = await chosen(
      db,
      employees.map(({ id }) => id),
    )
    return {
      title: `修改 ${employees.length} 名员工的信息`,
      fields: [
        {
          label: '员工',
          entries: employees.flatMap(({ id, ...changes }) => {
            const row = staff.get(id)
            // The heading shows the person as stored, so a new name appears among the changes and
            // not in the title.
            return row ? [{ title: inWords(identified(row)), fields: changesOf(words, changes, basicsOf(row)) }] : []
          }),
        },
      ],
    }
  },
  apply: async ({ db, member, clock, input }) => {
    const ids = input.employees.map(({ id }) => id)
    await mainlandCompany(db)
    // All rows are locked at once, before the loop. Locking them one by one in the order given
    // could leave two batches with the same people waiting for each other.
    await lockEmployees(db, ids)
    for (const { id, ...changes } of input.employees) await changeEmployee({ db, member, now: clock() }, id, changes)
    return { ids }
  },
})

const Leaving = z.object({
  ids: z.array(EmployeeId).min(1).max(most),
  leave_date: Day.optional().describe('离职日期，默认今天'),
})

const letAllGo = tool({
  name: 'employees.terminate_batch',
  title: '办理离职',
  description: '为一名或多名在职员工办理离职。用户确认后才办理。',
  permission: 'employees:terminate',
  risk: 'write',
  plan: 'terminate_employees',
  input: Leaving,
  payload: Leaving,
  preview: async ({ db, now, input }) => {
    // The day is fixed in the plan: proposed on 30 November and confirmed on 2 December, it
    // remains 30 November, as the card showed.
    const leave_date = input.leave_date ?? accountingDay(now)
    const staff = await chosen(db, input.ids)
    // A single person who has left already refuses the whole batch, and the message names them.
    const gone = [...staff.values()].find(({ status }) => status !== 'active')
    if (gone) throw refuse(409, 'CONFLICT', `${gone.name}已经离职，无需再次办理`)
    return { input: { ...input, leave_date }, subjects: input.ids.map((id) => `employee ${id}`) }
  },
  card: async ({ db, input: { ids, leave_date } }) => {
    // Counted from the map, so an id given twice is one person in the title. `identified` runs
    // before `basicsOf`, which carries the extended name into the entry.
    const staff = [...(await chosen(db, ids)).values()].map(identified)
    return {
      title: `为 ${staff.length} 名员工办理离职，历史工资单会保留`,
      fields: [
        { label: '离职日期', value: leave_date ?? '' },
        ...fieldsOf({ employees: people }, { employees: staff.map(basicsOf) }),
      ],
    }
  },
  apply: async ({ db, member, clock, input: { ids, leave_date } }) => {
    await mainlandCompany(db)
    await lockEmployees(db, ids)
    for (const id of ids) await changeEmployee({ db, member, now: clock() }, id, { status: 'terminated', leave_date })
    return { ids }
  },
})

/**
 * Rows come back by id and not in the order asked for. An id without a row throws instead of being
 * left out, so callers may count on finding each person.
 */
async function chosen(db: Db, ids: readonly string[]): Promise<ReadonlyMap<string, EmployeeRow>> {
  await mainlandCompany(db)
  return lockEmployees(db, ids)
}

export const staffTools: AgentTool[] = [query, joinAll, changeAll, letAllGo]
