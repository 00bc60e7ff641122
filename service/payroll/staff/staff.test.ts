/*
 * Tests the staff register through requests to a test house, from rights and refusals to imports,
 * tax and the export. The tests share one workspace and run in order, so the staff grows from one
 * to the next. Totals are therefore compared with what was there before, and people are looked up
 * by name or place.
 */
import { writeFileSync } from 'node:fs'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { type SystemRole, SystemRoles } from '#domain/permissions.ts'
import { readTable } from '../../file-formats/index.ts'
import { type Caller, openHouse } from '../../testing/house.ts'
import { temporaryFolder } from '../../testing/temporary-folder.ts'

const house = await openHouse()
const folder = temporaryFolder('staff')
afterAll(folder.remove)
const owner = await house.owner()
/**
 * One member for each system role, all in the owner's workspace, so that only their rights tell
 * them apart.
 */
const as = Object.fromEntries(
  await Promise.all(SystemRoles.map(async (role) => [role, await house.memberOf(owner.workspaceId, role)])),
) as Record<SystemRole, Required<Caller>>

/**
 * The digits 19491231 are the day of birth, and the 17th digit, 2, is even, which stands for a
 * woman. The export test expects both.
 */
const number = '11010519491231002X'
const zhang = {
  name: '张三',
  id_card_no: number,
  mobile_phone: '13800138000',
  department: '财务部',
  hire_date: '2026-03-01',
  monthly_special_deduction: '1500',
  opening_cumulative_taxable: '-30000',
}

const create = (body: object, caller: Caller = owner) => house.request('POST /api/employees', caller, body)
const patch = (id: string, body: object, caller: Caller = owner) =>
  house.request(`PATCH /api/employees/${id}`, caller, body)
const listAs = (caller: Caller, query = '') => house.request(`GET /api/employees${query}`, caller)

let zhangId = ''
// Zhang San has to exist before the tests: the roles look at them, the twin case clashes with them
// and the export finds them.
beforeAll(async () => {
  const { status, body } = await create(zhang)
  expect(status).toBe(200)
  zhangId = body.id
})

it.each<[SystemRole, 'all' | 'names' | 'nothing']>([
  ['admin', 'all'],
  ['finance_specialist', 'all'],
  ['member', 'names'],
  ['tax_specialist', 'names'],
  ['viewer', 'names'],
  ['legal_specialist', 'nothing'],
  ['employee', 'nothing'],
])('a member of role %s sees of the staff: %s', async (role, seen) => {
  const { status, body } = await listAs(as[role])
  expect(status).toBe(seen === 'nothing' ? 403 : 200)
  if (seen === 'nothing') return
  // Nobody else has been taken on yet, so the first person is Zhang San.
  const [person] = body.employees
  expect(person).toMatchObject({ name: '张三', department: '财务部' })
  expect(person.id_card_no).toBe(seen === 'all' ? number : '****002X')
  // These fields have to be missing altogether for those who may not see pay; an empty value would
  // fail the test.
  const pay = ['mobile_phone', 'monthly_special_deduction', 'opening_cumulative_taxable', 'opening_cumulative_tax']
  expect(pay.filter((field) => field in person)).toEqual(seen === 'all' ? pay : [])
})

// The answer to a change passes through toEmployee with the caller's right, just as the list does.
it('answers whoever edits without a right to the payroll with no more than the list shows them', async () => {
  const { body } = await patch(zhangId, { position: '会计' }, as.member)
  expect(body).toMatchObject({ position: '会计', id_card_no: '****002X' })
  expect(body).not.toHaveProperty('mobile_phone')
})

// The last case differs from the stored number by a space and a small x. It has to be recognised
// as the same person, hence 409 and not 422.
it.each<[string, object, number]>([
  ['a blank name', { name: ' ', hire_date: '2026-01-01' }, 422],
  ['no day of joining', { name: '李四' }, 422],
  ['a masked number', { name: '李四', hire_date: '2026-01-01', id_card_no: '**************1234' }, 422],
  ['somebody who left before they came', { name: '李四', hire_date: '2026-02-01', leave_date: '2026-01-31' }, 422],
  ['the same name and number, typed in another way', { ...zhang, id_card_no: ' 11010519491231002x' }, 409],
])('refuses %s', async (_, body, status) => expect((await create(body)).status).toBe(status))

