/*
 * Drives the staff tools as the assistant does, against a house opened once and used by all tests.
 * Invoking a writing tool yields only a plan or an error, and confirming the plan carries it out.
 * The first test expects an empty register, so it has to stay ahead of those that enter people;
 * the later ones use names of their own.
 */
import { expect, it } from 'vitest'
import { assistantOf } from '../../testing/assistant.ts'
import { openHouse } from '../../testing/house.ts'

const house = await openHouse()
const owner = await house.owner()
/**
 * Asks the API anew at each call, so it shows what is stored and not what a tool claims.
 */
const staff = async () => (await house.request('GET /api/employees', owner)).body.employees

const { invoke, confirm } = assistantOf(house)

it('takes people on, changes them and lets them go, each once somebody has confirmed it', async () => {
  const joining = { employees: [{ name: '张三', hire_date: '2026-01-01', department: '财务部' }] }
  const proposed = await invoke(owner, 'employees.create_batch', joining)
  expect(proposed.action_plan.preview_payload.summary).toContain('张三：部门：财务部，入职日期：2026-01-01')
  expect(await staff()).toEqual([])
  expect((await confirm(owner, proposed)).status).toBe('completed')
  // The same person again is refused on proposing already, before there is a plan to confirm.
  expect(await invoke(owner, 'employees.create_batch', joining)).toMatchObject({
    error: expect.stringContaining('已有员工档案'),
  })

  const [{ id }] = await staff()
  // Only the position is sent; the department checked below must survive the change.
  await confirm(owner, await invoke(owner, 'employees.update_batch', { employees: [{ id, position: '会计' }] }))
  await confirm(owner, await invoke(owner, 'employees.terminate_batch', { ids: [id], leave_date: '2026-11-30' }))
  expect(await staff()).toMatchObject([
    { department: '财务部', position: '会计', status: 'terminated', leave_date: '2026-11-30' },
  ])
  expect(await invoke(owner, 'employees.terminate_batch', { ids: [id] })).toMatchObject({
    error: expect.stringContaining('已经离职'),
  })
})

it('tells of two people with one name who is changed or let go', async () => {
  // Same name and same hire date: only the number tells these two apart.
  for (const id_card_no of ['110101199003074514', '11010519491231002X']) {
    await house.request('POST /api/employees', owner, { name: '赵六', hire_date: '2026-01-01', id_card_no })
  }
  const namesakes = (await staff()).filter(({ name }: { name: string }) => name === '赵六')
  expect(namesakes).toHaveLength(2)
  for (const { id, id_card_no } of namesakes) {
    // The two names end in 4514 and 002X.
    const name = `赵六（${id_card_no.slice(-4)}）`
    for (const [tool, given] of [
      ['employees.update_batch', { employees: [{ id, position: '会计' }] }],
      ['employees.terminate_batch', { ids: [id] }],
    ] as const) {
      // Neither plan is confirmed, so both people stay active and the second tool can still be
      // proposed for them.
      expect((await invoke(owner, tool, given)).action_plan.preview_payload.summary).toContain(name)
    }
  }
})

it('tells models neither numbers nor phones nor amounts', async () => {
  const secret = { id_card_no: '11010519491231002X', mobile_phone: '13800138000', monthly_special_deduction: '1234' }
  await house.request('POST /api/employees', owner, { name: '王五', hire_date: '2026-01-01', ...secret })
  const told = await invoke(owner, 'employees.query', { search: '王五' })
  // Proves that the person was found; an empty answer would pass the next check as well.
  expect(JSON.stringify(told)).toContain('王五')
  // The query does tell the last four characters of the number, so the pattern looks for its
  // beginning.
  expect(JSON.stringify(told)).not.toMatch(/1101051949|13800138000|1234/)
})

it('proposes nothing to people who may not do it themselves', async () => {
  const viewer = await house.memberOf(owner.workspaceId, 'viewer')
  const joining = { employees: [{ name: '李四', hire_date: '2026-01-01' }] }
  expect(await invoke(viewer, 'employees.create_batch', joining)).toMatchObject({
    error: expect.stringContaining('权限'),
  })
})
