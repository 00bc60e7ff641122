import { beforeAll, expect, it } from 'vitest'
import { type SystemRole, SystemRoles } from '#domain/permissions.ts'
import { type Caller, openHouse } from '../../testing/house.ts'

const house = await openHouse()
const owner = await house.owner()
const as = Object.fromEntries(
  await Promise.all(SystemRoles.map(async (role) => [role, await house.memberOf(owner.workspaceId, role)])),
) as Record<SystemRole, Required<Caller>>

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
  const [person] = body.employees
  expect(person).toMatchObject({ name: '张三', department: '财务部' })
  expect(person.id_card_no).toBe(seen === 'all' ? number : '****002X')
  const pay = ['mobile_phone', 'monthly_special_deduction', 'opening_cumulative_taxable', 'opening_cumulative_tax']
  expect(pay.filter((field) => field in person)).toEqual(seen === 'all' ? pay : [])
})

it('answers whoever edits without a right to the payroll with no more than the list shows them', async () => {
  const { body } = await patch(zhangId, { position: '会计' }, as.member)
  expect(body).toMatchObject({ position: '会计', id_card_no: '****002X' })
  expect(body).not.toHaveProperty('mobile_phone')
})