// Each request builds on the state that the one before it left, so their order matters.
it('lets people go and come back, each with the right for it', async () => {
  const { body } = await create({ name: '李四', hire_date: '2026-01-01' })
  const letGo = { status: 'terminated' }
  const permission_codes = ['employees:view', 'employees:edit']
  // The clerk may edit but lacks employees:terminate, so the 403s below come from that missing
  // right.
  await house.request('POST /api/workspace-roles', owner, { name: 'clerk', display_name: '文员', permission_codes })
  const clerk = await house.memberOf(owner.workspaceId, 'clerk' as SystemRole)
  expect((await patch(body.id, letGo, clerk)).status).toBe(403)
  // No day was sent, so employmentOf fills in the accounting day, 2026-12-23 by the clock of the
  // house.
  expect((await patch(body.id, letGo)).body).toMatchObject({ status: 'terminated', leave_date: '2026-12-23' })
  // Who has left can't be let go again, even with another day.
  expect((await patch(body.id, { ...letGo, leave_date: '2026-12-31' })).status).toBe(409)
  // Clearing the day would make the person active again, and that change of status needs the right
  // too.
  expect((await patch(body.id, { leave_date: null }, clerk)).status).toBe(403)
  expect((await patch(body.id, { leave_date: null })).body).toMatchObject({ status: 'active', leave_date: null })
  // The day is still ahead of 2026-12-23, so the status stays active and the clerk may enter it.
  expect((await patch(body.id, { leave_date: '2026-12-31' }, clerk)).body).toMatchObject({ status: 'active' })
  // One day before they joined on 2026-01-01.
  expect((await patch(body.id, { leave_date: '2025-12-31' })).status).toBe(422)
})

it('shows payslips to one account each, of a member', async () => {
  const [one, two] = await Promise.all(
    ['赵一', '钱二'].map(async (name) => (await create({ name, hire_date: '2026-01-01' })).body),
  )
  const { rows } = await house.superuser.query('select email from users where id = $1', [as.employee.id])
  // Capitals check that an account is found however its address is typed.
  const email = rows[0].email.toUpperCase()
  const stranger = await house.person('fremd@example.com')
  expect(stranger.id).toBeTruthy()
  expect((await patch(one.id, { linked_user_email: 'fremd@example.com' })).status).toBe(422)
  expect((await patch(one.id, { linked_user_email: email })).body.linked_user_id).toBe(as.employee.id)
  // The account is bound to the first person still, and an account can show the payslips of one
  // only.
  expect((await patch(two.id, { linked_user_email: email })).status).toBe(409)
  // null unbinds the account, which frees it for the second person below.
  expect((await patch(one.id, { linked_user_email: null })).body.linked_user_id).toBeNull()
  expect((await patch(two.id, { linked_user_email: email })).status).toBe(200)
})

it('lets nobody who may only edit the register bind themselves to the payslips of a colleague', async () => {
  const member = await house.memberOf(owner.workspaceId, 'member')
  const { body } = await house.request('POST /api/employees', owner, { name: '郑总', hire_date: '2026-01-01' })
  const { rows } = await house.superuser.query('select email from users where id = $1', [member.id])
  const edit = (patch: object) => house.request(`PATCH /api/employees/${body.id}`, member, patch)
  // Shows that this member may edit the person at all, so the 403 below is about the account
  // alone.
  expect((await edit({ position: '总经理' })).status).toBe(200)
  expect((await edit({ linked_user_email: rows[0].email })).status).toBe(403)
})

const imports = (rows: object[]) => house.request('POST /api/employees/batch', owner, { employees: rows })

it('takes nobody on twice, whichever file names them', async () => {
  house.later(10)
  const total = async () => (await listAs(owner)).body.pagination.total
  const before = await total()
  // The first two share a name but not a number, so both are taken on. The second 周四 repeats the
  // first, 吴五 has left already and still counts as new, and 郑六 comes with a masked number. That
  // makes 4 created, with rows 3 and 5 refused.
  const people = [
    { name: '孙三', hire_date: '2026-01-01', id_card_no: '440524188001010014' },
    { name: '孙三', hire_date: '2026-01-01', id_card_no: '440524188001010022' },
    { name: '周四', hire_date: '2026-01-01' },
    { name: '周四', hire_date: '2026-01-01' },
    { name: '吴五', hire_date: '2025-01-01', leave_date: '2026-05-31', status: 'terminated' },
    { name: '郑六', hire_date: '2026-01-01', id_card_no: '**************0014' },
  ]
  const first = await imports(people)
  expect(first.body).toMatchObject({ created: 4, failures: [{ row: 3 }, { row: 5 }] })
  expect(first.body.failures[1].reason).toContain('完整号码')
  // The same people with only the last four digits of their numbers, as a file with masked numbers
  // would bring them back.
  const masked = people.map((person) => ({
    ...person,
    ...('id_card_no' in person && { id_card_no: `****${String(person.id_card_no).slice(-4)}` }),
  }))
  // Sent at the same time, so that the two imports compete. Both have to find everybody on file,
  // and 郑六 is refused again for the mask.
  const [again, atOnce] = await Promise.all([imports(people), imports(masked)])
  expect([again.body.created, atOnce.body.created]).toEqual([0, 0])
  expect(await total()).toBe(before + 4)
  const { body } = await listAs(owner)
  // Their ids begin with the time plus the place in the file, which keeps them in its order.
  expect(body.employees.slice(-4).map(({ name }: { name: string }) => name)).toEqual(['孙三', '孙三', '周四', '吴五'])
  // The owner gets numbers in full, so an asterisk would mean that a masked one had been stored.
  expect(body.employees.some(({ id_card_no }: { id_card_no: string | null }) => id_card_no?.includes('*'))).toBe(false)
})

// Unlike a twin, which is refused by itself, a row that isn't valid has the whole request refused,
// and none of the 500 good rows may remain.
it('keeps a whole file out for one wrong row', async () => {
  const { pagination } = (await listAs(owner)).body
  const rows = Array.from({ length: 500 }, (_, index) => ({ name: `员工${index}`, hire_date: '2026-01-01' }))
  expect((await imports([...rows, { name: '冯七', hire_date: '昨天' }])).status).toBe(422)
  expect((await listAs(owner)).body.pagination).toEqual(pagination)
})

it('works out anew what is withheld from wages that are not posted yet', async () => {
  const { body } = await create({ name: '何九', hire_date: '2026-12-01' })
  // Written straight into the table, with 1000000 cents, or 10,000 yuan, of pay and no tax worked
  // out yet.
  await house.superuser.query(
    `insert into payroll_records (workspace_id, id, employee_id, period, tax_month, gross_salary) values ($1, $2, $2, '2026-12', '2026-12', 1000000)`,
    [owner.workspaceId, body.id],
  )
  const taxAfter = async (changes: object) => {
    expect((await patch(body.id, changes)).status).toBe(200)
    const { rows } = await house.superuser.query('select income_tax from payroll_records where id = $1', [body.id])
    return rows[0].income_tax
  }
  // One month since joining gives one deduction of 5,000 yuan: 3% of the other 5,000 is 150 yuan,
  // or 15000 cents. A change of department is enough to have it worked out.
  expect(await taxAfter({ department: '销售部' })).toBe('15000')
  // A further 1,000 yuan off leaves 4,000, and 3% of that is 120 yuan.
  expect(await taxAfter({ monthly_special_deduction: '1000' })).toBe('12000')
})

it('hands out the whole staff as a workbook, without numbers and phones to people who may not see pay', async () => {
  // Writes the download to disk and reads it back as a table, so the cells are checked as a reader
  // of the file gets them.
  const exportAs = async (caller: Caller) => {
    const path = `${folder.path}/staff`
    writeFileSync(path, await house.download('/api/employees/export', caller))
    const { rows } = await readTable(path, 10, {})
    return rows.find(({ cells }) => cells[1] === '张三')?.cells ?? []
  }
  // The slice skips the staff number and runs from the name to the day of joining.
  expect((await exportAs(owner)).slice(1, 13)).toEqual([
    '张三',
    '居民身份证',
    number,
    '中国',
    '女',
    '1949-12-31',
    '',
    '雇员',
    '',
    '',
    '13800138000',
    '2026-03-01',
  ])
  // Sex and day of birth are empty along with the phone, since a masked number doesn't yield them.
  expect((await exportAs(as.tax_specialist)).slice(1, 13)).toEqual([
    '张三',
    '居民身份证',
    '****002X',
    '中国',
    '',
    '',
    '',
    '雇员',
    '',
    '',
    '',
    '2026-03-01',
  ])
})
